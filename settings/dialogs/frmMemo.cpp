#include "frmMemo.h"

#include "memo_pages.h"

#include "shell/config/printers.h"
#include "shell/config/ready_printer.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/dialogs/memo.h"
#include "shell/dialogs/outside_file.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/section_files.h"
#include "shell/network/file_transfer.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/screen_font.h"
#include "shell/windows/window_place.h"

#include "platform/controls/text_drag.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/forms/termination.h"
#include "platform/network/mail.h"
#include "platform/print/print_job.h"
#include "platform/system/station_mark.h"
#include "platform/system/system.h"
#include "platform/values/foreign_text.h"
#include "platform/values/sjis.h"

#include <algorithm>
#include <QScopeGuard>

using namespace basQuillon;

static const QString placeSection = "[メモ]";
static const QString signatureSection = "[署名]";
static const QString printTitle = "クイロン [印刷]";

// As it was given, and as it was written. One that could not go comes back so.
static std::pair<QStringList, QStringList> lastMail;

static std::optional<Printer> askPrinter()
{
    Printer asked{.name = configuredPrinter};
    if (!basBrisk::setPrinter(asked.name, asked.bin, asked.copies))
        return {};
    Printer chosen = printerCalled(asked.name);
    chosen.bin = asked.bin;
    chosen.copies = asked.copies;
    return chosen;
}

// A log can fill a thousand pages. Answers false when the user has stopped it.
static bool addPages(PrintJob &job, const QString &caption, const QString &text, const Page &blank)
{
    constexpr int kind = Box::Cancel + Msg::Information;
    StatusBox("印刷中...", kind, printTitle);
    const auto closeBox = qScopeGuard([] { StatusBox("", Box::Close); });
    int count = 0;
    return layOutMemo(caption, text, blank, [&](const Page &page) {
        job.add(page);
        return StatusBox(QString("印刷中... %1ページ").arg(++count), kind) != Msg::cancelPressed;
    });
}

frmMemo::frmMemo() : Form("frmMemo", "ﾒﾓ", 9000, 6000)
{
    on.resize = &frmMemo::Form_Resize;
    for (TextBox *box : {&txtMailAddress, &txtTitle, &txtMemo}) {
        box->on.gotFocus = box->on.change = &frmMemo::MenuState;
        box->on.mouseUp = &frmMemo::MenuState;
        box->on.keyUp = &frmMemo::MenuState;
        box->on.keyDown = [] { members.IdleCount = 0; };
    }
    txtMemo.on.change = [this] {
        dirty = true;
        MenuState();
    };
    txtMemo.on.drop = [this](const Drop &drop) {
        if (!drop.text.isEmpty())
            txtMemo.setSelText(memoText(Sjis::encode(drop.text)));
    };
    cmdSent.on.click = mnuMailSend.on.click = &frmMemo::cmdSent_Click;
    cmdCancel.on.click = &frmMemo::cmdCancel_Click;

    mnuRead.on.click = &frmMemo::mnuRead_Click;
    mnuSaveAs.on.click = &frmMemo::mnuSaveAs_Click;
    mnuPrint.on.click = &frmMemo::mnuPrint_Click;
    mnuReturn.on.click = &frmMemo::mnuReturn_Click;
    mnuEdit.on.click = &frmMemo::MenuState;
    mnuCut.on.click = &frmMemo::mnuCut_Click;
    mnuCopy.on.click = &frmMemo::mnuCopy_Click;
    mnuPaste.on.click = [this] {
        Clipboard::paste([this](const QString &text) { focusedBox().setSelText(CtrlEscape(text)); });
    };
    mnuSign.on.click = &frmMemo::mnuSign_Click;
    mnuStatus.on.click = [this] {
        mnuStatus.setChecked(!mnuStatus.checked());
        Form_Resize();
    };
    mnuHelpIndex.on.click = mnuHelpSearch.on.click = [] { showHelp(); };
}

std::optional<QString> frmMemo::editMemo(const QString &text, const QString &caption, Form *caller, Saving saving)
{
    father = caller;
    Denies = saving == Saving::Denied;
    run(text, caption);
    const auto edited = isLoaded() && dirty && !Denies ? std::optional(txtMemo.text()) : std::nullopt;
    unload();
    return edited;
}

std::optional<MailText> frmMemo::editMail(const MailText &mail, Form &caller)
{
    father = &caller;
    MailStyle = true;
    txtMailAddress.setText(mail.address);
    txtTitle.setText(mail.title);
    if (hasAddress())
        txtMemo.setTabIndex(0);
    run(mail.body, mail.title);
    std::optional<MailText> edited;
    if (isLoaded() && MailStyle) {
        edited = {txtMailAddress.text().trimmed(), txtTitle.text(), txtMemo.text()};
        lastMail = {given, texts()};
    }
    unload();
    return edited;
}

