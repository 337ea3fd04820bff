// 印刷: what of an estimate or bill is printed, and how. One dialog serves all documents. It begins anew each time, but
// for the tray and the kind of cost print.
#pragma once

#include "document/formats/format_file.h"
#include "document/peers/print_dialog.h"
#include "platform/controls.h"
#include "printing/estimate/part_table_layout.h"
#include "printing/estimate/print_mail.h"
#include "printing/preview/Delivery.h"
#include "shell/windows/help_topics.h"

class frmEstPrint : public Form, public PrintDialog, public ExplainedIn<WindowHelp::Printing> {
public:
    frmEstPrint();
    bool ask(PrintChoice &) override;
    bool record(clsEstimate &) override;
    Outcome deliver() override;

    QString EstForm; // the file of print formats
    QString endItem; // the number of the last detail sheet
    int FormPrint = 0;
    int uForm = 0; // the index of the format in use
    QString printer;
    int intBin = PaperBin::automatic;
    QString dspFontName, dspNumFont;
    double dspFontSize = 0;
    bool dspFontBold = false;
    bool doPrint = false;

private:
    static inline const Extra ticked{.value = 1};
    static inline const Extra choice{.listOnly = true};
    static inline const Extra number{.maxLength = 4, .align = Align::Right};

public:
    // clang-format off
    //                              in         name                  left   top  width height  caption
    Label        EstName           {this,      "EstName",           { 240,  180, 6240,  270}, "", {.font = {"ＭＳ Ｐゴシック", 11, true}}};
    Label        lblPrinterTitle   {this,      "lblPrinterTitle",   { 240,  555,  720,  240}, "ﾌﾟﾘﾝﾀ"};
    Label        lblPrinter        {this,      "lblPrinter",        { 960,  555, 5520,  240}};

    Frame        fraRange          {this,      "fraRange",          { 240,  900, 3660, 2340}, "印刷範囲"};
    CheckBox     chkAllPrint       {fraRange,  "chkAllPrint",       { 150,  390, 1800,  300}, "全頁印刷(&A)", ticked};
    CheckBox     chkFace           {fraRange,  "chkFace",           { 330,  750, 1560,  300}, "表紙印刷(&F)", ticked};
    CheckBox     chkItem           {fraRange,  "chkItem",           { 330, 1110, 1560,  300}, "内訳書印刷(&I)", ticked};
    CheckBox     chkDetail         {fraRange,  "chkDetail",         { 330, 1470, 1560,  300}, "明細書印刷(&D)", ticked};
    Array<TextBox> txtSpecItem     {fraRange,  "txtSpecItem", {
        {0, {1920, 1455, 660, 330}, "1", {.align = Align::Right, .toolTip = "印刷をはじめる明細書の番号"}},
        {1, {2850, 1455, 660, 330}, "",  {.align = Align::Right, .toolTip = "印刷を終える明細書番号"}}}};
    Label        lblSpecTo         {fraRange,  "lblSpecTo",         {2580, 1500,  270,  240}, "～", {.align = Align::Center}};
    Label        lblPage           {fraRange,  "lblPage",           { 630, 1920, 1200,  240}, "明細頁(&P)"};
    TextBox      page              {fraRange,  "page",              {1920, 1875,  660,  330}, "1", number};
    Label        lblPageFrom       {fraRange,  "lblPageFrom",       {2670, 1920,  600,  240}, "より"};

    Frame        fraCost           {this,      "fraCost",           {4020,  900, 2460, 2340}, "原価"};
    CheckBox     chkGenkaPrint     {fraCost,   "chkGenkaPrint",     { 150,  390, 2100,  300}, "原価出力(&G)"};
    OptionButton opEstCost         {fraCost,   "opEstCost",         { 330,  750, 1950,  300}, "見積原価(&W)"};
    OptionButton opCost            {fraCost,   "opCost",            { 330, 1110, 1950,  300}, "原価のみ(&S)"};
    OptionButton optDoubleLine     {fraCost,   "optDoubleLine",     { 330, 1470, 1950,  300}, "２行(&D)"};
    OptionButton optOrder          {fraCost,   "optOrder",          { 330, 1830, 1950,  300}, "発注書(&O)", {.enabled = false}};

