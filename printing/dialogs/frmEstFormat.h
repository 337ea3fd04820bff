// 書式設定: widths, decimals, colours and numbering of a document, and how its current sheet counts and prints.
#pragma once

#include "document/peers/format_dialog.h"
#include "platform/controls.h"
#include "shell/windows/help_topics.h"

class frmEstFormat : public Form, public FormatDialog, public ExplainedIn<WindowHelp::Format> {
public:
    frmEstFormat();
    bool ask(FormatSettings &) override;

    bool Does = false; // It was left with Ok.

private:
    static inline const Extra widthBox{
        .maxLength = 3, .align = Align::Right, .toolTip = "画面上の横幅を桁数で指定します"};
    static inline const Extra decimalBox{.align = Align::Center, .toolTip = "小数点以下の桁数を指定　空欄にすると自動"};
    static inline const Extra centred{.align = Align::Center};

public:
    // clang-format off
    TabControl tabFormat {this, "tabFormat", {240, 180, 7200, 4680}, {"全体設定", "明細設定"}};

    //                        in              name              left   top  width height  caption
    Label    lblFigOrg       {{tabFormat, 0}, "lblFigOrg",     { 240,  600, 2700,  240}, "小数点以下の桁数指定"};
    Label    lblOrgEstimate  {{tabFormat, 0}, "lblOrgEstimate",{1440,  930,  660,  240}, "見積", centred};
    Label    lblOrgCost      {{tabFormat, 0}, "lblOrgCost",    {2220,  930,  660,  240}, "原価", centred};
    Array<Label> lblOrgRow   {{tabFormat, 0}, "lblOrgRow", {
        {0, { 360, 1245, 1020, 240}, "数量欄(&Q)"},
        {1, { 360, 1665, 1020, 240}, "単価欄(&P)"},
        {2, { 360, 2085, 1020, 240}, "合計欄(&T)"}}};
    Array<TextBox> txtFigOrg {{tabFormat, 0}, "txtFigOrg", {
        {0, {1440, 1200, 660, 330}, "", decimalBox},
        {1, {1440, 1620, 660, 330}, "", decimalBox},
        {2, {1440, 2040, 660, 330}, "", decimalBox},
        {3, {2220, 1200, 660, 330}, "", decimalBox},
        {4, {2220, 1620, 660, 330}, "", decimalBox},
        {5, {2220, 2040, 660, 330}, "", decimalBox}}};
    CheckBox chkAutoNumInp   {{tabFormat, 0}, "chkAutoNumInp", { 240, 2760, 3300,  300}, "原価数量の自動入力",
                              {.toolTip = "見積側に数量を入れると原価側に自働的に同じ数量が入力される"}};
    CheckBox chkNumberSkip   {{tabFormat, 0}, "chkNumberSkip", { 240, 3180, 3300,  300}, "下位項がない行の番号は振らない"};
    CheckBox chkTopABC       {{tabFormat, 0}, "chkTopABC",     { 240, 3600, 3300,  300}, "内訳書の番号をABCにする"};
    CheckBox chkEnglish      {{tabFormat, 0}, "chkEnglish",    { 240, 4020, 3300,  300}, "英語仕様(&E)"};
    Frame    fraUnit         {{tabFormat, 0}, "fraUnit",       {3660,  540, 3300,  960}, "空ｴﾝﾀｰの単位"};
    Label    lblSetUnit      {fraUnit,        "lblSetUnit",    { 150,  480,  570,  240}, "式(&U)"};
    TextBox  txtSetUnit      {fraUnit,        "txtSetUnit",    { 720,  435,  870,  330}, "式"};
    Label    lblSameUnit     {fraUnit,        "lblSameUnit",   {1710,  480,  570,  240}, "〃(&S)"};
    TextBox  txtSameUnit     {fraUnit,        "txtSameUnit",   {2280,  435,  870,  330}, "〃"};
    Frame    fraPriceLine    {{tabFormat, 0}, "fraPriceLine",  {3660, 1620, 3300,  900}, "単価優先行"};
    Array<OptionButton> optPriceLine {fraPriceLine, "optPriceLine", {
        {0, { 150, 420, 990, 300}, "１行目", {.value = 1}},
        {1, {1170, 420, 990, 300}, "２行目"},
        {2, {2190, 420, 990, 300}, "３行目"}}};
    Frame    fraColor        {{tabFormat, 0}, "fraColor",      {3660, 2640, 3300, 1740}, "色設定"};
    Array<Panel3D> sspColor  {fraColor, "sspColor", {
        {0, { 150,  450, 3000, 510}, "", {.toolTip = "背景色"}},
        {1, { 150, 1080, 3000, 510}, "", {.toolTip = "背景色"}}}};
    Array<Label> lblColor    {fraColor, "lblColor", {
        {0, { 150, 135, 660, 240}, "見積", {.transparent = true, .align = Align::Center, .toolTip = "文字色"}, sspColor[0]},
        {1, { 150, 135, 660, 240}, "原価", {.transparent = true, .align = Align::Center, .toolTip = "文字色"}, sspColor[1]}}};
    Array<Button> cmdFore    {fraColor, "cmdFore", {
        {0, {1080,  75, 870, 360}, "文字色", {}, sspColor[0]},
        {1, {1080,  75, 870, 360}, "文字色", {}, sspColor[1]}}};
    Array<Button> cmdBack    {fraColor, "cmdBack", {
        {0, {2040,  75, 870, 360}, "背景色", {}, sspColor[0]},
        {1, {2040,  75, 870, 360}, "背景色", {}, sspColor[1]}}};