// A window that the program has closed meanwhile comes back unloaded: its user has agreed to nothing.
void frmMemo::run(const QString &text, const QString &caption)
{
    const std::shared_ptr<Form> keptAlive = father ? father->weak_from_this().lock() : nullptr;
    {
        const BusyPointer busy;
        txtMemo.setText(text);
    }
    dirty = false;
    setCaption(caption);
    goOnWithDraft();
    if (father)
        setIcon(father->icon());
    Screen::setPointer(Pointer::Default);
    showModal();
    if (isLoaded() && Unattended::now()) {
        saveNow();
        unload();
    }
    if (isLoaded() && File::exists(draft))
        tried([this] { File::remove(draft); });
    if (father && father->isLoaded() && !father->visible())
        tried([this] { father->show(); });
}

// Each member has one for each log, and for each mail that begins with the same text.
static QString draftPath(const QString &subject)
{
    return folders.ProgPath + QString("Memo%1-%2.txt").arg(members.ChergeNum).arg(markOf(subject.toUtf8()));
}

void frmMemo::saveNow()
{
    if (Denies || texts() == given)
        return;
    tried([this] {
        File::replace(draft, (given + texts()).join(QChar::Null).toUtf8());
        File::setPrivate(draft);
    });
}

// The log may have grown since, and the address have been put right outside.
void frmMemo::goOnWithDraft()
{
    if (Denies)
        return;
    given = texts();
    if (MailStyle && given.mid(1) == lastMail.second.mid(1))
        given = lastMail.first;
    draft = draftPath(MailStyle ? given[1] + '\n' + given[2] : folders.NetPath + caption());
    QStringList left;
    if (File::exists(draft))
        tried([&] { left = QString::fromUtf8(File::content(draft)).split(QChar::Null); });
    if (left.size() != 2 * given.size())
        return;
    if (given[0] == left[0])
        txtMailAddress.setText(left[3]);
    txtTitle.setText(left[4]);
    txtMemo.setText(MailStyle ? left[5] : memoWithNews(left[5], left[2], given[2]));
    dirty = true;
}

void frmMemo::onLoad()
{
    allowDraggingOut(txtMemo);
    ApplyUserFont(*this);
    Font font = txtMemo.font();
    font.size = std::max(font.size, look.ScreenFont.size);
    txtMemo.setFont(font);
    centre();
    FormLoad(*this, placeSection);
    for (Control *part : std::initializer_list<Control *>{&mnuMailSend, &cmdSent, &cmdCancel, &lblMailAddress,
                                                          &txtMailAddress, &lblTitle, &txtTitle})
        part->setVisible(MailStyle);
    Form_Resize();
    MenuState();
}

// The close box only hides the window, so that its texts can still be read.
void frmMemo::onQueryUnload(bool &cancel, CloseBy by)
{
    if (by != CloseBy::ControlMenu)
        return;
    cancel = true;
    if (MailStyle)
        leaveMail();
    else
        leaveMemo();
}

void frmMemo::onUnload(bool &)
{
    FormSave(*this, placeSection);
}

void frmMemo::Form_Resize()
{
    if (windowState() == WindowState::Minimised)
        return;
    pctStatus.setVisible(mnuStatus.checked());
    const Twips top = MailStyle ? layOutMailHead() : 0;
    const Twips bottom = Twips(innerHeight()) - (pctStatus.visible() ? pctStatus.height() : 0);
    txtMemo.place({0, top, innerWidth(), std::max(bottom - top, Twips(0))});
}

// Answers where the text begins.
Twips frmMemo::layOutMailHead()
{
    constexpr Twips labelLeft = 10;
    constexpr Twips buttonEdges = 240;
    const Twips height = txtMailAddress.height();
    const Twips buttonWidth = Twips(cmdSent.font().width("送信  ")) + buttonEdges;
    const Twips left = lblMailAddress.width();
    const Twips boxWidth = std::max(Twips(innerWidth()) - left - buttonWidth, Twips(0));
    const auto layOutRow = [&](Label &label, TextBox &box, Button &button, Twips top) {
        label.move(labelLeft, top + (height - label.height()) / 2);
        box.place({left, top, boxWidth, height});
        button.place({left + boxWidth, top, buttonWidth, height});
        return top + height * 1.1F;
    };
    const Twips titleTop = layOutRow(lblMailAddress, txtMailAddress, cmdSent, 0);
    return layOutRow(lblTitle, txtTitle, cmdCancel, titleTop);
}

TextBox &frmMemo::focusedBox()
{
    auto *box = dynamic_cast<TextBox *>(activeControl());
    return box ? *box : txtMemo;
}

void frmMemo::MenuState()
{
    const bool selected = focusedBox().selLength() > 0;
    mnuCut.setEnabled(selected);
    mnuCopy.setEnabled(selected);
    mnuPaste.setEnabled(Clipboard::hasText());
    // Whoever may not save this text neither reads nor writes other files from here.
    mnuRead.setEnabled(!Denies);
    mnuSaveAs.setEnabled(!Denies);
}