    Label        lblForm           {this,      "lblForm",           { 240, 3435,  720,  240}, "形式(&R)"};
    ComboBox     cmbFormPrint      {this,      "cmbFormPrint",      { 960, 3390, 2940,  330}, "", choice};
    ComboBox     cmbEnglish        {this,      "cmbEnglish",        {4170, 3390, 2310,  330}, "", choice};
    CheckBox     chkNextPage       {this,      "chkNextPage",       { 390, 3840, 1860,  300}, "項目毎の改頁(&N)"};
    CheckBox     chkLinePrint      {this,      "chkLinePrint",      {2310, 3840, 1590,  300}, "罫線印刷(&L)", ticked};
    CheckBox     chkThisTime       {this,      "chkThisTime",       {4170, 3840, 2310,  300}, "今回(&T)"};
    CheckBox     chkQuantityZeroOff{this,      "chkQuantityZeroOff",{ 390, 4200, 3300,  300}, "数量が0の行は印刷しない"};
    CheckBox     chkAccount        {this,      "chkAccount",        {4170, 4200, 2310,  300}, "検算(&C)", ticked};

    Frame        fraOutput         {this,      "fraOutput",         { 240, 4620, 6240, 1320}, "出力"};
    CheckBox     chkPreview        {fraOutput, "chkPreview",        { 150,  420, 1800,  300}, "ﾌﾟﾚﾋﾞｭｰ(&V)"};
    Label        lblTime           {fraOutput, "lblTime",           {3930,  450, 1200,  240}, "印刷部数(&H)"};
    TextBox      txtTime           {fraOutput, "txtTime",           {5160,  405,  660,  330}, "1", {.maxLength = 3, .align = Align::Right}};
    UpDown       updTime           {fraOutput, "updTime",           {5820,  405,  255,  330}, txtTime, 1, 999};
    CheckBox     chkMail           {fraOutput, "chkMail",           { 150,  855, 1800,  300}, "ﾒｰﾙで送る(&M)",
                                    {.toolTip = "PDF形式のﾒｰﾙを下のﾒｰﾙｱﾄﾞﾚｽに送ります。"}};
    TextBox      txtMail           {fraOutput, "txtMail",           {2070,  840, 4005,  330}, "", {.toolTip = "ﾒｰﾙｱﾄﾞﾚｽ"}};

