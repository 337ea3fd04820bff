#include "frmMenu.h"

#include "close_down.h"
#include "frmClose.h"
#include "frmOpen.h"
#include "status_comment.h"
#include "shell/config/office_tax.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/settings_window.h"
#include "shell/core/typing.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/file_names.h"
#include "shell/files/stuck_server.h"
#include "shell/members/absent_server.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/members/server_watch.h"
#include "shell/windows/status_bar.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/curtain.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

using namespace basQuillon;

frmMenu::frmMenu() : Form("frmMenu", "Quillon brisk", 6 * column, 1050, Border::None)
{
    keyPreview = true;
    btnEstimate.on.click = &frmMenu::btnEstimate_Click;
    btnBill.on.click = &frmMenu::btnBill_Click;
    btnObject.on.click = &frmMenu::btnObject_Click;
    btnSite.on.click = &frmMenu::btnSite_Click;
    btnCustom.on.click = &frmMenu::btnCustom_Click;
    btnUrge.on.click = mnuUrge.on.click = &frmMenu::btnUrge_Click;
    btnUtility.on.click = mnuUtility.on.click = &frmMenu::btnUtility_Click;
    btnCherge.on.click = mnuCherge.on.click = &frmMenu::btnCherge_Click;
    btnComInp.on.click = mnuComInp.on.click = &frmMenu::btnComInp_Click;
    btnQuit.on.click = mnuQuit.on.click = &frmMenu::btnQuit_Click;
    mnuInformation.on.click = &frmMenu::information;
    mnuMinimise.on.click = &frmMenu::minimise;
    mnuSizes.on.click = [this](int size) {
        look.iSize = size;
        View();
    };

    Quillon.on.mouseDown = [this](const Mouse &mouse) {
        if (mouse.button == MouseButton::Left)
            take();
    };
    Quillon.on.mouseMove = pctClient.on.mouseMove = &frmMenu::drag;
    Quillon.on.mouseUp = pctClient.on.mouseUp = [this](const Mouse &mouse) {
        letGo();
        if (mouse.button == MouseButton::Right)
            information();
    };
    Quillon.on.dblClick = &frmMenu::minimise;
    pctClient.on.mouseDown = &frmMenu::pctClient_MouseDown;
    pctClient.on.click = &frmMenu::pctClient_Click;
    pctClient.on.dblClick = [this] {
        timSquare.setRunning(false);
        if (hit < 0 || hit == RoundLook::Square)
            btnQuit_Click();
    };
    lblTitle.on.click = &frmMenu::btnUtility_Click;

    on.click = &frmMenu::View;
    on.resize = &frmMenu::bringBack;
    on.keyPress = [this](char16_t key) {
        for (const auto &[letter, command] : {std::pair{u'E', &btnEstimate},
                                              {u'B', &btnBill},
                                              {u'C', &btnCustom},
                                              {u'S', &btnSite},
                                              {u'U', &btnUtility},
                                              {u'O', &btnObject},
                                              {u'Q', &btnQuit}})
            if (QChar(key).toUpper() == letter)
                return run(*command);
    };
    timChergeTimeOut.on.tick = &frmMenu::timChergeTimeOut_Timer;
    timServer.on.tick = &frmMenu::timServer_Timer;
    timSquare.on.tick = &frmMenu::timSquare_Timer;
    timComment.on.tick = [] { StatusComment(CommentTime::Now); };
}

std::array<std::pair<Button *, basBrisk::List>, basBrisk::listCount> frmMenu::listButtons()
{
    using namespace basBrisk;
    return {{{&btnEstimate, Estimates},
             {&btnBill, Bills},
             {&btnObject, Objects},
             {&btnSite, Sites},
             {&btnCustom, Customers},
             {&btnUrge, Urges}}};
}

// Keys and balls reach a grey command too, which then says why it refuses. A list that is not offered stays silent.
void frmMenu::run(Button &command)
{
    for (const auto &[button, list] : listButtons())
        if (button == &command && !basBrisk::offered[list])
            return;
    command.on.click.raise(command);
}

void frmMenu::onLoad()
{
    setIcon(Picture::resource(":/icons/brisk.svg"));
    setTop(Screen::top()); // Without a stored place it keeps out of the way of the other windows.
    loadPlace();
    if (const Place screen = Screen::around(*this); left() < screen.left)
        move(screen.left, screen.top);
    View();
    dflDownload.offer();
    if (basBrisk::offered[basBrisk::Urges])
        tried([] { basBrisk::MenuStartHook(); });
}

void frmMenu::setTopMost(bool top)
{
    look.TopMost = top;
    Form::setTopMost(top);
}

void frmMenu::onActivate()
{
    if (windowState() == WindowState::Normal && !dragging)
        bringOntoScreen();
    Quillon.setBackColor(SystemColor::ActiveTitle);
    Quillon.setForeColor(SystemColor::ActiveTitleText);
    mnuComInp.setChecked(typing.ComInput);
}

void frmMenu::onDeactivate()
{
    Quillon.setBackColor(SystemColor::InactiveTitle);
    Quillon.setForeColor(SystemColor::InactiveTitleText);
}

