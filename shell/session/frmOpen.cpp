#include "frmOpen.h"

#include "close_down.h"
#include "frmMenu.h"
#include "sign_in.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/members/server_watch.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/modal.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

using namespace basQuillon;

static constexpr Color DarkGreen = 0x4000;
static constexpr Color LightRed = 0x9090FF; // Pure red can hardly be read on that green.

frmOpen::frmOpen() : Form("frmOpen", "クイロン", 9000, 5175, Border::None)
{
    keyPreview = true;
    on.keyDown = [this](Key &key) {
        if ((key.shift & (Keys::Shift | Keys::Ctrl)) == (Keys::Shift | Keys::Ctrl))
            unload();
    };
    cmdOk.on.click = &frmOpen::cmdOk_Click;
    cmdVisitor.on.click = &frmOpen::offerVisitor;
    cmbChergeName.on.keyDown = &frmOpen::cmbChergeName_KeyDown;
    cmbChergeName.on.dropDown = [this] { // Another station may have registered somebody while the question stood.
        if (basBrisk::isServerThere() && basBrisk::ChergeReload())
            listMembers(members.ChergeTable[MemberIndexByName(cmbChergeName.text())].Number);
    };
    txtChergeCode.on.keyDown = &frmOpen::txtChergeCode_KeyDown;
    const auto prompt = [this](const char *text) {
        return [this, text] {
            lblMessage.setCaption(text);
            Screen::setPointer(Pointer::Default);
            cancelButton = nullptr; // Escape has a meaning of its own here
        };
    };
    cmbChergeName.on.gotFocus = prompt("メンバーを選んでください");
    txtChergeCode.on.gotFocus = prompt("暗証コードを入れてください");
    cmdOk.on.gotFocus = [this] { cancelButton = &cmdOk; };
    lblMessage.on.mouseUp = [this] {
        if (asks) {
            showSignIn(true);
            txtChergeCode.setFocus();
        }
    };
    lblWindows.on.click = &frmOpen::lblWindows_Click;
    timSlide.on.tick = [this] { DoWork(); };
}

void frmOpen::onLoad()
{
    if (App::runsTwice())
        App::end();
    changes = std::exchange(JobBegin, false);
    interrupts = changes && isModalOpen();
    asks = false;
    layOut();
    showSignIn(false);
    timSlide.setRunning(true);
    DoWork();
    if (changes)
        ChergeSet();
    centre();
}

void frmOpen::layOut()
{
    const Twips width = Twips(innerSize().width()), height = Twips(innerSize().height());
    Control *board = &pctBord;
    if (changes) {
        board = this;
        pctForm.setVisible(false);
        setBackColor(DarkGreen);
        for (Label *label : {&lblOpen, &lblSince, &lblName, &lblCode})
            label->setForeColor(White);
        lblMessage.setForeColor(LightRed);
        imgPlate.setContainer(this);
        for (Label *label : {&lblOpen, &lblWindows, &lblMessage, &lblSince, &lblName, &lblCode})
            label->setContainer(this);
        layOutTitle((width - lblOpen.width()) / 2, Twips(0.15) * height);
    }
    else {
        layOutTitle((board->width() - lblOpen.width()) / 4, board->height() / 7);
    }
    lblSince.move(Twips(0.86) * width - lblSince.width(), Twips(0.9) * height);

    const Twips right = Twips(0.83) * width;
    cmdOk.move(right - cmdOk.width(), Twips(0.87) * (height - cmdOk.height()));
    cmbChergeName.move(right - cmbChergeName.width(), Twips(0.6) * height);
    txtChergeCode.move(cmbChergeName.left(), cmbChergeName.top() + Twips(1.1) * cmbChergeName.height());
    lblMessage.move(board->width(),
                    changes ? txtChergeCode.top() + Twips(1.1) * txtChergeCode.height() : Twips(0.8) * board->height());

    constexpr Twips gap = 120;
    cmdVisitor.move(cmbChergeName.left(), cmdOk.top());
    const Twips boardLeft = changes ? 0 : pctBord.left(), boardTop = changes ? 0 : pctBord.top();
    const auto name = [&](Label &label, const Control &box) {
        label.move(box.left() - boardLeft - gap - label.width(),
                   box.top() - boardTop + (box.height() - label.height()) / 2);
    };
    name(lblName, cmbChergeName);
    name(lblCode, txtChergeCode);
}

