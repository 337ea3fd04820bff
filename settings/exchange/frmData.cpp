#include "frmData.h"

#include "document/data/cover.h"
#include "document/file/put_aside.h"
#include "document/file/stored_estimate.h"
#include "settings/dialogs/frmZip.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/dialogs/input_box.h"
#include "shell/dialogs/outside_file.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"
#include "shell/network/mail.h"
#include "shell/text/company_names.h"
#include "shell/text/text_parts.h"
#include "shell/windows/screen_font.h"
#include "shell/windows/window_place.h"

#include "platform/forms/screen.h"

#include <QScopedValueRollback>
#include <QScopeGuard>

using namespace basQuillon;

namespace {

const QString placeSection = "[TransData]";
const QString historySection = "[データ転送]";
const QString title = "ﾃﾞｰﾀ転送";
const QString wideTitle = "データ転送";
const QString serverTitle = "データサーバー";
const QString notRead = "読込に失敗しました";

bool agrees(const QString &question, const QString &caption = title, int icon = Msg::Question)
{
    return askOkCancel(question, icon, caption);
}

void refuse(const QString &reason, const QString &caption = title)
{
    msgBox(reason, Msg::Critical, caption);
}

// A label would take "&" for the mark of an access key.
void showName(Label &label, QString name)
{
    label.setCaption(name.replace('&', "&&"));
    label.refresh();
}

QString wordsFor(DataServerClient::Trouble trouble)
{
    switch (trouble) {
    case DataServerClient::Trouble::NoSuchCompany: return "その名前の会社は存在しません";
    case DataServerClient::Trouble::WebPage: return "接続出来ません";
    case DataServerClient::Trouble::NoConnection:
    case DataServerClient::Trouble::None: break;
    }
    return "接続できません";
}

// It has been written only to go on from here.
auto removalOf(const QString &path)
{
    return qScopeGuard([path] { tried([&] { File::remove(path); }); });
}

bool knowsPassword(const ServerCompany &receiver)
{
    QString typed;
    return receiver.password().isEmpty() || AskInput("パスワードを入力してください。", "データサーバ", typed,
                                                     FieldMode::Password) == receiver.password();
}

}

frmData::frmData() : Form("frmData", title, 6960, 3870, Border::Dialog)
{
    keyPreview = true;
    on.keyDown = &frmData::Form_KeyDown;
    cmdSend.on.click = [this] { perform(&frmData::cmdSend_Click); };
    cmdDataserver.on.click = [this] { perform(&frmData::cmdDataserver_Click); };
    cmdRecieve.on.click = [this] { perform(&frmData::cmdRecieve_Click); };
    cmdEsc.on.click = [this] { perform(&frmData::hide); };
    cmdFileOpen.on.click = &frmData::cmdFileOpen_Click;
    chkMail.on.click = &frmData::chkMail_Click;
    cmbFileName.on.gotFocus = [this](int tab) { cmbFileName[tab].select(0, int(cmbFileName[tab].text().size())); };
    cmbFileName.on.drop = [this](int tab, const Drop &drop) {
        if (!drop.files.isEmpty())
            cmbFileName[tab].setText(drop.files.first());
    };
}

void frmData::send(DocumentWindow &window)
{
    fEstm = &window;
    list = nullptr;
    wk = window.opened().id.wk;
    run(dynamic_cast<Form *>(&window));
}

void frmData::exchange(DocumentList &documents, DocumentWindow *marked)
{
    fEstm = marked;
    list = &documents;
    wk = dynamic_cast<basBrisk::ListWindow &>(documents).wk;
    run(dynamic_cast<Form *>(&documents));
}

void frmData::run(Form *father)
{
    if (father)
        setIcon(father->icon());
    if (fEstm)
        showName(lblSouseName, fEstm->Face(Cover::Name));
    tabData.setPage(fEstm ? Sending : Receiving);
    tabData.setPageEnabled(Sending, fEstm != nullptr);
    tabData.setPageEnabled(Receiving, list != nullptr);
    chkGenka.setEnabled(mayTakeCostsOut(wk));
    chkOverWrite.setEnabled(fEstm != nullptr);
    Screen::setPointer(Pointer::Default);
    showModal();
    unload();
}

