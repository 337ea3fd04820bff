#include "frmClose.h"

#include "close_down.h"
#include "shell/core/folders.h"
#include "shell/files/file_names.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"

#include <array>

using namespace basQuillon;

frmClose::frmClose() : Form("frmClose", "Quillon brisk", pictureWidth, pictureHeight, Border::Fixed)
{
    cmdOk.on.click = tmrClose.on.tick = &frmClose::cmdOk_Click;
    cmdNo.on.click = &frmClose::cmdNo_Click;
    cmdBack.on.click = &frmClose::cmdBack_Click;
    timSlide.on.tick = &frmClose::SampleDisp;
    timUnread.on.tick = [this] { timUnread.setRunning(false); };
    on.keyPress = [this](char16_t &key) {
        const QChar letter = QChar(key).toUpper();
        if (letter == u'Y' && cmdOk.enabled())
            cmdOk_Click();
        else if (letter == u'N' && cmdNo.enabled() && cmdNo.visible())
            cmdNo_Click();
    };
}

void frmClose::onLoad()
{
    fin = hurry = false;
    backup = ExitBackup();
    setMinBox(false);
    cancelButton = &cmdBack;
    const QString own = folders.ProgPath + "Close.bmp";
    if (File::exists(own))
        Image1.setPicture(Picture::load(own));
    ContactPanel();
    centre();
    setTop(std::max(Screen::top(), top() - (fullHeight() - pictureHeight) / 2));

    asks = backup.offered();
    if (!asks)
        return Greeting();
    keyPreview = true;
    lblClose.setCaption("バックアップしますか");
    defaultButton = backup.asksAgain() ? &cmdNo : &cmdOk;
    defaultButton->setTabIndex(0);
}

// Who helps: the lines of "dealer.dt", if the office's dealer has left his.
void frmClose::ContactPanel()
{
    enum Line { Name, Address, Telephone, Fax, Bank, Web, Count };
    std::array<QString, Count> contact{"クイロンサポート"};
    const QString dealer = folders.ProgPath + "dealer.dt";
    if (File::exists(dealer)) {
        File file = File::input(dealer);
        for (int i = 0; i < Count && !file.atEnd(); ++i)
            contact[i] = file.line();
    }
    lblHarrow.setCaption(contact[Name]);
    lblTelephone.setCaption(contact[Telephone]);
    lblHomepage.setCaption(contact[Web]);
    lblSampleMsg.setCaption("お問い合わせなどは" + contact[Name] + "まで....    ");
    for (Label *label : {&lblHarrow, &lblTelephone})
        label->setLeft(pictureWidth - label->width() - 80);
    cmdOk.setEnabled(false); // until the panel has opened
}

void frmClose::SampleDisp()
{
    constexpr Twips pixel = 15;
    const Twips height = Twips(innerSize().height());
    setInnerSize(pictureWidth, hurry ? fullHeight() : std::min(fullHeight(), height + pixel));
    if (innerSize().height() < fullHeight())
        return;
    timSlide.setRunning(false);
    cmdOk.setEnabled(true);
    if (defaultButton != &cmdNo)
        cmdOk.setFocus();
}

void frmClose::Greeting()
{
    const int hour = now().time().hour();
    if (lblClose.caption().isEmpty())
        lblClose.setCaption(hour < 3 || hour > 20 ? "おやすみなさい"
                            : hour < 12           ? "いってらっしゃい"
                                                  : "お疲れ様でした");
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
    lblFailure.setCaption(backup.failure().replace('&', "&&"));
    Greeting();
    timUnread.setRunning(true);
}

// What is still open is saved first, so that the backup has it.
void frmClose::cmdOk_Click()
{
    if (timUnread.running())
        return;
    tmrClose.setRunning(false);
    if (!CloseListWindows())
        return hide();
    const bool wanted = asks && (!backup.asksAgain() || msgBox("バックアップは優先されていません\r実行しますか？",
                                                               Msg::YesNo + Msg::Critical + Msg::SecondDefault,
                                                               "バックアップ") == Msg::yesPressed);
    if (wanted) {
        lblClose.setCaption("");
        const bool done = backup.playBackup([this](const QString &text) {
            lblClose.setCaption(text);
            lblClose.refresh();
        });
        if (!done)
            return showFailure();
        Greeting();
    }
    fin = true;
    hide();
}

void frmClose::cmdNo_Click()
{
    lblClose.setCaption("");
    Greeting();
    tmrClose.setRunning(true);
}

void frmClose::cmdBack_Click()
{
    if (timSlide.running()) {
        hurry = true;
        return;
    }
    fin = false;
    unload();
}