    Label    lblWidth        {{tabFormat, 1}, "lblWidth",      { 240,  600, 1800,  240}, "桁幅指定"};
    Array<Label> lblCap      {{tabFormat, 1}, "lblCap", {
        {0, { 360, 1005, 1020, 240}, "番号欄(&M)"},
        {1, { 360, 1425, 1020, 240}, "名称欄(&N)"},
        {2, { 360, 1845, 1020, 240}, "内容欄(&F)"},
        {3, { 360, 2265, 1020, 240}, "単位欄(&U)"},
        {4, { 360, 2685, 1020, 240}, "数量欄(&Q)"},
        {5, { 360, 3105, 1020, 240}, "単価欄(&P)"},
        {6, { 360, 3525, 1020, 240}, "金額欄(&T)"},
        {7, { 360, 3945, 1020, 240}, "備考欄(&O)"}}};
    Array<TextBox> txtWidth  {{tabFormat, 1}, "txtWidth", {
        {0, {1440,  960, 660, 330}, "", widthBox},
        {1, {1440, 1380, 660, 330}, "", widthBox},
        {2, {1440, 1800, 660, 330}, "", widthBox},
        {3, {1440, 2220, 660, 330}, "", widthBox},
        {4, {1440, 2640, 660, 330}, "", widthBox},
        {5, {1440, 3060, 660, 330}, "", widthBox},
        {6, {1440, 3480, 660, 330}, "", widthBox},
        {7, {1440, 3900, 660, 330}, "", widthBox}}};
    Label    lblFig          {{tabFormat, 1}, "lblFig",        {2280, 2010, 1980,  240}, "小数点以下の桁数指定"};
    Label    lblFigEstimate  {{tabFormat, 1}, "lblFigEstimate",{2400, 2370,  660,  240}, "見積", centred};
    Label    lblFigCost      {{tabFormat, 1}, "lblFigCost",    {3180, 2370,  660,  240}, "原価", centred};
    Array<TextBox> txtFig    {{tabFormat, 1}, "txtFig", {
        {0, {2400, 2640, 660, 330}, "", decimalBox},
        {1, {2400, 3060, 660, 330}, "", decimalBox},
        {2, {2400, 3480, 660, 330}, "", decimalBox},
        {3, {3180, 2640, 660, 330}, "", decimalBox},
        {4, {3180, 3060, 660, 330}, "", decimalBox},
        {5, {3180, 3480, 660, 330}, "", decimalBox}}};
    Label    lblMds          {{tabFormat, 1}, "lblMds",        {4440,  645, 1500,  240}, "明細書の拡大率"};
    TextBox  txtStdScale     {{tabFormat, 1}, "txtStdScale",   {5970,  600,  660,  330}, "", {.maxLength = 3, .align = Align::Right}};
    Label    lblPercent      {{tabFormat, 1}, "lblPercent",    {6690,  645,  240,  240}, "%"};
    Array<CheckBox> chkColFix {{tabFormat, 1}, "chkColFix", {
        {0, {4440, 1050, 2520, 300}, "共通の書式"},
        {1, {4440, 1410, 2520, 300}, "明細書ごとの書式", {.value = 1}}}};
    CheckBox chkParts        {{tabFormat, 1}, "chkParts",      {4440, 1920, 2520,  300}, "部位別(&V)",
                              {.toolTip = "この明細書を部位別筆頭工とする"}};
    CheckBox chkInterLock    {{tabFormat, 1}, "chkInterLock",  {4440, 2280, 2520,  300}, "小計連動(&I)",
                              {.value = 1, .toolTip = "この明細書の合計を上位項に反映させる"}};
    Frame    fraPrint        {{tabFormat, 1}, "fraPrint",      {4440, 2760, 2520, 1620}, "印刷"};
    OptionButton optRepage   {fraPrint,       "optRepage",     { 150,  420, 2100,  300}, "改項(&C)",
                              {.value = 1, .toolTip = "印刷時､この明細書は独立させる"}};
    OptionButton optBeta     {fraPrint,       "optBeta",       { 150,  795, 2100,  300}, "ベタ(&B)",
                              {.toolTip = "この明細書は上位行の行に続けて印刷する"}};
    OptionButton optNoprint  {fraPrint,       "optNoprint",    { 150, 1170, 2100,  300}, "しない(&E)",
                              {.toolTip = "原価印刷のときを除き印刷しない"}};

    Button   cmdAllSet       {this,           "cmdAllSet",     { 240, 5040, 1440,  390}, "書式固定(&A)",
                              {.toolTip = "ここで設定した書式を全ての見積書で共通設定する"}};
    Button   cmdAllReset     {this,           "cmdAllReset",   {1800, 5040, 1440,  390}, "固定解除(&R)",
                              {.toolTip = "設定した書式はこの見積書にのみ適用する"}};
    Button   cmdOk           {this,           "cmdOk",         {4440, 5040, 1440,  390}, "Ok", {.isDefault = true}};
    Button   cmdEsc          {this,           "cmdEsc",        {6000, 5040, 1440,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void wireWidths();
    void wireDecimals(Array<TextBox> &);
    void wireUnit(TextBox &);
    void putLabelsBeforeBoxes();
    void showSettings();
    void enableCommon(bool);
    void enableUnitsAndNumbers(bool);
    void limitToOldFile();
    FormatSettings chosen();
    bool unitFits(TextBox &);
    bool unitsFit() { return unitFits(txtSetUnit) && unitFits(txtSameUnit); }
    void chkColFix_Click(int index);
    void chooseForeColor(int index);
    void chooseBackColor(int index);
    void cmdAllSet_Click();
    void cmdAllReset_Click();
    void cmdOk_Click();
    QString commonSection() const { return given.wk == DocumentKind::Estimate ? "[見積明細]" : "[請求明細]"; }
    QStringList commonFormat();

    FormatSettings given;
};
