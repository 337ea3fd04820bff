// The menus of the document window. Each item is wired by the part that does its work; MenuState says when it can be
// chosen.
#pragma once

#include "document/data/line_kind.h"
#include "shell/windows/window_menus.h"

struct EstimateMenus {
    explicit EstimateMenus(Form &window) : form(window) {}
    Form &form;

    // clang-format off
    MenuItem mnuMove        {form,         "mnuMove",       "ﾌｧｲﾙ(&F)"};
    MenuItem mnuSite        {mnuMove,      "mnuSite",       "工事台帳(&S)"};
    MenuItem mnuSiteMake    {mnuSite,      "mnuSiteMake",   "作成(&M)"};
    MenuItem mnuSiteCall    {mnuSite,      "mnuSiteCall",   "呼び出し(&C)"};
    MenuItem mnuObject      {mnuMove,      "mnuObject",     "物件台帳(&O)", {.visible = false}};
    MenuItem mnuObjectMake  {mnuObject,    "mnuObjectMake", "作成(&M)"};
    MenuItem mnuObjectCall  {mnuObject,    "mnuObjectCall", "呼び出し(&C)"};
    MenuItem mnuCustom      {mnuMove,      "mnuCustom",     "顧客台帳(&C)"};
    MenuItem mnuCustomMake  {mnuCustom,    "mnuCustomMake", "作成(&M)"};
    MenuItem mnuCustomCall  {mnuCustom,    "mnuCustomCall", "呼び出し(&C)"};
    MenuItem mnuTake        {mnuMove,      "mnuTake",       "取り込み(&T)"};
    MenuItem mnuDataRead    {mnuMove,      "mnuDataRead",   "ﾃﾞｰﾀ読込み(&R)"};
    MenuItem mnuDataWrite   {mnuMove,      "mnuDataWrite",  "転送書き出し(&W)"};
    MenuItem mnuSave        {mnuMove,      "mnuSave",       "保存(&W)",        {"Ctrl+S"}};
    MenuItem abovePrinting  {mnuMove,      "",              "-"};
    MenuItem mnuPrintForm   {mnuMove,      "mnuPrintForm",  "用紙設定(&F)..."};
    MenuItem mnuPrint       {mnuMove,      "mnuPrint",      "印刷(&P)...",     {"Ctrl+P"}};
    MenuItem mnuOrderList   {mnuMove,      "mnuOrderList",  "発注書(&O)"};
    MenuItem aboveReturn    {mnuMove,      "",              "-"};
    MenuItem mnuReturn      {mnuMove,      "mnuReturn",     "復帰(&R)"};

    MenuItem mnuEdit        {form,         "mnuEdit",       "編集(&E)"};
    EditMenu edit           {mnuEdit};
    MenuItem aboveLines     {mnuEdit,      "",              "-"};
    MenuItem mnuIns         {mnuEdit,      "mnuIns",        "行挿入(&I)",      {"Ctrl+I"}};
    MenuItem mnuDel         {mnuEdit,      "mnuDel",        "行削除(&D)",      {"Ctrl+Y"}};
    MenuItem mnuRev         {mnuEdit,      "mnuRev",        "行復活(&V)",      {"Ctrl+R"}};
    MenuItem aboveBlocks    {mnuEdit,      "",              "-"};
    MenuItem mnuLineCopy    {mnuEdit,      "mnuLineCopy",   "複写(&W)"};
    MenuItem mnuStore       {mnuEdit,      "mnuStore",      "収納(&S)"};
    MenuItem mnuDump        {mnuEdit,      "mnuDump",       "転記(&G)"};
    MenuItem aboveSelecting {mnuEdit,      "",              "-"};
    MenuItem mnuAllSelect   {mnuEdit,      "mnuAllSelect",  "すべて選択(&L)"};
    MenuItem aboveMerging   {mnuEdit,      "",              "-"};
    MenuItem mnuMerge       {mnuEdit,      "mnuMerge",      "合体(&M)..."};
    MenuItem mnuCherge      {mnuEdit,      "mnuCherge",     "一括(&H)"};
    MenuItem mnuChCopy      {mnuCherge,    "mnuChCopy",     "数字複写(&N)",    {"Ctrl+A"}};
    MenuItem mnuChDel       {mnuCherge,    "mnuChDel",      "数字削除(&R)"};
    MenuItem mnuChMulti     {mnuCherge,    "mnuChMulti",    "掛け算(&M)",      {"Ctrl+M"}};
    MenuItem mnuChDevide    {mnuCherge,    "mnuChDevide",   "割り算(&D)",      {"Ctrl+E"}};
    MenuItem mnuRecalc      {mnuEdit,      "mnuRecalc",     "検算(&A)...",     {"Ctrl+G"}};