// Both words stand on one line. The second is too dark for the ground and has a plate of its own.
void frmOpen::layOutTitle(Twips left, Twips top)
{
    constexpr Twips gap = 150, side = 270, above = 105, below = 15;
    constexpr Twips baseline = 0.83F; // It is a share of a label's height.
    lblOpen.move(left, top);
    lblWindows.move(left + lblOpen.width() + gap + side, top + baseline * (lblOpen.height() - lblWindows.height()));
    imgPlate.place({lblWindows.left() - side, lblWindows.top() - above, lblWindows.width() + 2 * side,
                    lblWindows.height() + above + below});
}

void frmOpen::onActivate()
{
    Screen::setPointer(Pointer::Default);
    if (txtChergeCode.visible())
        askNext();
}

// Whoever leaves without an answer is the visitor.
void frmOpen::onUnload(bool &cancel)
{
    if (asks && !enter(0))
        cancel = true;
    else
        timSlide.setRunning(false);
}

void frmOpen::DoWork(Motion motion)
{
    constexpr Twips pace = 70;
    const Twips room = Twips(lblMessage.container()->innerSize().width()), left = lblMessage.left() - pace;
    if (motion == Motion::ToCentre)
        return lblMessage.setLeft((room - lblMessage.width()) / 2);
    lblMessage.setLeft(left < -lblMessage.width() - pace ? room : left);
    day.look();
}

void frmOpen::askNext()
{
    if (cmbChergeName.text().isEmpty())
        cmbChergeName.setFocus();
    else
        txtChergeCode.setFocus();
}

void frmOpen::showSignIn(bool visible)
{
    for (Control *control :
         std::initializer_list<Control *>{&lblName, &cmbChergeName, &lblCode, &txtChergeCode, &cmdOk})
        control->setVisible(visible);
    cmdVisitor.setVisible(visible && changes);
}

void frmOpen::listMembers(int proposed)
{
    cmbChergeName.clear();
    for (const ChergeRec &member : membersInUse()) {
        cmbChergeName.add(member.Name);
        if (member.Number == proposed)
            cmbChergeName.setListIndex(cmbChergeName.newIndex());
    }
}

void frmOpen::ChergeSet()
{
    if (!membersSignIn())
        return;
    members.ChergeTable[0] = {.Name = "ビジター", .Rank = "H"};
    if (!isLoaded()) { // closed before it could ask
        SignIn(0);
        return;
    }
    if (members.ChergeMax < 1) {
        JobBegin = true;
        return;
    }
    listMembers(lastMember());
    asks = true;
    showSignIn(true);
    if (!visible())
        return;
    Screen::setPointer(Pointer::Default);
    askNext();
    waitUntil([this] { return JobBegin; }, 0, this);
    Screen::setPointer(Pointer::Busy);
}

void frmOpen::cmdOk_Click()
{
    const auto visitorInstead = [](const QString &question, int otherwise) {
        return askYesNo(question, Msg::Question + otherwise, "クイロン");
    };
    if (txtChergeCode.text().isEmpty() && cmbChergeName.hasFocus())
        return txtChergeCode.setFocus();

    int member = 0;
    if (cmbChergeName.text().isEmpty()) {
        if (!visitorInstead("ビジターで開きますか", 0))
            return cmbChergeName.setFocus();
    }
    else {
        if (!basBrisk::isServerThere()) {
            lblMessage.setCaption("データサーバの応答を待っています");
            DoWork(Motion::ToCentre);
            breathe();
        }
        if (!basBrisk::knowsMembers()) // The question may have stood for hours.
            return basBrisk::tellMembersUnreadable();
        member = MemberIndexByName(cmbChergeName.text());
        if (!member) { // It may be a code: that must not stand there, nor in the message.
            listMembers(0);
            msgBox("その名前のメンバーは登録されていません。\rメンバーを一覧から選んでください。", Msg::Exclamation,
                   "クイロン");
            return cmbChergeName.setFocus();
        }
        if (txtChergeCode.text().toUpper() != GetMemberCode(member).toUpper()) {
            if (!visitorInstead("暗証コードが違います\rビジターで開きますか", Msg::SecondDefault)) {
                txtChergeCode.setText("");
                return txtChergeCode.setFocus();
            }
            member = 0;
        }
    }
    enterAndClose(member);
}

