// The controls and menus of the list of estimates or bills. The window's parts give them their work.
#pragma once

#include "document/peers/relatives.h"
#include "platform/controls/figures.h"
#include "platform/controls/ranges.h"
#include "platform/grid/grid.h"
#include "shell/core/list_window.h"
#include "shell/windows/main_window.h"

struct BookPlace;
struct DocumentId;

class ListFrame : public MainWindow, public basBrisk::ListWindow, public HasRelatives {
public:
    explicit ListFrame(DocumentKind kind) : MainWindow("frmEstimatePick", "", 7320, 6210) { wk = kind; }

    static QString titleOf(DocumentKind kind) { return kind == DocumentKind::Estimate ? "見積書" : "請求書"; }
    QString KindTitle() const { return titleOf(wk); }
    QString CaptionBase() const { return KindTitle() + "一覧"; }
    void Form_Resize() override { MainWindow::Form_Resize(); }
    Closes closes() const override { return Closes::WithLists; }

    QStringList DetailTitle; // The documents' windows head their columns with these.

    // clang-format off
    Grid        EB         {pctClient, "EB",         {0, 0, 7070, 5000}, "", {.border = 0}};
    VScrollBar  EBVscroll  {pctClient, "EBVscroll",  {7070, 0, 250, 5000}, "", {.visible = false, .tabStop = false}};
    Image       imgEstDrag {pctClient, "imgEstDrag", {0, 0, 252, 372}, "", {.visible = false, .stretch = true}};
    ProgressBar PickSlide  {pctStatus, "PickSlide",  {0, 60, 2400, 240}, "", {.visible = false}};

    Button btnNew    {toolBox, "btnNew",    {}, "新規", tool("new")};
    Button btnModal  {toolBox, "btnModal",  {}, "修正", tool("edit")};
    Button btnPrint  {toolBox, "btnPrint",  {}, "印刷", tool("print")};
    Button btnCopy   {toolBox, "btnCopy",   {}, "複写", tool("copy")};
    Button btnSearch {toolBox, "btnSearch", {}, "検索", tool("find")};
    Button btnSee    {toolBox, "btnSee",    {}, "参照", {.visible = false, .tabStop = false, .picture = ":/icons/view.svg"}};
    Button btnReturn {toolBox, "btnReturn", {}, "復帰", tool("return")};

    MenuItem mnuFile          {this,     "mnuFile",          "ﾌｧｲﾙ(&F)"};
    MenuItem mnuNew           {mnuFile,  "mnuNew",           "新規作成(&N)"};
    MenuItem mnuModal         {mnuFile,  "mnuModal",         "加筆修正(&E)",          {"F2"}};
    MenuItem mnuDiskName      {mnuFile,  "mnuDiskName",      "ﾃﾞｨｽｸ名設定(&D)..."};
    MenuItem mnuDiskCopy      {mnuFile,  "mnuDiskCopy",      "ﾃﾞｨｽｸ転写(&G)..."};
    MenuItem mnuData          {mnuFile,  "mnuData",          "ﾃﾞｰﾀ転送(&A)..."};
    MenuItem mnuTakeAllLedger {mnuFile,  "mnuTakeAllLedger", "台帳一括取り込み(&L)",  {.visible = false}};
    MenuItem mnuPrint         {mnuFile,  "mnuPrint",         "印刷(&P)...",           {"F3"}};
    MenuItem mnuReturn        {mnuFile,  "mnuReturn",        "復帰(&R)"};