    Button       cmdOk             {this,      "cmdOk",             { 240, 6120, 1290,  390}, "印刷", {.isDefault = true}};
    Button       cmdEsc            {this,      "cmdEsc",            {1650, 6120, 1290,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    Button       cmdPrinter        {this,      "cmdPrinter",        {3060, 6120, 1290,  390}, "ﾌﾟﾘﾝﾀ設定"};
    Button       cmdFont           {this,      "cmdFont",           {4470, 6120, 1290,  390}, "ﾌｫﾝﾄ設定(&T)"};
    Button       cmdExpand         {this,      "cmdExpand",         {5880, 6120,  600,  390}, ">>"};

    Frame        fraPaper          {this,      "fraPaper",          {6720,  180, 3660, 3360}, "用紙"};
    Label        lblPaperSize      {fraPaper,  "lblPaperSize",      { 150,  450, 1020,  240}, "用紙ｻｲｽﾞ"};
    ComboBox     cmbPaperSize      {fraPaper,  "cmbPaperSize",      {1230,  405, 2280,  330}, "", choice};
    Label        lblPaperFeed      {fraPaper,  "lblPaperFeed",      { 150,  870, 1020,  240}, "給紙"};
    ComboBox     cmbPaperFeed      {fraPaper,  "cmbPaperFeed",      {1230,  825, 2280,  330}, "", choice};
    Label        lblOrient         {fraPaper,  "lblOrient",         { 150, 1290, 1020,  240}, "紙の向き"};
    ComboBox     cmbOrient         {fraPaper,  "cmbOrient",         {1230, 1245, 2280,  330}, "", choice};
    Label        lblLineHeight     {fraPaper,  "lblLineHeight",     { 150, 1710, 1020,  240}, "行送り"};
    ComboBox     cmbLineHeight     {fraPaper,  "cmbLineHeight",     {1230, 1665, 2280,  330}, "", choice};
    Label        lblNumB           {fraPaper,  "lblNumB",           { 150, 2130, 1020,  240}, "数字空欄"};
    ComboBox     cmbNumB           {fraPaper,  "cmbNumB",           {1230, 2085, 2280,  330}, "", choice};
    Label        lblPolite         {fraPaper,  "lblPolite",         { 150, 2550, 1020,  240}, "表紙敬称"};
    ComboBox     cmbPolite         {fraPaper,  "cmbPolite",         {1230, 2505, 2280,  330}};
    CheckBox     chkMonoColor      {fraPaper,  "chkMonoColor",      { 150, 2940, 3000,  300}, "ｶﾗｰを使わない(&O)"};

    Frame        fraParts          {this,      "fraParts",          {6720, 3660, 3660, 2850}, "部位別"};
    CheckBox     chkBuibetu        {fraParts,  "chkBuibetu",        { 150,  390, 3000,  300}, "部位別印刷(&E)"};
    Label        lblBuitop         {fraParts,  "lblBuitop",         { 330,  825, 1200,  240}, "筆頭番号(&H)"};
    TextBox      txtBuitop         {fraParts,  "txtBuitop",         {1590,  780,  900,  330}, "", {.align = Align::Right}};
    Label        lblBuiDepth       {fraParts,  "lblBuiDepth",       { 330, 1245, 1200,  240}, "印刷深度(&J)"};
    TextBox      txtBuiDepth       {fraParts,  "txtBuiDepth",       {1590, 1200,  900,  330}, "", number};
    Label        lblBuiLevels      {fraParts,  "lblBuiLevels",      {2580, 1245,  900,  240}, "階層まで"};
    Frame        fraBuiKind        {fraParts,  "fraBuiKind",        { 330, 1590, 3180,  780}, "種別"};
    OptionButton optBuiAmount      {fraBuiKind,"optBuiAmount",      { 150,  375, 1350,  300}, "合計(&Z)", ticked};
    OptionButton optBuiNum         {fraBuiKind,"optBuiNum",         {1590,  375, 1350,  300}, "数量(&K)"};
    CheckBox     chkBuiAdjust      {fraParts,  "chkBuiAdjust",      { 330, 2445, 3000,  300}, "用紙に合わせる"};

    CheckBox     chkFloorOrder     {this,      "chkFloorOrder",     {}, "階層順(&O)", {.visible = false, .enabled = false}};
    TextBox      txtLeft           {this,      "txtLeft",           {}, "", {.visible = false}};
    TextBox      txtTop            {this,      "txtTop",            {}, "", {.visible = false}};
    // clang-format on

private:
    // The controls: frmEstPrint.cpp
    void onLoad() override;
    void onUnload(bool &) override { storeMargins(); }
    void wireChoices();
    void wireBoxes();
    void Form_Set();
    void showDocument();
    void preselectForm();
    void SetPrintForm();
    // A bill that is paid in parts would else ask for the whole job.
    bool asksForPart() const { return asked.wk == DocumentKind::Bill && asked.document->cover.payments().isInParts(); }
    void showPaper(const PrintFormat &);
    QString printerOf(const PrintFormat &) const;
    void showPrinter(const QString &name);
    void showPrinterName();
    void enableControls();
    void enableCostControls();
    void expand(bool);
    void resetRange();
    void chkAllPrint_Click();
    void costChosen();
    void adaptForm();
    void chkBuibetu_Click();
    void cmbPaperSize_Click();
    void marginChanged(Money PrintFormat::*, const TextBox &);
    void storeMargins();
    void cmdPrinter_Click();
    void cmdFont_Click();
    void cmdOk_Click();
    void cmdEsc_Click();
    void takeFont(const Font &);
    bool isApproved();
    bool isStandard() const { return cmbFormPrint.listIndex() <= 0; }
    PrintFormat chosenFormat() const;
    Right::Kind rightsKind() const { return asked.SEE ? Right::Kind::reference() : Right::Kind(asked.wk); }

    // What follows from them: frmEstPrint_run.cpp
    bool prepare();
    void tellChoice(PrintChoice &);
    Form &father() { return asked.father ? *asked.father : *this; }
    PrintedDocument printed(clsEstimate &) const;
    CostMode costMode() const;
    PrintOptions printOptions();
    bool isForCustomer() { return !chkBuibetu.value() && printOptions().isForCustomer(); }
    PartOptions partOptions() const;
    Printer chosenPrinter() const;

    struct Rights {
        bool costs, comparison, parts, partCosts;
    };
    PrintChoice asked;
    Rights allowed{};
    basEstimate::FormatSet formats;
    int standardForm = basEstimate::standardB5;
    std::optional<QString> pickedPrinter; // with ﾌﾟﾘﾝﾀ設定, for whatever form
    std::optional<int> formBefore; // the index chosen before something was ticked that has only the standard form
    std::vector<std::pair<qsizetype, Money PrintFormat::*>> editedMargins;
    bool filling = false;                // The controls are being set, not changed.
    int chosenBin = PaperBin::automatic; // A printer that lacks it uses another one meanwhile.
    CostMode chosenCosts = CostMode::None;

    std::optional<PrintMail> mail;
    std::optional<Printout> printout;
    std::optional<Delivery> delivery;
    bool atWork = false;
};