void frmData::onLoad()
{
    constexpr qsizetype mostShown = 11;
    ApplyUserFont(*this);
    centre();
    FormLoad(*this, placeSection);
    QStringList history;
    Exload(MemberFileName(), historySection, history);
    history = withoutEmptyEnd(history);

    // Each label passes its access key on to the control that follows it.
    int order = 0;
    for (const auto &[tab, label] : {std::pair{Sending, &lblNameCap}, {Receiving, &Label1}}) {
        label->setTabIndex(order++);
        cmbFileName[tab].setTabIndex(order++);
        cmdFileOpen[tab].setTabIndex(order++);
        cmdFileOpen[tab].setFont({.name = "System", .size = 8});
        cmbFileName[tab].addAll(history.last(std::min(history.size(), mostShown)));
        if (!history.isEmpty())
            cmbFileName[tab].setListIndex(0);
    }
}

void frmData::onUnload(bool &)
{
    FormSave(*this, placeSection);
}

void frmData::Form_KeyDown(Key &key)
{
    if (!(key.shift & Keys::Ctrl) || key.code != Keys::Tab)
        return;
    turnPage();
    key.code = Keys::None;
}

void frmData::turnPage()
{
    const Tab other = tabData.page() == Sending ? Receiving : Sending;
    if (!tabData.pageEnabled(other))
        return;
    tabData.setPage(other);
    cmbFileName[other].setFocus();
}

void frmData::perform(void (frmData::*command)())
{
    if (working)
        return;
    const QScopedValueRollback alone(working, true);
    (this->*command)();
}

void frmData::cmdFileOpen_Click(int tab)
{
    static QString lastFolder;
    const FileQuestion question{.title = "データ転送 " + tabData.pageCaption(tab),
                                .filter = "ﾃｷｽﾄ(*.txt)|*.txt|全て|*.*",
                                .folder = lastFolder};
    if (const std::optional<QString> path = tab == Sending ? askSaveFile(question) : askOpenFile(question)) {
        cmbFileName[tab].setText(*path);
        lastFolder = FolderPart(*path);
    }
}

void frmData::chkMail_Click()
{
    lblNameCap.setCaption(chkMail.value() ? "メールアドレス(&F)" : "転送先(&F)");
    if (ComboBox &box = cmbFileName[tabData.page()]; chkMail.value()) // The last file is no address.
        box.setText(box.text().contains(u'@') ? box.text().toLower() : QString());
}

void frmData::RememberFileName(Tab tab)
{
    constexpr qsizetype mostKept = 10;
    ComboBox &box = cmbFileName[tab];
    const QString name = box.text();
    const auto entries = [&box] {
        QStringList all;
        for (int i = 0; i < box.count(); ++i)
            all.append(box.item(i));
        return all;
    };
    if (const int chosen = int(entries().indexOf(name)); chosen > 0) {
        box.remove(chosen);
        box.add(name, 0);
        box.setListIndex(0);
    }
    else if (!name.isEmpty() && !entries().contains(name, Qt::CaseInsensitive)) {
        cmbFileName[Sending].add(name, 0);
        cmbFileName[Receiving].add(name, 0);
    }
    WorkSave(historySection, entries().mid(0, mostKept));
}

void frmData::tell(const QString &message)
{
    showName(lblMessage, message);
}

void frmData::cmdSend_Click()
try {
    const OnError report{Answer::Report, {"frmData", "cmdSend"}};
    if (fEstm && maySend())
        chkMail.value() ? sendMail() : sendFile();
}
catch (const Leave &) {
}

bool frmData::maySend()
{
    const QString lost = fEstm->formulaDoubts();
    return lost.isEmpty() || askYesNo(lost + "\r送信しますか", Msg::Exclamation + Msg::SecondDefault, title);
}