void frmMemo::mnuCut_Click()
{
    mnuCopy_Click();
    focusedBox().setSelText({});
}

void frmMemo::mnuCopy_Click()
{
    if (focusedBox().selLength() > 0)
        Clipboard::setText(focusedBox().selText());
    MenuState();
}

void frmMemo::mnuSign_Click()
{
    if (txtMemo.selLength() > 0) {
        if (askYesNo("選択範囲を署名として登録しますか", Msg::Question, "署名"))
            WorkSave(signatureSection, {"1", txtMemo.selText().replace("\r\n", "\\n")});
        return;
    }
    QStringList signature;
    ExWork(signatureSection, signature);
    if (signature.size() > 1)
        txtMemo.setSelText(signature[1].replace("\\n", "\r\n"));
}

void frmMemo::mnuRead_Click()
try {
    const OnError report;
    const QString path = TakeFile("クイロン 読み込み", "ﾃｷｽﾄ(*.txt)|*.txt|全て|*.*", folders.NetPath);
    if (path.isEmpty() || !File::exists(path) || !isOutsideFile(path, "クイロン 読み込み"))
        return;
    if (const QByteArray bytes = File::content(path); !bytes.isEmpty())
        txtMemo.setSelText(memoText(ForeignText::taken(bytes)) + "\r\n");
}
catch (const Leave &) {
}

void frmMemo::mnuSaveAs_Click()
try {
    const OnError report;
    static QString lastFolder;
    const auto path = askSaveFile({.title = "印刷書式", .filter = "Text(*.txt)|*.txt", .folder = lastFolder});
    if (!path || !isOutsideFile(*path, "書式の書き込み"))
        return;
    if (File::exists(*path) &&
        !askOkCancel("同じ名前のﾌｧｲﾙがあります。上書きしますか", Msg::SecondDefault, "書式の書き込み"))
        return;
    const BusyPointer busy;
    lastFolder = FolderPart(*path);
    File::replace(*path, Sjis::encode(txtMemo.text()) + "\r\n");
}
catch (const Leave &) {
}

void frmMemo::mnuPrint_Click()
try {
    const OnError report;
    const std::optional<Printer> chosen = askPrinter();
    if (!chosen)
        return;
    QString text = txtMemo.text();
    if (txtMemo.selLength() > 0) {
        const int answer = msgBox("選択した部分だけを印刷しますか", Msg::YesNoCancel + Msg::Question, printTitle);
        if (answer == Msg::cancelPressed)
            return;
        if (answer == Msg::yesPressed)
            text = txtMemo.selText();
    }
    const auto ready = readyPrinter(*chosen);
    if (!ready)
        return;
    PrintJob job(ready->printer, caption());
    if (addPages(job, caption(), text, chosen->blankPage()))
        job.finish();
}
catch (const Leave &) {
}

// Hiding a mail sends it, which nobody expects of this command.
void frmMemo::mnuReturn_Click()
{
    if (MailStyle)
        leaveMail();
    else
        handBack();
}

void frmMemo::cmdSent_Click()
{
    if (hasAddress())
        sendMail();
    else if (askYesNo("メールアドレスがありません。\rメール送信を中止して復帰しますか?",
                      Msg::Exclamation + Msg::SecondDefault, "メール"))
        giveMailUp();
}

void frmMemo::cmdCancel_Click()
{
    if (!dirty || askYesNo("メール送信を中止して復帰しますか？", Msg::SecondDefault, "メール送信"))
        giveMailUp();
}

void frmMemo::leaveMail()
{
    if (!hasAddress()) {
        if (!dirty || askYesNo("メール送信を中止して復帰しますか?", Msg::SecondDefault, "メール"))
            giveMailUp();
        return;
    }
    const int answer = msgBox("送信しますか", Msg::YesNoCancel, "メール送信");
    if (answer == Msg::yesPressed)
        sendMail();
    else if (answer == Msg::noPressed)
        giveMailUp();
}

// Once the window has gone, so has the text.
void frmMemo::sendMail()
{
    if (Mail::addressIn(txtMailAddress.text()))
        return hide();
    msgBox("メールアドレスが正しくありません。\r宛先は一つだけ、name@example.jp のように入れてください。",
           Msg::Exclamation, "メール");
    txtMailAddress.setFocus();
}

void frmMemo::leaveMemo()
{
    const int answer = dirty && !Denies ? msgBox("保存しますか？", Msg::YesNoCancel, "メモ") : Msg::noPressed;
    if (answer == Msg::cancelPressed)
        return;
    dirty = answer == Msg::yesPressed;
    handBack();
}

void frmMemo::giveMailUp()
{
    MailStyle = false;
    hide();
}

void frmMemo::handBack()
{
    if (auto *taker = as<basBrisk::MemoOwner>(father); taker && dirty)
        tried([&] { taker->SetMemo(txtMemo, Index); });
    hide();
}