    MenuItem mnuEdit          {this,     "mnuEdit",          "編集(&E)"};
    MenuItem mnuUndo          {mnuEdit,  "mnuUndo",          "ｱﾝﾄﾞｩ(&U)",             {.shortcut = "Ctrl+Z", .enabled = false, .visible = false}};
    MenuItem mnuRedo          {mnuEdit,  "mnuRedo",          "ﾘﾄﾞｩ(&R)",              {.shortcut = "Ctrl+Q", .enabled = false, .visible = false}};
    MenuItem mnuUndoLine      {mnuEdit,  "mnuUndoLine",      "-",                     {.visible = false}};
    MenuItem mnuSearch        {mnuEdit,  "mnuSearch",        "検索(&S)...",           {"Ctrl+F"}};
    MenuItem mnuRsUp          {mnuEdit,  "mnuRsUp",          "上方再検索(&U)",        {.enabled = false}};
    MenuItem mnuRsDown        {mnuEdit,  "mnuRsDown",        "下方再検索(&D)",        {.enabled = false}};
    MenuItem mnuCopy          {mnuEdit,  "mnuCopy",          "複写(&C)..."};
    MenuItem mnuLock          {mnuEdit,  "mnuLock",          "ﾛｯｸ(&L)..."};
    MenuItem mnuSwap          {mnuEdit,  "mnuSwap",          "交換(&X)..."};
    MenuItem mnuDel           {mnuEdit,  "mnuDel",           "削除(&D)..."};
    MenuItem mnuUndel         {mnuEdit,  "mnuUndel",         "削除の取り消し(&U)",    {.enabled = false, .visible = false}};

    MenuItem mnuView          {this,     "mnuView",          "表示(&V)"};
    MenuItem mnuRedisp        {mnuView,  "mnuRedisp",        "最新の情報に更新(&P)"};
    MenuItem mnuColFix        {mnuView,  "mnuColFix",        "桁幅自動(&F)",          {.checked = true}};
    BarMenu  barMenu          {mnuView, false};

    MenuItem mnuExp           {this,     "mnuExp",           "拡張(&X)"};
    MenuItem mnuRepaire       {mnuExp,   "mnuRepaire",       "索引再編成(&R)..."};
    MenuItem mnuLinkRepaire   {mnuExp,   "mnuLinkRepaire",   "ﾘﾝｸ修復(&L)",           {.visible = false}};
    MenuItem mnuQuery         {mnuExp,   "mnuQuery",         "一覧抽出(&Q)"};
    MenuItem mnuQueryList     {mnuQuery, "mnuQueryList",     "実行(&D)..."};
    MenuItem mnuQueryDisp     {mnuQuery, "mnuQueryDisp",     "表示(&V)",              {.enabled = false}};
    MenuItem mnuListPrint     {mnuExp,   "mnuListPrint",     "一覧印刷(&P)..."};
    MenuItem mnuUnit          {mnuExp,   "mnuUnit",          "単位設定(&U)..."};
    MenuItem mnuForm          {mnuExp,   "mnuForm",          "用紙設定(&F)...",       {.enabled = false}};
    MenuItem mnuSee           {mnuExp,   "mnuSee",           "参照(&S)...",           {.enabled = false, .visible = false}};
    MenuItem mnuSetting       {mnuExp,   "mnuSetting",       "各種設定(&X)"};
    MenuItem mnuExpLine       {mnuExp,   "mnuExpLine",       "-",                     {.visible = false}};
    MenuItem mnuInformation   {mnuExp,   "mnuInformation",   "情報更新(&G)",          {.visible = false}};
    MenuItem mnuUtility       {mnuExp,   "mnuUtility",       "各種構成(&U)",          {.visible = false}};
    HelpMenu help             {this, WindowHelp::List};
    // clang-format on

    using MainWindow::loadPlace;
    using MainWindow::savePlace;
};

// What a command of one list asks of all lists, its own included: as<BookWindow>(form).
struct BookWindow {
    virtual ~BookWindow() = default;
    [[nodiscard]] virtual bool closeDocuments() = 0;          // False: one has stayed open.
    virtual bool Form_Close() = 0;                            // True: a document has stayed open.
    virtual void expectCopy() = 0;                            // It ends a hold, and shows the full list.
    virtual void showCopy(const BookPlace &, int number) = 0; // The mark goes there if that book is shown.
    virtual void edit(const DocumentId &) = 0;
};