    MenuItem mnuEstFormat   {form,         "mnuEstFormat",  "書式(&M)"};
    ConversionMenu conversion{mnuEstFormat};
    MenuItem mnuDic         {mnuEstFormat, "mnuDic",        "辞書(&D)"};
    MenuItem mnuDicReg      {mnuDic,       "mnuDicReg",     "登録(&R)"};
    MenuItem mnuDicDel      {mnuDic,       "mnuDicDel",     "削除(&E)"};
    MenuItem mnuDate        {mnuEstFormat, "mnuDate",       "発行日(&I)"};
    MenuItem mnuDateToday   {mnuDate,      "mnuDateToday",  "本日(&T)"};
    MenuItem mnuDateNengo   {mnuDate,      "mnuDateNengo",  "年号(&N)"};
    MenuItem mnuPermission  {mnuEstFormat, "mnuPermission", "承認印(&P)"};
    MenuItem        mnuPermissionRegNum  {mnuPermission, "mnuPermissionRegNum",   "番号指定(&N)..."};
    Array<MenuItem> mnuPermissionRegOrder{mnuPermission, "mnuPermissionRegOrder", {{0, "&1"}}};
    MenuItem        mnuPermissionCancel  {mnuPermission, "mnuPermissionCancel",   "取消し(&C)"};
    MenuItem mnuMidleTotal  {mnuEstFormat, "mnuMidleTotal", "小計行(&M)"};
    Array<MenuItem> mnuMidleSet{mnuMidleTotal, "mnuMidleSet", lineKinds()};
    MenuItem mnuUnCalc      {mnuEstFormat, "mnuUnCalc",     "非計算行(&N)",    {.visible = false}};
    Array<MenuItem> mnuUnCalcSet{mnuUnCalc, "mnuUnCalcSet", {{0, "解除(&X)"}, {1, "合計(&T)"}, {2, "合計及び大計(&L)"},
                                                             {3, "合計及び中大計(&M)"}, {4, "合計及び小中大計(&S)"}}};
    MenuItem mnuFormat      {mnuEstFormat, "mnuFormat",     "書式設定(&S)..."};
    MenuItem mnuTax         {mnuEstFormat, "mnuTax",        "消費税(&T)"};
    MenuItem mnuTaxOut      {mnuTax,       "mnuTaxOut",     "外税(&O)"};
    MenuItem mnuTaxIn       {mnuTax,       "mnuTaxIn",      "内税(&I)"};
    MenuItem mnuTaxNo       {mnuTax,       "mnuTaxNo",      "税抜き(&N)"};
    MenuItem mnuTaxOff      {mnuTax,       "mnuTaxOff",     "取消(&E)"};
    MenuItem mnuChergeSet   {mnuEstFormat, "mnuChergeSet",  "掛率設定(&C)..."};
    MenuItem mnuZip         {mnuEstFormat, "mnuZip",        "郵便番号(&Z)"};
    MenuItem mnuUnitReg     {mnuEstFormat, "mnuUnitReg",    "単位設定(&U)"};
    MenuItem mnuSeeCalc     {mnuEstFormat, "mnuSeeCalc",    "参照計算式(&S)",  {.visible = false}};