// The dialog would go on with the former member's rights, and in a document that has been closed under it.
bool frmOpen::mayTakeOver(int member) const
{
    if (!interrupts || !members.ChergeNum || member == members.ChergeIndex)
        return true;
    msgBox(members.ChergeTable[members.ChergeIndex].Name +
               "さんの作業が途中のため、メンバーを変更できません。\r"
               "本人が入って開いている画面を閉じるか、「brisk」の文字を押してクイロンを終了してください。",
           Msg::Exclamation, "クイロンメンバー");
    return false;
}

// False: the question stands again.
bool frmOpen::enter(int member)
{
    lblMessage.setCaption("お待ちください");
    for (const Twips centre = (Twips(lblMessage.container()->innerSize().width()) - lblMessage.width()) / 2;
         lblMessage.left() > centre;) {
        lblMessage.setLeft(lblMessage.left() - 100);
        lblMessage.refresh();
    }
    DoWork(Motion::ToCentre); // It may have been to the left, or outside.
    const BusyPointer busy;
    showSignIn(false);
    timSlide.setRunning(false);
    asks = false;
    breathe(); // A far server takes many seconds.
    if (!changes)
        SignIn(member);
    else if (!mayTakeOver(member) || !ChangeMember(member, *this)) {
        asks = true;
        txtChergeCode.setText("");
        timSlide.setRunning(true);
        showSignIn(true);
        askNext();
        return false;
    }
    return JobBegin = true;
}

// At the start the window stays until the settings are loaded.
void frmOpen::enterAndClose(int member)
{
    if (enter(member) && (changes || !company.RateTable.isEmpty()))
        unload();
}

void frmOpen::cmbChergeName_KeyDown(Key &key)
{
    if (key.code != Keys::Escape)
        return;
    key.code = Keys::None;
    offerVisitor();
}

void frmOpen::offerVisitor()
{
    if (askYesNo("ビジターで入りますか", Msg::Question, "クイロン"))
        enterAndClose(0);
}

void frmOpen::txtChergeCode_KeyDown(Key &key)
{
    if (key.code == Keys::Up || key.code == Keys::Escape)
        txtChergeCode.setText("");
    if (key.code == Keys::Up)
        cmbChergeName.setFocus();
    if (key.code == Keys::Escape)
        cmdOk.setFocus();
}

void frmOpen::lblWindows_Click()
{
    if (!askOkCancel("クイロンを終了しますか", Msg::Question, "クイロン") || !closeUnasked(CloseDocuments))
        return;
    if (!CloseListWindows()) {
        if (interrupts) // The dialog behind this window keeps its list open, and only its member could close it.
            endWithSystem();
        return;
    }
    lblMessage.setCaption("終了処理中");
    DoWork(Motion::ToCentre);
    lblMessage.refresh();
    asks = false;
    // The main menu has the closing screen and its backup, where the user may still change his mind.
    if (changes && !the<frmMenu>().unload()) {
        asks = true;
        return askNext();
    }
    if (isLoaded()) {
        hide();
        CloseDown();
    }
    App::end();
}

bool isSigningIn()
{
    return std::ranges::any_of(Form::all(),
                               [](const auto &form) { return as<frmOpen>(form.get()) && form->visible(); });
}