void frmData::sendFile()
{
    QString path = cmbFileName[Sending].text();
    if (path.isEmpty())
        return;
    if (!path.endsWith(".txt", Qt::CaseInsensitive)) // The receiver is shown no other files.
        path += ".txt";
    if (!isOutsideFile(path, "ﾃﾞｰﾀ転送"))
        return;
    if (File::exists(path) && !agrees("同名のファイルが存在しますが、上書きしますか"))
        return;
    if (write(path, chosenOptions()) == Result::Failed)
        return;
    RememberFileName(Sending);
    hide();
}

void frmData::sendMail()
{
    QString address = cmbFileName[Sending].text();
    if (address.isEmpty())
        address = CustomText(fEstm->Face(Cover::CustomerNumber));
    if (address.isEmpty())
        return refuse("宛先のﾒｰﾙｱﾄﾞﾚｽがありません", "メール送信");
    // A colleague may be mailing the same document, with its costs.
    const QString path = Folder::temporary() + FilePart(fEstm->opened().EstFile) + ".txt";
    if (write(path, chosenOptions()) == Result::Failed)
        return;
    const auto removal = removalOf(path);

    const QString work = fEstm->Face(Cover::Name);
    const QString addressee = fEstm->Face(Cover::Customer);
    MailText mail{address, work + kindWord() + "送付", MailBody(addressee, work, kindWord(), PdfNote::Without)};
    if (MailEdit(*this, mail.address, mail.title, mail.body))
        SendEdited(*this, mail, addressee, {path});
    RememberFileName(Sending);
    hide();
}

Result frmData::write(const QString &path, const TransferOptions &options)
{
    if (!basEstimate::mayGoOut(catchUp(), *fEstm, kindWord()) ||
        (list && fEstm->opened().Locked && !fEstm->opened().isOldCopy &&
         !agrees(fEstm->opened().holder + "。\r最後に保存された内容を転送しますか")))
        return Result::Failed;
    {
        const BusyPointer busy;
        tell("転送中 お待ちください");
        const auto done = qScopeGuard([this] { tell({}); });
        if (!fEstm->unUse() && DataWrite(*fEstm, path, options) == Result::Done) {
            if (wk == DocumentKind::Bill)
                fEstm->document().giveOut();
            return Result::Done;
        }
    }
    refuse("ファイルが作れません 中止します");
    return Result::Failed;
}

TransferOptions frmData::chosenOptions() const
{
    return {.cost = chkGenka.value() && chkGenka.enabled(),
            .oldForm = chkN88Style.value(),
            .withProcess = chkProcess.value(),
            .noPrices = chkPriceCut.value(),
            .isBill = wk == DocumentKind::Bill};
}

void frmData::cmdDataserver_Click()
try {
    const OnError report{Answer::Report, {"frmData", "cmdHarrowServer_Click"}};
    const QString name = cmbFileName[Sending].text();
    if (name.trimmed().isEmpty())
        return refuse("送り先の会社名を入力してください。", serverTitle);
    if (fEstm && !maySend())
        return;
    const DataServerClient::Search found = [&] {
        const BusyPointer busy;
        return DataServerClient::search(name);
    }();
    if (!isLoaded() || !fEstm)
        return;
    if (found.trouble != DataServerClient::Trouble::None) {
        refuse(wordsFor(found.trouble), serverTitle);
        return RememberFileName(Sending);
    }

    const std::optional<ServerCompany> receiver = choose(found.companies);
    if (receiver && !knowsPassword(*receiver))
        return refuse("パスワードが違います", "データサーバ");
    RememberFileName(Sending);
    if (receiver && !receiver->folder().isEmpty())
        upload(*receiver);
    hide();
}
catch (const Leave &) {
}

std::optional<ServerCompany> frmData::choose(const QList<ServerCompany> &companies)
{
    if (companies.size() == 1) {
        const ServerCompany &only = companies.first();
        return agrees(only.name() + "へ送信します", serverTitle) ? std::optional(only) : std::nullopt;
    }
    QStringList names;
    for (const ServerCompany &each : companies)
        names.append(each.name());
    const auto picker = std::make_shared<frmZip>();
    picker->setCaption("送信先企業の選択");
    picker->cmdOk.setCaption("送信");
    const std::optional<int> chosen = picker->pick(names);
    return chosen ? std::optional(companies[*chosen]) : std::nullopt;
}

