// The controls and menus of the price list window.
#pragma once

#include "clsSpread.h"

#include "input/clsUndo.h"
#include "platform/controls/figures.h"
#include "shell/windows/main_window.h"

namespace Prices {

class PriceFrame : public MainWindow, public SpreadOwner, public UndoOwner {
public:
    PriceFrame();
    Closes closes() const override { return Closes::WithLists; }

    enum class Editing { Nothing, Detail, ItemName, LineNames };
    Editing editing() const;
    void focusGrid() // unless the window is hidden
    {
        tried([this] { spdPriceList.setFocus(); });
    }

    enum ItemColumn { TreeColumn, ItemMarkColumn, ItemNumberColumn, ItemNameColumn };
    enum RowColumn { MarkColumn, NumberColumn, NameColumn, UnitColumn };
    enum Box { NameBox, ContentBox, UnitBox, CostBox, NoteBox };
    enum LineColumn { PriceCell = 1, PersonCell, DateCell };

    // clang-format off
    Button btnUse    {toolBox, "btnUse",    {}, "引用", tool("quote")};
    Button btnReg    {toolBox, "btnReg",    {}, "登録", tool("register")};
    Button btnUP     {toolBox, "btnUP",     {}, "項目", tool("level-up")};
    Button btnDN     {toolBox, "btnDN",     {}, "明細", tool("level-down")};
    Button btnData   {toolBox, "btnData",   {}, "参考", tool("view")};
    Button btnReturn {toolBox, "btnReturn", {}, "復帰", tool("return")};

    Array<Label>   itemName     {pctClient,    "itemName",     {{0}, {1}}};
    Grid           spdPriceList {pctClient,    "spdPriceList"};
    TextBox        txtPrice     {spdPriceList, "txtPrice",     {}, "", {.visible = false, .tabStop = false, .border = 0}};
    Image          imgPriceDrag {pctClient,    "imgPriceDrag", {}, "", {.visible = false, .border = 1}};

    PictureBox     pctDetail    {pctClient,    "pctDetail",    {}, "", {.visible = false}};
    Array<Label>   Label1       {pctDetail,    "Label1",       {{0, {}, "名称"}, {1, {}, "内容"}, {2, {}, "単位"},
                                                                {3, {}, "原価"}, {4, {}, "注釈"}}};
    Array<TextBox> txtRegUnit   {pctDetail,    "txtRegUnit",   {{0}, {1}, {2}, {3, {}, "", {.align = Align::Right}}, {4}}};
    Grid           spdUnitPrice {pctDetail,    "spdUnitPrice"};
    TextBox        txtUnitPrice {spdUnitPrice, "txtUnitPrice", {}, "", {.visible = false, .tabStop = false, .border = 0}};

    PictureBox     pctPriceLine {pctClient,    "pctPriceLine", {}, "", {.visible = false}};
    Label          lblLineTitle {pctPriceLine, "lblLineTitle", {}, "単価優先行"};
    Array<Label>   lblPriceLine {pctPriceLine, "lblPriceLine", {{0, {}, "１行目"}, {1, {}, "２行目"}, {2, {}, "３行目"}}};
    Array<TextBox> txtPriceLine {pctPriceLine, "txtPriceLine", {{0}, {1}, {2}}};
    Button         cmdPLok      {pctPriceLine, "cmdPLok",      {}, "Ok"};
    Button         cmdPLesc     {pctPriceLine, "cmdPLesc",     {}, "ｷｬﾝｾﾙ"};

    MenuItem mnuFile       {this,         "mnuFile",       "ﾌｧｲﾙ(&F)"};
    MenuItem mnuUse        {mnuFile,      "mnuUse",        "引用(&U)"};
    MenuItem mnuReg        {mnuFile,      "mnuReg",        "登録(&R)",       {"F2"}};
    MenuItem mnuAllUse     {mnuFile,      "mnuAllUse",     "全行引用(&A)",   {"Shift+F1"}};
    MenuItem mnuAllReg     {mnuFile,      "mnuAllReg",     "全行登録(&L)",   {"Shift+F2"}};
    MenuItem fileLine1     {mnuFile,      "",              "-"};
    MenuItem mnuPriceCopy  {mnuFile,      "mnuPriceCopy",  "単価表複写(&D)..."};
    MenuItem mnuPath       {mnuFile,      "mnuPath",       "ﾊﾟｽ(&P)..."};
    MenuItem mnuCost       {mnuFile,      "mnuCost",       "積算資料(&C)"};
    MenuItem mnuRepaire    {mnuFile,      "mnuRepaire",    "項目再編成"};
    MenuItem fileLine2     {mnuFile,      "",              "-"};
    MenuItem mnuReturn     {mnuFile,      "mnuReturn",     "復帰(&R)"};

