// Every control in one window, to look at: build/test/bin/gallery
#include "platform/controls.h"

namespace {

class frmGallery : public Form {
public:
    frmGallery();

    // clang-format off
    MenuItem mnuFile   {this,     "mnuFile",   "ﾌｧｲﾙ(&F)"};
    MenuItem mnuSave   {mnuFile,  "mnuSave",   "保存(&W)", {"Ctrl+S"}};
    MenuItem mnuPrint  {mnuFile,  "mnuPrint",  "印刷(&P)...", {"Ctrl+P"}};
    MenuItem mnuLine   {mnuFile,  "mnuLine",   "-"};
    MenuItem mnuQuit   {mnuFile,  "mnuQuit",   "復帰(&R)"};
    MenuItem mnuEdit   {this,     "mnuEdit",   "編集(&E)"};
    MenuItem mnuUndo   {mnuEdit,  "mnuUndo",   "元に戻す(&U)", {.shortcut = "Ctrl+Z", .enabled = false}};
    MenuItem mnuInsert {mnuEdit,  "mnuInsert", "挿入モード(&I)", {.checked = true}};

    //                        in         name           left   top  width height  caption
    PictureBox toolBox       {this,     "toolBox",     {   0,    0, 13500,  750}};
    Array<Button> btnTool    {toolBox,  "btnTool",     {{0, {  60, 50, 650, 650}, "表紙",   {.font = {"ＭＳ Ｐゴシック", 7}, .picture = ":/icons/cover.svg"}},
                                                        {1, { 720, 50, 650, 650}, "内訳書", {.font = {"ＭＳ Ｐゴシック", 7}, .picture = ":/icons/breakdown.svg"}},
                                                        {2, {1380, 50, 650, 650}, "ﾂﾘｰ",    {.font = {"ＭＳ Ｐゴシック", 7}, .picture = ":/icons/tree.svg"}},
                                                        {3, {2040, 50, 650, 650}, "印刷",   {.enabled = false, .font = {"ＭＳ Ｐゴシック", 7}, .picture = ":/icons/print.svg"}}}};
    Outline    tree          {this,     "tree",        { 120,  870, 2400, 4200}};
    Grid       db            {this,     "db",          {2640,  870, 6900, 2500}};
    TabControl tabs          {this,     "tabs",        {2640, 3500, 6900, 2600}, {"宛先(&1)", "条件(&2)", "備考(&3)"}};
    Label      lblName       {{tabs, 0}, "lblName",    { 200,  550,  900,  270}, "顧客名(&N)"};
    TextBox    txtName       {{tabs, 0}, "txtName",    {1200,  500, 3000,  330}, "株式会社山田工務店"};
    Label      lblSite       {{tabs, 0}, "lblSite",    { 200,  950,  900,  270}, "工事場所"};
    ComboBox   cmbSite       {{tabs, 0}, "cmbSite",    {1200,  900, 3000,  330}, "東京都千代田区"};
    Label      lblTax        {{tabs, 0}, "lblTax",     { 200, 1350,  900,  270}, "消費税"};
    ComboBox   cmbTax        {{tabs, 0}, "cmbTax",     {1200, 1300, 1500,  330}, "", {.listOnly = true}};
    Label      lblDays       {{tabs, 0}, "lblDays",    { 200, 1750,  900,  270}, "有効日数"};
    TextBox    txtDays       {{tabs, 0}, "txtDays",    {1200, 1700,  700,  330}, "30", {.align = Align::Right}};
    UpDown     updDays       {{tabs, 0}, "updDays",    {1900, 1700,  240,  330}, txtDays, 1, 365};
    TextBox    txtNote       {{tabs, 0}, "txtNote",    {4400,  500, 2300, 1800}, "工事の都合により、金額に変更が生じることがあります。\r\n足場は別途とします。", {.multiLine = true}};