void frmData::upload(const ServerCompany &receiver)
{
    const QString path =
        folders.ProgPath + (wk == DocumentKind::Estimate ? "EST" : "BIL") + receiver.nextNumber() + ".txt";
    const QScopedValueRollback exported(folders.ExportFile, path);
    if (write(path, {.cost = chosenOptions().cost, .isBill = wk == DocumentKind::Bill}) == Result::Failed)
        return;
    const auto removal = removalOf(path);

    std::optional<BusyPointer> busy(std::in_place);
    const bool isThere = DataServerClient::upload(path, receiver) == Result::Done;
    const bool isAnnounced = isThere && DataServerClient::announce(receiver) == Result::Done;
    busy.reset();
    if (isThere)
        msgBox(isAnnounced ? "転送しました" : "転送に失敗しました");
    else
        StatusBox("転送に失敗しました");
}

void frmData::cmdRecieve_Click()
try {
    const auto rule = [](int error) {
        if (error != Err::NoFile)
            return Answer::Report;
        refuse("ファイルがありません");
        return Answer::Leave;
    };
    const OnError report{rule, {"frmData", "cmdRecieve"}};
    const QString source = cmbFileName[Receiving].text();
    if (source.isEmpty())
        return refuse("転送元を入力してください");
    const bool many = ReceivedFiles::isPattern(source);
    const bool overwrites = chkOverWrite.value() && fEstm && !many;
    if (!list || !(overwrites ? mayOverwrite() : mayAdd()))
        return;
    const QStringList paths = ReceivedFiles::named(source);
    if (paths.isEmpty())
        return refuse("データがありません", wideTitle);
    std::optional<ReceivedFile> single = many ? std::nullopt : confirmed(paths.first(), overwrites);
    if (!many && !single)
        return;

    tell("取込中 お待ちください");
    // The marked document is closed by now, or may be: the dialog ends however this does.
    const auto end = qScopeGuard([this] { hide(); });
    const QString failure = many ? receiveAll(paths) : receiveOne(*single) == Result::Failed ? notRead : QString();
    RememberFileName(Receiving);
    tell(failure.isEmpty() ? "終了しました" : "");
    if (!failure.isEmpty())
        msgBox(failure, Msg::Exclamation, title);
}
catch (const Leave &) {
}

bool frmData::mayOverwrite()
{
    // The cover and all lines give way to others.
    const auto isRefused = [](Right::Path right) { return ChergeProtect(right) == Access::Refused; };
    if (std::ranges::any_of(std::array{Right::OpenDocument(wk), Right::EditCover(wk), Right::CopyOrDeleteLines(wk),
                                       Right::InsertLines(wk)},
                            isRefused)) {
        refuse("使用者制限の為、現在行に取り込みはできません。");
        return false;
    }
    if (catchUp() == News::Gone) {
        refuse("この" + kindWord() + "は存在しません");
        return false;
    }
    if (fEstm->opened().Locked) {
        refuse("現在の反転行の" + kindWord() + "はロックされています。");
        return false;
    }
    return !fEstm->Protect();
}

News frmData::catchUp()
{
    const News news = fEstm->catchUp();
    showName(lblSouseName, fEstm->Face(Cover::Name));
    return news;
}

bool frmData::agreesToReplace()
{
    const bool isKept = File::exists(markedFile()); // An older pair of files is not.
    return agrees("現在反転行の" + kindWord() + "「" + fEstm->opened().name +
                      "」が取り込むﾃﾞｰﾀによって書き換えられます。　実行しますか" +
                      (isKept ? "\r\rいまの内容は、このパソコンの各種構成の「復元」で番号を入れると戻せます。" : ""),
                  title, Msg::Critical + Msg::SecondDefault);
}

bool frmData::mayAdd()
{
    if (ChergeProtect(Right::NewDocument(wk)) == Access::Allowed)
        return true;
    refuse("使用者制限の為" + kindWord() + "の新規作成はできません");
    return false;
}