    MenuItem mnuEdit       {this,         "mnuEdit",       "編集(&E)"};
    EditMenu text          {mnuEdit};
    MenuItem editLine1     {mnuEdit,      "",              "-"};
    MenuItem mnuIns        {mnuEdit,      "mnuIns",        "行挿入(&I)"};
    MenuItem mnuDel        {mnuEdit,      "mnuDel",        "行削除(&D)"};
    MenuItem mnuRev        {mnuEdit,      "mnuRev",        "行復活(&V)"};
    MenuItem editLine2     {mnuEdit,      "",              "-"};
    MenuItem mnuRaise      {mnuEdit,      "mnuRaise",      "単価の一括変更(&U)..."};
    MenuItem mnuItemInp    {mnuEdit,      "mnuItemInp",    "項目名(&M)",     {"Ctrl+I"}};
    MenuItem mnuItemFloor  {mnuEdit,      "mnuItemFloor",  "項目階層(&F)"};
    MenuItem mnuFloorUP    {mnuItemFloor, "mnuFloorUP",    "上げる(&U)",     {"Ctrl+U"}};
    MenuItem mnuFloorDown  {mnuItemFloor, "mnuFloorDown",  "下げる(&D)",     {"Ctrl+D"}};
    MenuItem mnuFloorClear {mnuItemFloor, "mnuFloorClear", "解除(&C)"};
    MenuItem mnuSponserDel {mnuEdit,      "mnuSponserDel", "ｽﾎﾟﾝｻｰ削除(&R)"};
    MenuItem editLine3     {mnuEdit,      "",              "-"};
    MenuItem mnuLock       {mnuEdit,      "mnuLock",       "ﾛｯｸ(&L)"};
    MenuItem mnuAllSel     {mnuEdit,      "mnuAllSel",     "全行選択(&A)"};

    MenuItem mnuView       {this,         "mnuView",       "表示(&V)"};
    ConversionMenu modes   {mnuView,      "ｶﾅ数字(&K)"};
    MenuItem mnuDic        {mnuView,      "mnuDic",        "辞書(&I)"};
    MenuItem mnuDicReg     {mnuDic,       "mnuDicReg",     "登録(&R)"};
    MenuItem mnuDicDel     {mnuDic,       "mnuDicDel",     "削除(&E)"};
    MenuItem viewLine1     {mnuView,      "",              "-"};
    MenuItem mnuColFix     {mnuView,      "mnuColFix",     "桁幅自動(&F)",   {.checked = true}};
    MenuItem mnuItemTree   {mnuView,      "mnuItemTree",   "項目ﾂﾘｰ表示(&E)"};
    MenuItem mnuUP         {mnuView,      "mnuUP",         "項目ﾘｽﾄ(&U)",    {"F7"}};
    MenuItem mnuDown       {mnuView,      "mnuDown",       "名称ﾘｽﾄ(&D)",    {"F8"}};
    MenuItem mnuUnit       {mnuView,      "mnuUnit",       "単位表示(&N)"};
    MenuItem viewLine2     {mnuView,      "",              "-"};
    MenuItem mnuRef        {mnuView,      "mnuRef",        "復元(&R)",       {"Shift+F7"}};
    MenuItem mnuFloor      {mnuView,      "mnuFloor",      "階層化(&G)",     {"Shift+F8"}};
    MenuItem mnuSponser    {mnuView,      "mnuSponser",    "ｽﾎﾟﾝｻｰ行設定(&P)"};
    MenuItem mnuDataShow   {mnuView,      "mnuDataShow",   "参考ﾃﾞｰﾀ(&A)"};
    MenuItem viewLine3     {mnuView,      "",              "-"};
    MenuItem mnuLineNum    {mnuView,      "mnuLineNum",    "優先単価行(&L)"};
    Array<MenuItem> mnuPriceLine {mnuLineNum, "mnuPriceLine", {{0, "1行目"}, {1, "2行目"}, {2, "3行目"}}};
    MenuItem mnuLineName   {mnuLineNum,   "mnuLineName",   "名前入力"};
    MenuItem mnuQuoteClose {mnuView,      "mnuQuoteClose", "引用時に復帰する(&Q)"};
    MenuItem mnuTopMost    {mnuView,      "mnuTopMost",    "常に最前面に表示(&T)"};
    MenuItem viewLine4     {mnuView,      "",              "-"};
    BarMenu  barMenu       {mnuView};
    HelpMenu help          {this, WindowHelp::PriceList};

    MenuItem mnuPopupEdit  {this,         "mnuPopupEdit",  "",               {.visible = false}};
    MenuItem mnuPopLineIns {mnuPopupEdit, "mnuPopLineIns", "行挿入(&I)"};
    MenuItem mnuPopLineDel {mnuPopupEdit, "mnuPopLineDel", "行削除(&D)"};
    MenuItem mnuPopLineRev {mnuPopupEdit, "mnuPopLineRev", "行復活(&R)"};
    // clang-format on

    // Only their editors and their undo of one cell are used: the rows are counted by the price book.
    clsSpread listCells;
    clsSpread lineCells;
    clsUndo boxHistory;

    void Form_Resize() override;
    std::function<void()> resized;
    void savePlaceAndChecks();

protected:
    void onLoad() override;

private:
    void prepareGrids();
    void layOutDetail();
    void layOutLineNames();
};

}