void frmMenu::onUnload(bool &cancel)
{
    auto &closing = the<frmClose>();
    closing.showModal();
    savePlace();
    if (closing.fin) {
        dflDownload.withdraw();
        return CloseDown();
    }
    cancel = true;
    closing.unload();
}

// A list or ledger opens when the member may, and when its data are there.
void frmMenu::open(basBrisk::List kind)
{
    struct Command {
        const char *name;
        Right::Path right;
        QString Folders::*folder;
        const char *file, *call = "一覧の呼び出し", *title = "クイロン";
        int helpTopic = 0;
    };
    // clang-format off
    static const Command commands[] = {
        {"見積書", Right::OpenList(DocumentKind::Estimate), &Folders::EstPath, "file.mit", "見積書一覧の呼び出し", "クイロン", 41170},
        {"請求書", Right::OpenList(DocumentKind::Bill), &Folders::BilPath, "Bill.mit", "請求書一覧の呼び出し"},
        {"物件台帳", Right::OpenObjectList, &Folders::ObjectPath, "", "物件一覧の呼び出し"},
        {"工事台帳", Right::OpenSiteList, &Folders::SitePath, "file.mit", "工事一覧の呼び出し", "工事一覧"},
        {"顧客台帳", Right::OpenCustomerList, &Folders::CustomPath, "cust1.mit", "顧客検索の呼び出し"},
        {"催促", Right::OpenUrgeList, nullptr, "", "催促一覧の呼び出し"},
    };
    // clang-format on
    const Command &command = commands[kind];
    const BusyPointer busy;
    const auto refuse = [](const QString &text, const QString &title, int helpTopic = 0) {
        Screen::setPointer(Pointer::Default);
        msgBox(text, Msg::Critical + (helpTopic ? Msg::Help : 0), title, helpTopic);
    };
    if (basBrisk::CommandGuard(Msg::Critical))
        return;
    if (const QString why = folders.DataReady ? QString() : basBrisk::whyNobodyCanSignIn(); !why.isEmpty())
        return refuse(why, "クイロン", 41170);
    if (!folders.DataReady)
        return refuse(QString(command.name) +
                          "は今は使えません。\r各種構成のネットワークでメンバー登録をしてください。",
                      "クイロン");
    if (ChergeProtect(command.call, command.right) == Access::Refused)
        return;
    const QString folder = command.folder ? folders.*command.folder : "";
    if (command.folder && folder.isEmpty())
        return refuse("データディスクの設定をしてください", "クイロン");
    if (isOneOf(kind, basBrisk::Estimates, basBrisk::Bills) && !settleTax())
        return;

    std::shared_ptr<Form> &form = basBrisk::PickForms[kind];
    if (!form)
        form = basBrisk::NewPickForm(kind);
    auto *list = as<basBrisk::ListWindow>(form.get());
    if (!list || list->MergeFlag == -1)
        return;
    const bool isThere = !*command.file || File::exists(folder + command.file);
    if (!isThere && basBrisk::isServerMissing())
        return basBrisk::tellServerMissing();
    if (!isThere)
        return refuse("データドライブの設定が不良です。 各種構成でデータドライブを確認してください。", command.title,
                      command.helpTopic);
    if (!form->visible()) {
        list->wk = kind == basBrisk::Bills ? DocumentKind::Bill : DocumentKind::Estimate;
        list->BS = books.CurBook;
        if (list->fileNum == 0 || kind == basBrisk::Bills)
            list->fileNum = list->fileEnd;
    }
    FormShow(*form);
    list->shown();
}

void frmMenu::FormShow(Form &form)
{
    constexpr Twips titleBar = 340;
    dragged = false;
    form.load();
    form.restoreIfMinimised();
    if (form.visible()) {
        const Place screen = Screen::around(form);
        const bool outside = form.left() < screen.left || form.left() + form.width() > screen.left + screen.width ||
                             form.top() + form.height() > screen.top + screen.height;
        if (form.windowState() == WindowState::Normal && outside)
            form.centre();
        if (form.windowState() == WindowState::Normal && form.top() < screen.top - titleBar)
            form.setTop(screen.top - titleBar);
    }
    else if (auto *list = as<basBrisk::ListWindow>(&form)) {
        list->father = this;
        list->forgetWindows();
        breathe();
        if (std::exchange(list->unUse, false)) {
            list->Form_Set();
            list->Form_Resize();
        }
    }
    form.show();
}

void frmMenu::btnUtility_Click()
{
    static std::shared_ptr<Form> settings;
    if (!settings)
        settings = basBrisk::NewSettings();
    if (!settings)
        return;
    {
        const BusyPointer busy;
        settings->load();
        settings->restoreIfMinimised();
    }
    settings->show();
    if (auto *window = as<basBrisk::SettingsWindow>(settings.get()))
        window->Form_Set();
}