std::optional<ReceivedFile> frmData::confirmed(const QString &path, bool overwrites)
{
    std::optional<ReceivedFile> file = ReceivedFiles::readHead(path);
    if (!file) {
        refuse("クイロンのデータと違います。　中止します");
        return {};
    }
    if (file->isResaved) {
        refuse("このファイルは、他のソフトで保存し直されています。\r届いたままのファイルを取り込んでください。");
        return {};
    }
    if (isOtherKind(*file) && !agrees("「" + file->name + "」は請求書です。\r見積書として取り込みますか", title,
                                      Msg::Exclamation + Msg::SecondDefault))
        return {};
    if (overwrites && !agreesToReplace())
        return {};
    if (QString proposal = FilePart(path); file->name.isEmpty())
        file->givenName = AskInput("名称がありません、名称を入れてください。", wideTitle, proposal);
    const QString name = file->givenName.value_or(file->name);
    showName(lblRecieveName, name);
    if (agrees("読み込むデータは" + name + "です\r取り込みますか"))
        return file;
    showName(lblRecieveName, {});
    return {};
}

QString frmData::receiveAll(const QStringList &paths)
{
    int taken = 0;
    bool isFull = false; // The list has said so.
    QStringList failed;
    for (const QString &path : paths) {
        std::optional<ReceivedFile> file = ReceivedFiles::readHead(path);
        if (!file)
            continue;
        showName(lblRecieveName, file->name);
        std::shared_ptr<Form> window;
        const bool isMeant = !file->isResaved && !isOtherKind(*file);
        if (isMeant && !isFull)
            isFull = !(window = newDocument(file->sizeClass));
        if (window && store(*window, *file, Entry::New) == Result::Done)
            ++taken;
        else
            failed += FilePart(path) + (isOtherKind(*file) ? "（請求書）" : "");
    }
    if (failed.isEmpty())
        return taken > 0 ? QString() : notRead;
    return notRead + "\r\r" + firstOf(failed).join(u'\r') +
           (taken > 0 ? QString("\r\rほかの%1件は取り込みました").arg(taken) : QString());
}

Result frmData::receiveOne(ReceivedFile &file)
{
    auto *marked = dynamic_cast<Form *>(fEstm);
    if (marked && chkOverWrite.value()) {
        if (marked->visible() && File::exists(markedFile())) // Saving keeps only what was there before its first save.
            PutAside::keepFormer(markedFile(), markedFile());
        return fEstm->unUse() ? Result::Failed : store(*marked, file, Entry::Marked);
    }
    if (marked)
        marked->unload();
    const std::shared_ptr<Form> window = newDocument(file.sizeClass);
    return window ? store(*window, file, Entry::New) : Result::Failed;
}

std::shared_ptr<Form> frmData::newDocument(int sizeClass)
{
    return list->EstmNew(sizeClass, dynamic_cast<basBrisk::ListWindow &>(*list).fileEnd + 1);
}

// Closing the window stores its document. One that is on the screen may hold its user's edits, and is not given up.
Result frmData::store(Form &window, ReceivedFile &file, Entry entry)
{
    const BusyPointer busy;
    DocumentWindow &document = *as<DocumentWindow>(&window);
    const DocumentId id = document.opened().id;
    auto giveUp = qScopeGuard([&] {
        if (entry == Entry::New || !window.visible())
            document.closeUnsaved();
        if (entry == Entry::New)
            list->takeBack(id);
    });
    const bool wantsChart = !chkProcReject.value();
    if ((wantsChart && ReceivedFiles::endsWithinChart(file)) ||
        ReceivedFiles::DataRead(document, file) == Result::Failed)
        return Result::Failed;
    if (file.givenName)
        document.Face(Cover::Name, *file.givenName);
    if (!window.unload())
        return Result::Failed;
    giveUp.dismiss();
    return file.chart && wantsChart ? ReceivedFiles::storeChart(id, *file.chart) : Result::Done;
}
