#include "frmClose.h"

#include "close_down.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/files/file_names.h"
#include "shell/windows/screen_font.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"

#include <array>
#include <QScopedValueRollback>

using namespace basQuillon;

static constexpr Twips pixel = 15;

frmClose::frmClose() : Form("frmClose", "Quillon brisk", pictureWidth, pictureHeight, Border::Fixed)
{
    keyPreview = true;
    cmdOk.on.click = tmrClose.on.tick = &frmClose::cmdOk_Click;
    cmdNo.on.click = &frmClose::cmdNo_Click;
    cmdBack.on.click = &frmClose::cmdBack_Click;
    timSlide.on.tick = &frmClose::SampleDisp;
    timUnread.on.tick = [this] { timUnread.setRunning(false); };
    on.keyPress = [this](char16_t &key) {
        const QChar letter = QChar(key).toUpper();
        if (letter == u'Y')
            cmdOk_Click();
        else if (letter == u'N' && cmdNo.visible())
            cmdNo_Click();
    };
}

void frmClose::onLoad()
{
    fin = false;
    ApplyUserFont(*this);
    backup = ExitBackup();
    setMinBox(false);
    cancelButton = &cmdBack;
    tried([this] { showOwnPicture(Picture::load(folders.ProgPath + "Close.bmp")); });
    ContactPanel();
    centre();
    setTop(std::max(Screen::top(), top() - (fullHeight() - Image1.height()) / 2));

    hasAsked = false;
    backup.offered() ? askForBackup() : Greeting();
}

// The window takes the picture's size, as far as the buttons and the screen allow.
void frmClose::showOwnPicture(const Picture &picture)
{
    constexpr QSizeF least(5700, 3900);
    const QSizeF most(0.9 * Screen::width(), 0.8 * Screen::height());
    const QSizeF size = (QSizeF(picture.pixels()) * pixel).boundedTo(most).expandedTo(least);
    const Twips wide = Twips(size.width());
    const Twips high = Twips(size.height());
    const Twips wider = wide - Image1.width();
    const Twips higher = high - Image1.height();
    const auto shift = [](std::initializer_list<Control *> controls, Twips right, Twips down) {
        for (Control *control : controls)
            control->move(control->left() + right, control->top() + down);
    };
    Image1.setPicture(picture);
    Image1.place({0, 0, wide, high});
    setInnerSize(wide, high);
    for (Label *label : {&lblTitle, &lblClose, &lblFailure})
        label->setWidth(label->width() + wider);
    shift({&lblClose, &lblFailure}, 0, higher * 3 / 7);
    shift({&imgWarning}, wider / 2, higher * 3 / 7);
    shift({&cmdOk, &cmdNo, &cmdBack}, wider * 0.2F, higher * 0.7F);
    shift({&lblSampleMsg, &lblHarrow, &lblTelephone, &lblHomepage}, 0, higher);
}

void frmClose::askForBackup()
{
    asks = hasAsked = true;
    lblClose.setCaption("バックアップしますか");
    cmdOk.setCaption("はい");
    cmdOk.setWidth(cmdNo.width());
    cmdNo.setVisible(true);
    defaultButton = backup.asksAgain() ? &cmdNo : &cmdOk;
    defaultButton->setTabIndex(0);
}

void frmClose::onQueryUnload(bool &cancel, CloseBy by)
{
    cancel = working && by == CloseBy::ControlMenu;
    if (cancel)
        backup.cancel();
}

// Who helps: the lines of "dealer.dt", if the office's dealer has left his.
void frmClose::ContactPanel()
{
    enum Line { Name, Address, Telephone, Fax, Bank, Web, Count };
    std::array<QString, Count> contact{"クイロンサポート"};
    tried([&] {
        File file = File::input(folders.ProgPath + "dealer.dt");
        for (int i = 0; i < Count && !file.atEnd(); ++i)
            contact[i] = file.line().replace('&', "&&");
    });
    lblHarrow.setCaption(contact[Name]);
    lblTelephone.setCaption(contact[Telephone]);
    lblHomepage.setCaption(contact[Web]);
    lblSampleMsg.setCaption("お問い合わせなどは" + contact[Name] + "まで....    ");
    for (Label *label : {&lblHarrow, &lblTelephone})
        label->setLeft(Image1.width() - label->width() - 80);
}

void frmClose::SampleDisp()
{
    const Twips height = Twips(innerSize().height());
    setInnerSize(Image1.width(), std::min(fullHeight(), height + pixel));
    timSlide.setRunning(innerSize().height() < fullHeight());
}

void frmClose::Greeting()
{
    const int hour = now().time().hour();
    if (lblClose.caption().isEmpty())
        lblClose.setCaption(hour < 3 || hour > 20 ? "おやすみなさい"
                            : hour < 12           ? "いってらっしゃい"
                                                  : "お疲れ様でした");
    lblFailure.setCaption(backup.lacking());
    cmdOk.setCaption("終了");
    cmdOk.setWidth(cmdNo.left() + cmdNo.width() - cmdOk.left());
    cmdNo.setVisible(false);
    defaultButton = &cmdOk;
    asks = false;
}

// The second half of a double click, or a key pressed during the backup, must not take this off the screen.
void frmClose::showFailure()
{
    if (lblClose.caption().isEmpty())
        lblClose.setCaption("バックアップは実行できませんでした");
    imgWarning.setVisible(true);
    Greeting();
    lblFailure.setCaption(backup.failure().replace('&', "&&"));
    timUnread.setRunning(true);
}

// What is still open is saved first, so that the backup has it.
void frmClose::cmdOk_Click()
{
    if (working || timUnread.running())
        return;
    const QScopedValueRollback busy(working, true);
    tmrClose.setRunning(false);
    if (!CloseListWindows())
        return hide();
    DicSave();
    if (!hasAsked && backup.offered()) { // Only now has the day's document got into the journal.
        askForBackup();
        return defaultButton->setFocus();
    }
    const bool wanted = asks && (!backup.asksAgain() || askYesNo("バックアップは優先されていません\r実行しますか？",
                                                                 Msg::Critical + Msg::SecondDefault, "バックアップ"));
    if (wanted) {
        lblClose.setCaption("");
        const auto say = [this](const QString &text) {
            lblClose.setCaption(text);
            lblClose.refresh();
        };
        const bool done = backup.playBackup(say, this);
        if (backup.isCancelled())
            return hide();
        if (!done)
            return showFailure();
        Greeting();
    }
    fin = true;
    hide();
}

void frmClose::cmdNo_Click()
{
    if (working)
        return;
    lblClose.setCaption("");
    Greeting();
    tmrClose.setRunning(true);
}

void frmClose::cmdBack_Click()
{
    if (working)
        return backup.cancel();
    fin = false;
    unload();
}
