// The dictionary editor. Three pages: a new word for a reading, the words of one reading, the whole dictionary.
#pragma once

#include "clsKeyin.h"
#include "dictionary.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/forms/form.h"
#include "platform/forms/menu.h"
#include "shell/windows/help_topics.h"
#include "shell/windows/status_bar.h"

class DicModeOwner { // a window that opens the editor by itself
public:
    int DicMode = 0; // 1 registers, 2 deletes, 0 once the editor is gone
};

class frmDicto : public Form, public ExplainedIn<WindowHelp::Typing> {
public:
    frmDicto();

    std::weak_ptr<Form> father; // whose window comes back
    enum View { Reading = 1, Word, Search };
    int CulView = Reading;   // page and box to begin with
    bool AutoReturn = false; // closes after one word

    // clang-format off
    MenuItem mnuFile    {this,    "mnuFile",   "ﾌｧｲﾙ(&F)"};
    MenuItem mnuReturn  {mnuFile, "mnuReturn", "復帰(&R)"};
    MenuItem mnuEdit    {this,    "mnuEdit",   "編集(&E)"};
    MenuItem mnuCut     {mnuEdit, "mnuCut",    "切り取り(&T)", {"Ctrl+X"}};
    MenuItem mnuCopy    {mnuEdit, "mnuCopy",   "コピー(&C)",   {"Ctrl+C"}};
    MenuItem mnuPaste   {mnuEdit, "mnuPaste",  "貼り付け(&T)", {"Ctrl+V"}};
    MenuItem mnuLine    {mnuEdit, "mnuLine",   "-"};
    MenuItem mnuStatus  {mnuEdit, "mnuStatus", "ｽﾃｰﾀｽﾊﾞｰ(&S)"};

    //                    in              name             left   top  width height  caption
    TabControl sstDicto  {this,           "sstDicto",    {  90,   90, 5340, 3660}, {"登録", "検索", "一覧"}};

    Label    lblYomi     {{sstDicto, 0},  "lblYomi",     { 180,  555,  780,  240}, "よみ(&Y)"};
    TextBox  txtYomi     {{sstDicto, 0},  "txtYomi",     { 990,  495, 1770,  330}};
    Label    lblWord     {{sstDicto, 0},  "lblWord",     { 180,  990,  780,  240}, "単語(&W)"};
    TextBox  txtDicWord  {{sstDicto, 0},  "txtDicWord",  { 990,  930, 1770,  330}};
    Button   cmdGaiji    {{sstDicto, 0},  "cmdGaiji",    { 990, 1335,  840,  330}, "&JIS", {.enabled = false}};
    CheckBox chkForce    {{sstDicto, 0},  "chkForce",    { 180, 1800, 1650,  270}, "強制変換(&F)", {.enabled = false}};
    CheckBox chkHand     {{sstDicto, 0},  "chkHand",     { 180, 2100, 1650,  270}, "手変換(&H)", {.enabled = false}};
    CheckBox chkNumber   {{sstDicto, 0},  "chkNumber",   { 180, 2400, 1650,  270}, "数変換(&N)"};
    Button   cmdOk       {{sstDicto, 0},  "cmdOk",       { 180, 3120, 1260,  375}, "登録(&R)", {.enabled = false}};
    Button   cmdNonreg   {{sstDicto, 0},  "cmdNonreg",   {1500, 3120, 1260,  375}, "無登録(&U)", {.enabled = false}};
    Label    lblDicErr   {{sstDicto, 0},  "lblDicErr",   { 180, 2775, 2640,  240}, "", {.fore = Warning}};
    Label    lblDicList  {{sstDicto, 0},  "lblDicList",  {2940,  555, 2220,  240}, "すでに登録済みの単語"};
    ListBox  lstDicList  {{sstDicto, 0},  "lstDicList",  {2940,  930, 2220, 2565}, "",
                          {.tabStop = false, .back = SystemColor::Face, .font = Fixed, .toolTip = "すでに登録済みの単語"}};
    ListBox  lstGaiji    {{sstDicto, 0},  "lstGaiji",    {2940,  930, 2220, 2565}, "", {.visible = false, .font = Fixed}};