    Frame        fraKind     {this,     "fraKind",     {9700,  870, 3600, 1500}, "種類"};
    OptionButton optEstimate {fraKind,  "optEstimate", { 150,  300, 1500,  285}, "見積書(&M)", {.value = 1}};
    OptionButton optBill     {fraKind,  "optBill",     { 150,  620, 1500,  285}, "請求書(&S)"};
    CheckBox     chkCost     {fraKind,  "chkCost",     {1800,  300, 1600,  285}, "原価を表示", {.value = 1}};
    CheckBox     chkPart     {fraKind,  "chkPart",     {1800,  620, 1600,  285}, "部位別", {.value = 2}};
    CheckBox     chkOff      {fraKind,  "chkOff",      {1800,  940, 1600,  285}, "工程表", {.enabled = false}};
    ListBox      lstFiles    {this,     "lstFiles",    {9700, 2500, 1700, 1500}};
    FolderList   dirFolder   {this,     "dirFolder",   {11500, 2500, 1800, 1500}};
    HScrollBar   hsbZoom     {this,     "hsbZoom",     {9700, 4150, 3600,  255}};
    ProgressBar  bar         {this,     "bar",         {9700, 4550, 3600,  255}};
    Panel3D      pnlColor    {this,     "pnlColor",    {9700, 4950, 1100,  500}, "色", {.back = rgb(255, 244, 204)}};
    Image        imgHelp     {this,     "imgHelp",     {11000, 4950, 480, 480}, "", {.font = {"ＭＳ Ｐゴシック", 7}, .picture = ":/icons/information.svg"}};
    Shape        shpRound    {this,     "shpRound",    {11700, 4950, 700, 500}, Shape::RoundedRectangle};
    ::Line       linUnder    {this,     "linUnder",     9700, 5600, 13300, 5600, rgb(0xC8, 0x55, 0x3D)};

    Button3D cmdBold  {this, "cmdBold",  { 9700, 5750, 1100, 420}, "適用"};
    Button   cmdOk    {this, "cmdOk",    {10900, 5750, 1150, 420}, "OK", {.isDefault = true}};
    Button   cmdCancel{this, "cmdCancel",{12150, 5750, 1150, 420}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    PictureBox pctStatus {this, "pctStatus", {0, 6300, 13500, 330}};
    Label    lblStatus   {pctStatus, "lblStatus", {120, 50, 9000, 250}, "保存しました"};
    // clang-format on

private:
    void onLoad() override;
};

frmGallery::frmGallery() : Form("frmGallery", "見積書 - 山田邸新築工事", 13500, 6630)
{
    toolBox.setDock(PictureBox::Top);
    pctStatus.setDock(PictureBox::Bottom);
    mnuQuit.on.click = cmdOk.on.click = cmdCancel.on.click = [this] { unload(); };
}

void frmGallery::onLoad()
{
    for (const char *item : {"税込み", "税抜き", "非課税"})
        cmbTax.add(item);
    cmbTax.setListIndex(0);
    for (const char *name : {"仮設工事", "土工事", "基礎工事", "木工事", "屋根工事", "左官工事", "塗装工事"})
        lstFiles.add(name);
    lstFiles.setListIndex(2);
    hsbZoom.setValue(12000);
    bar.setValue(40);

    const char *branches[] = {"山田邸新築工事", "仮設工事", "外部足場", "養生",
                              "基礎工事",       "木工事",   "造作材",   "構造材"};
    const int indents[] = {0, 1, 2, 2, 1, 1, 2, 2};
    for (int i = 0; i < 8; ++i) {
        tree.add(branches[i]);
        tree.setIndent(i, indents[i]);
    }
    for (int i = 0; i < 8; ++i)
        tree.setExpanded(i, i != 5);
    tree.setListIndex(2);

    db.setCols(7);
    db.setRows(40);
    const char *titles[] = {"", "名称", "規格", "数量", "単位", "単価", "金額"};
    const double widths[] = {400, 1900, 1300, 700, 500, 900, 1100};
    for (int c = 0; c < 7; ++c) {
        db.setText(0, c, titles[c]);
        db.setColWidth(c, widths[c]);
        db.setColAlign(c, c == 3 || c > 4 ? Align::Right : c == 4 ? Align::Center : Align::Left);
    }
    const char *lines[][6] = {{"外部足場", "枠組 W=900", "320.5", "㎡", "1,250", "400,625"},
                              {"養生シート", "防炎", "320.5", "㎡", "380", "121,790"},
                              {"安全費", "", "1", "式", "80,000", "80,000"},
                              {"小計", "", "", "", "", "602,415"}};
    for (int r = 0; r < 4; ++r) {
        db.setText(r + 1, 0, QString::number(r + 1));
        for (int c = 0; c < 6; ++c)
            db.setText(r + 1, c + 1, lines[r][c]);
    }
    db.select(2, 1, 2, 1);
}

}

int main(int argc, char **argv)
{
    return startProgram(argc, argv, [] { the<frmGallery>().show(); });
}
