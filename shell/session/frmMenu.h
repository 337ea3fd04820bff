// The first window and the last: a bar of buttons, or five balls on a ring.
#pragma once

#include "hook_calls.h"
#include "menu_downloader.h"
#include "round_look.h"
#include "shell/core/build.h"
#include "shell/core/closing.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/timer.h"
#include "platform/forms/menu.h"

class frmMenu : public Form, public ClosingWindow, public ExplainedIn<WindowHelp::Contents> {
public:
    frmMenu();
    Closes closes() const override { return Closes::WithProgram; }

    void View();       // the look has changed
    void menuLayout(); // Lays out the menu in its form as a bar.
    void savePlace();
    void loadPlace();
    void getIEpath();
    void setTopMost(bool); // above all other windows, and kept so
    void awaitServer();    // Asks it, and tells all windows whether it is there.

    void btnEstimate_Click() { open(basBrisk::Estimates); }
    void btnBill_Click() { open(basBrisk::Bills); }
    void btnObject_Click() { open(basBrisk::Objects); }
    void btnSite_Click() { open(basBrisk::Sites); }
    void btnCustom_Click() { open(basBrisk::Customers); }
    void btnUrge_Click() { open(basBrisk::Urges); }
    void btnUtility_Click();
    void btnCherge_Click();
    void btnComInp_Click();
    void btnQuit_Click() { unload(); }

    static constexpr Twips column = 915, small = 924, smallHeight = 300;
    // clang-format off
    Panel3D Quillon    {this, "Quillon",     {0, 0,    930, 315}, "brisk", {.pointer = Pointer::SizeAll, .toolTip = "クイロンブリスク"}};
    Button  btnEstimate{this, "btnEstimate", {0, 0, column, 735}, "見積書", face("estimate", "見積書")};
    Button  btnBill    {this, "btnBill",     {0, 0, column, 735}, "請求書", face("bill", "請求書")};
    Button  btnObject  {this, "btnObject",   {0, 0, column, 735}, "物件台帳", face("object", "物件台帳")};
    Button  btnSite    {this, "btnSite",     {0, 0, column, 735}, "工事台帳", face("site", "工事台帳")};
    Button  btnCustom  {this, "btnCustom",   {0, 0, column, 735}, "顧客台帳", face("customer", "顧客台帳")};
    Button  btnUtility {this, "btnUtility",  {0, 0, column, 735}, "各種構成", face("settings", "各種構成")};
    Button  btnQuit    {this, "btnQuit",     {0, 0, column, 735}, "終了", face("quit", "終了")};
    Button  btnCherge  {this, "btnCherge",   {0, 0, small, smallHeight}, "メンバー", {.visible = false, .toolTip = "メンバーの変更"}};
    Button  btnUrge    {this, "btnUrge",     {0, 0, small, smallHeight}, "催促", {.visible = false, .toolTip = "催促"}};
    Button  btnComInp  {this, "btnComInp",   {0, 0, small, smallHeight}, "自動変換", {.toolTip = "自動変換／手動変換の切替"}};
    PictureBox pctClient{this,      "pctClient", {}, "", {.visible = false, .border = 0, .back = RoundLook::ground}};
    Label      lblTitle {pctClient, "lblTitle",  {}, "Quillon5", {.autoSize = true, .transparent = true, .fore = 0x00F000}};
    MenuDownloader dflDownload{this, "dflDownload", {0, 0, 765, 285}};

    MenuItem mnuView       {this,    "mnuView",        "", {.visible = false}};
    MenuItem mnuInformation{mnuView, "mnuInformation", "情報(&I)"};
    MenuItem mnuComInp     {mnuView, "mnuComInp",      "自動変換(&A)"};
    MenuItem mnuCherge     {mnuView, "mnuCherge",      "メンバー(&M)"};
    MenuItem mnuUrge       {mnuView, "mnuUrge",        "催促(&U)"};
    MenuItem mnuUtility    {mnuView, "mnuUtility",     "各種構成(&U)"};
    MenuItem mnuSize       {mnuView, "mnuSize",        "ｻｲｽﾞ(&S)"};
    Array<MenuItem> mnuSizes{mnuSize, "mnuSizes", {{1, "&1"}, {2, "&2"}, {3, "&3"}, {4, "&4"}, {5, "&5"}, {6, "&6"}, {7, "&7"}, {8, "&8"}}};
    MenuItem mnuMinimise   {mnuView, "mnuMinimise",    "最小化(&N)"};
    MenuItem mnuQuit       {mnuView, "mnuQuit",        "終了(&Q)"};
    Timer    timChergeTimeOut{this, "timChergeTimeOut", 60000, false};
    Timer    timServer       {this, "timServer",         1000, false}; // It runs until the data server has answered.
    Timer    timComment      {this, "timComment",         600, false};
    Timer    timSquare       {this, "timSquare",          300, false}; // The square's menu would swallow a second click.
    // clang-format on

private:
    static Extra face(const char *icon, const char *name)
    {
        return {.font = {.name = "ＭＳ Ｐゴシック", .size = 8},
                .toolTip = name,
                .picture = QString(":/icons/%1.svg").arg(icon)};
    }
    void onLoad() override;
    void onActivate() override;
    void onDeactivate() override;
    void onUnload(bool &cancel) override;

    void open(basBrisk::List);
    std::array<std::pair<Button *, basBrisk::List>, basBrisk::listCount> listButtons();
    void run(Button &command);
    void changeMember();
    void FormShow(Form &);
    void information();
    void minimise();
    void bringBack();

    void take(); // the window, by its title or the round look's square
    void drag(const Mouse &);
    void letGo();
    void turn();
    void pctClient_MouseDown(const Mouse &);
    void pctClient_Click();
    void HitButton(int);
    void timSquare_Timer();
    void timChergeTimeOut_Timer();
    void timServer_Timer();

    bool vertical = false;
    bool dragging = false, dragged = false;
    QPointF grip; // pointer to window
    RoundLook round;
    int hit = -1, drawnHour = -1;
    double idleAt = -1; // where the pointer was
    double lastInput = 0;
    basQuillon::DayWatch day;
    std::vector<std::weak_ptr<Form>> hidden; // These windows stay hidden while the menu is minimised.
};