void frmMenu::btnCherge_Click()
{
    basBrisk::lookForServer();
    if (!basBrisk::knowsMembers())
        return basBrisk::tellMembersUnreadable();
    if (!members.ChergeMax) {
        msgBox("メンバー登録されていません。\r各種構成のネットワークでメンバー登録をしてください", Msg::Critical,
               "クイロン");
        return;
    }
    changeMember();
}

void frmMenu::changeMember()
{
    if (!membersSignIn() || !basBrisk::ChergeReady())
        return; // The window would have nothing to ask, and no way out.
    timChergeTimeOut.setRunning(false);
    const int before = members.ChergeNum;
    auto &opening = the<frmOpen>();
    {
        const BusyPointer busy;
        opening.JobBegin = true;
        opening.lblMessage.setCaption("メンバーを選択してください");
    }
    {
        const Curtain untilSomebodyHasSignedIn;
        opening.showModal();
    }
    opening.unload();
    members.IdleCount = 0;
    View();
    if (members.ChergeNum == before)
        return;
    if (basBrisk::isServerBack())
        msgBox("事務所のデータサーバ「" + folders.NetPath + "」に、またつながります。\rいまのデータフォルダは「" +
                   folders.DataPath + "」です。\rクイロンを終了して始め直すと、データサーバに戻れます。",
               Msg::Information, "データサーバ");
    basBrisk::TellOfLeftWork();
}

void frmMenu::btnComInp_Click()
{
    typing.ComInput = typing.InputFep = !typing.ComInput;
    if (typing.InputBusy)
        typing.InputReset = true;
    mnuComInp.setChecked(typing.ComInput);
    btnComInp.setCaption(typing.ComInput ? "自動変換" : "IME変換");
}

void frmMenu::information()
{
    QStringList lines{"クイロンブリスク", "パ  ス : " + folders.DataPath};
    if (membersSignIn() && members.ChergeNum)
        lines.append("ﾒﾝﾊﾞｰ : " + members.ChergeTable[members.ChergeIndex].Name);
    lines.append(" Version : " + App::version());
    msgBox(lines.join('\r'), Msg::Information, "Quillon brisk");
}

// The program that shows web pages: looked for the first time, then the user may choose another.
void frmMenu::getIEpath()
{
    QString &browser = services.BrowserPath;
    static QString folder = folders.ProgPath.left(2) + '\\';
    if (browser.isEmpty()) {
        const QString usual = folder + "Progra~1\\Plus!\\micros~1\\iexplore.exe";
        StatusBox("ｲﾝﾀｰﾈｯﾄｴｸｽﾌﾟﾛｰﾗを探しています。", Box::NoButtons, "ファイル検索");
        browser = File::exists(usual) ? usual : Folder::find("iexplore.exe", folder);
        StatusBox("", Box::Close);
    }
    const auto chosen = askOpenFile({.title = "インターネットエクスプローラの検索",
                                     .filter = "ieexplore.exe|iexplore.exe|*.exe|*.exe|すべて|*",
                                     .folder = folder,
                                     .name = browser.isEmpty() ? "*.exe" : FilePart(browser)});
    if (!chosen)
        return;
    browser = *chosen;
    folder = FolderPart(browser);
}

// The other windows go with the menu, and come back with it.
void frmMenu::minimise()
{
    for (const auto &form : Form::all())
        if (form.get() != this && form->visible()) {
            hidden.push_back(form);
            form->hide();
        }
    setWindowState(WindowState::Minimised);
}

void frmMenu::bringBack()
{
    if (windowState() != WindowState::Minimised)
        for (const auto &form : std::exchange(hidden, {}))
            if (const auto held = form.lock(); held && held->isLoaded())
                held->show();
}

void frmMenu::timServer_Timer()
{
    const basBrisk::ServerNews news = basBrisk::hearServer();
    timServer.setRunning(news.isAwaited);
    if (!news.isAwaited || !news.alert.isEmpty()) // What stands there counts until the next answer.
        StatusAlert(news.alert);
    if (news.alert == basBrisk::serverIsAway)
        awaitServer();
}

void frmMenu::awaitServer()
{
    basBrisk::askServer();
    timServer.setRunning(true);
}

// Once a minute. Whoever has neither written nor moved the pointer for too long must say again who he is.
void frmMenu::timChergeTimeOut_Timer()
{
    const bool minimised = windowState() == WindowState::Minimised;
    if (look.MenuStyle == RoundMenuStyle && !minimised && now().time().hour() != drawnHour)
        View();
    if (!membersSignIn() || !members.ChergeNum)
        return;
    if (members.NetWork) {
        day.look();
        awaitServer();
        basBrisk::signDeadServer();
    }
    const bool wrote = std::exchange(lastInput, Keyboard::lastInput()) != Keyboard::lastInput();
    if (wrote && members.IdleCount < members.TimeOut)
        members.IdleCount = 0;
    const double x = Screen::pointerPlace().x();
    members.IdleCount = x == idleAt ? members.IdleCount + 1 : 0;
    idleAt = x;
    if (members.TimeOut <= 0 || members.IdleCount <= members.TimeOut || minimised)
        return;
    (void)saveOpenWork(); // It may be hours until somebody signs in.
    changeMember();       // A server that is away does not leave the station open.
}