    Label    lblDelYomi  {{sstDicto, 1},  "lblDelYomi",  { 180,  555,  780,  240}, "よみ(&Y)"};
    TextBox  txtDelYomi  {{sstDicto, 1},  "txtDelYomi",  { 990,  495, 1770,  330}};
    Label    lblDicWord  {{sstDicto, 1},  "lblDicWord",  { 180,  990,  780,  240}, "単語(&W)"};
    ListBox  lstDicWord  {{sstDicto, 1},  "lstDicWord",  { 990,  930, 1770, 2145}, "", {.font = Fixed}};
    Button   cmdSearch   {{sstDicto, 1},  "cmdSearch",   { 990, 3120, 1770,  375}, "検索(&S)", {.enabled = false}};
    Label    lblCaution  {{sstDicto, 1},  "lblCaution",  {2940,  555, 2220,  240}, "", {.fore = Warning}};
    Label    lblChange   {{sstDicto, 1},  "lblChange",   {2940,  990, 2220,  240}, "変更"};
    Label    lblForce    {{sstDicto, 1},  "lblForce",    {2940, 1320,  240,  240}, "@"};
    Button   cmdForce    {{sstDicto, 1},  "cmdForce",    {3210, 1245, 1500,  360}, "強制変換(&F)", {.enabled = false}};
    Label    lblHand     {{sstDicto, 1},  "lblHand",     {2940, 1740,  240,  240}, "*"};
    Button   cmdHand     {{sstDicto, 1},  "cmdHand",     {3210, 1665, 1500,  360}, "手変換(&H)", {.enabled = false}};
    Label    lblNumber   {{sstDicto, 1},  "lblNumber",   {2940, 2160,  240,  240}, "="};
    Button   cmdNumber   {{sstDicto, 1},  "cmdNumber",   {3210, 2085, 1500,  360}, "数変換(&N)", {.enabled = false}};
    Label    lblOrder    {{sstDicto, 1},  "lblOrder",    {2940, 2730,  780,  240}, "順位(&O)"};
    Button   Upper       {{sstDicto, 1},  "Upper",       {3780, 2655,  435,  360}, "▲", {.enabled = false}};
    Button   Downner     {{sstDicto, 1},  "Downner",     {4275, 2655,  435,  360}, "▼", {.enabled = false}};

    ListBox  lstKanji    {{sstDicto, 2},  "lstKanji",    { 180,  495, 3330, 3000}, "", {.font = {.name = "標準明朝", .size = 10.5}}};
    Label    lblDicNumber{{sstDicto, 2},  "lblDicNumber",{3660,  555, 1560,  240}, "登録数:"};
    Label    lblNote     {{sstDicto, 2},  "lblNote",     {3660,  930, 1560,  750}, "@ 強制変換\r\n* 手変換\r\n= 数変換"};
    Button   cmdListDel  {{sstDicto, 2},  "cmdListDel",  {3660, 2280, 1500,  375}, "削除(&D)"};
    Button   cmdListDelCancel{{sstDicto, 2}, "cmdListDelCancel", {3660, 2700, 1500, 375}, "取消し(&C)", {.enabled = false}};
    Button   cmdListDelOk{{sstDicto, 2},  "cmdListDelOk",{3660, 3120, 1500,  375}, "実行(&T)", {.enabled = false}};

    Button   cmdSave     {this,           "cmdSave",     {2610, 3870, 1350,  390}, "保存(&S)"};
    Button   cmdReturn   {this,           "cmdReturn",   {4080, 3870, 1350,  390}, "終了(&E)"};
    StatusBar pctStatus  {this};
    // clang-format on

    void open(Form &caller, View, const QString &reading); // Prepares the editor for one word; showModal() comes next.

private:
    static constexpr Color Warning = rgb(176, 0, 0);
    static inline const Font Fixed{.name = "ＭＳ ゴシック", .size = 10};

    void onLoad() override;
    void onShow() override;
    void onQueryUnload(bool &cancel, CloseBy by) override { cancel = by == CloseBy::ControlMenu && !mayClose(); }
    void onUnload(bool &cancel) override;
    void wireRegister();
    void wireSearch();
    void wireList();
    void wireMenu();
    void fit();
    void enterPage();
    void giveBack();
    bool mayClose();
    void cmdReturn_Click();

    void readingKey(TextBox &, Key &);
    void txtYomi_GotFocus();
    void txtYomi_Change();
    void txtDicWord_GotFocus();
    void txtDicWord_Change();
    static int list(const QString &reading, ListBox &); // answers its entry, -1 for none
    void splitNumber();
    void cmdOk_Click();
    void cmdNonreg_Click();
    void emptyRegister();
    void cmdGaiji_Click();
    void showGaiji(bool);
    void takeGaiji();

    void searchFocus(bool inList);
    void cmdSearch_Click();
    void showWords(int select);
    void removeWord();
    void toggle(bool DicWord::*flag);
    void moveWord(int step);

    void listAll();
    void showMarked();
    void mark();
    void unmark();
    void deleteMarked();
    void markChanged();

    clsKeyin keyin;        // the reading boxes have one of their own: the caller's keeps its reading
    QString fullReading;   // This was the reading before 数変換 took its digits.
    int entry = -1;        // whose words the search page shows
    bool deleting = false; // what its button does
    struct Row {
        int entry, word;
    };
    QList<Row> rows;             // The list page shows these.
    int listed = -1, marked = 0; // the dictionary's state there
};