    MenuItem mnuView        {form,         "mnuView",       "表示(&V)"};
    MenuItem mnuFace        {mnuView,      "mnuFace",       "表紙(&F)"};
    MenuItem mnuItem        {mnuView,      "mnuItem",       "内訳書(&I)"};
    MenuItem mnuDetail      {mnuView,      "mnuDetail",     "明細書(&D)"};
    MenuItem mnuTop         {mnuDetail,    "mnuTop",        "先頭項(&T)",      {"Ctrl+J"}};
    MenuItem mnuNext        {mnuDetail,    "mnuNext",       "次項(&N)",        {"Ctrl+N"}};
    MenuItem mnuBefore      {mnuDetail,    "mnuBefore",     "前項(&B)",        {"Ctrl+B"}};
    MenuItem mnuUP          {mnuDetail,    "mnuUP",         "上位項(&U)",      {"Ctrl+U"}};
    MenuItem mnuDown        {mnuDetail,    "mnuDown",       "下位項(&W)",      {"Ctrl+D"}};
    MenuItem mnuEnd         {mnuDetail,    "mnuEnd",        "最終項(&E)",      {"Ctrl+F"}};
    MenuItem mnuPrePos      {mnuDetail,    "mnuPrePos",     "直前項(&P)",      {"Ctrl+L"}};
    MenuItem aboveReload    {mnuDetail,    "",              "-"};
    MenuItem mnuReload      {mnuDetail,    "mnuReload",     "再読み込み(&R)"};
    Array<MenuItem> mnuArray{mnuView,      "mnuArray",      {{0, "-"}, {1}, {2}, {3}}};
    MenuItem mnuMoveTo      {mnuView,      "mnuMoveTo",     "移動(&M)..."};
    MenuItem mnuClose       {mnuView,      "mnuClose",      "ｸﾛｰｽﾞ(&C)"};
    MenuItem aboveDisplays  {mnuView,      "",              "-"};
    MenuItem mnuEcal        {mnuView,      "mnuEcal",       "計算式(&E)"};
    MenuItem mnuGenka       {mnuView,      "mnuGenka",      "原価(&G)"};
    MenuItem mnuUnit        {mnuView,      "mnuUnit",       "単位(&U)"};
    Array<MenuItem> mnuUnitName{mnuUnit,   "mnuUnitName",   {{0}}};
    MenuItem mnuBuiDsp      {mnuView,      "mnuBuiDsp",     "部位別表示(&Y)"};
    MenuItem mnuBuiNorm     {mnuBuiDsp,    "mnuBuiNorm",    "標準(&N)"};
    MenuItem mnuBuiNum      {mnuBuiDsp,    "mnuBuiNum",     "数量(&P)"};
    MenuItem mnuBuiTotal    {mnuBuiDsp,    "mnuBuiTotal",   "合計(&T)"};
    MenuItem mnuAmount      {mnuView,      "mnuAmount",     "合計(&L)"};
    MenuItem mnuAmountDisp  {mnuAmount,    "mnuAmountDisp", "表示(&D)"};
    Array<MenuItem> mnuAmountPos{mnuAmount, "mnuAmountPos", {{0, "不定位置(&F)"}, {1, "右上(&U)"}, {2, "右下(&R)"},
                                                             {3, "左下(&E)"}, {4, "左上(&L)"}}};
    MenuItem mnuTreeOn      {mnuView,      "mnuTreeOn",     "ツリー(&T)"};
    MenuItem mnuPrice       {mnuView,      "mnuPrice",      "単価ﾘｽﾄ(&P)..."};
    MenuItem mnuBank        {mnuView,      "mnuBank",       "銀行(&K)"};
    MenuItem mnuProcess     {mnuView,      "mnuProcess",    "工程表(&R)"};
    MenuItem mnuScale       {mnuView,      "mnuScale",      "拡大縮小(&W)"};
    MenuItem mnuScaleWide   {mnuScale,     "mnuScaleWide",  "拡大(&W)",        {"Ctrl+W"}};
    MenuItem mnuScaleSmall  {mnuScale,     "mnuScaleSmall", "縮小(&S)",        {"Ctrl+K"}};
    MenuItem mnuScaleModal  {mnuScale,     "mnuScaleModal", "指定(&M)..."};
    MenuItem mnuOver        {mnuView,      "mnuOver",       "重ねて表示(&O)"};
    MenuItem mnuPara        {mnuView,      "mnuPara",       "並べて表示(&H)"};
    MenuItem aboveBars      {mnuView,      "",              "-"};
    BarMenu  bars           {mnuView};

    HelpMenu help           {form, WindowHelp::Document};

    MenuItem mnuPop         {form,         "mnuPop",        "popup",           {.visible = false}};
    MenuItem mnuPopIns      {mnuPop,       "mnuPopIns",     "行挿入"};
    MenuItem mnuPopdel      {mnuPop,       "mnuPopdel",     "行削除"};
    MenuItem mnuPoprev      {mnuPop,       "mnuPoprev",     "行復活"};
    MenuItem mnuPopUp       {mnuPop,       "mnuPopUp",      "上位項に移動"};
    MenuItem mnuPopdown     {mnuPop,       "mnuPopdown",    "下位項へ移動"};
    MenuItem mnuNumbering   {mnuPop,       "mnuNumbering",  "番号を振る",      {.checked = true}};
    // clang-format on

private:
    static std::vector<MenuElement> lineKinds()
    {
        std::vector<MenuElement> items;
        for (const LineKind &kind : LineKind::all)
            items.push_back({kind.mark, kind.command});
        return items;
    }
};
