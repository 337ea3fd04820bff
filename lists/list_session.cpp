#include "list_session.h"

#include "document/file/put_aside.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "shell/config/environment.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/members/server_watch.h"

#include <algorithm>

using namespace basQuillon;

ListSession::ListSession(const ListParts &parts, ListColumns &widths, EntryCommands &ofEntries, FindCommands &ofFinding,
                         ReportCommand &ofReport)
    : ListParts(parts), columns(widths), entries(ofEntries), finding(ofFinding), report(ofReport)
{
    frame.keyPreview = true;
    frame.on.keyDown = {this, &ListSession::Form_KeyDown};
    view.onType = [this] { frame.mnuSearch.click(); };
    view.onClick = [this] {
        if (entries.isSwapping())
            activity.run([this] { entries.pickSecond(); });
    };
    view.onChoose = [this] { entries.isSwapping() ? view.onClick() : frame.mnuModal.click(); };
}

void ListSession::Form_Load()
{
    frame.BS = books.CurBook;
    frame.setIcon(Picture::resource(frame.wk == DocumentKind::Estimate ? ":/icons/estimate.svg" : ":/icons/bill.svg"));
    frame.setCaption(frame.CaptionBase());
    // The newest entries stand at the bottom, which must not be off a small screen.
    frame.setHeight(std::min(frame.height(), 0.9F * Screen::height()));
    frame.centre();
    if (!isPicker())
        Extract::discard(frame.wk);
    Form_Set();
}

void ListSession::Form_Set()
try {
    const OnError reportErrors;
    frame.unUse = false;
    access.turnTo(BookPlace::own(frame.wk, frame.BS));
    view.prepare();
    entries.forget();
    columns.takeSettings(frame.loadPlace('[' + frame.CaptionBase() + ']'));
    exchangePrintForm();
    loadDetailTitles();
    frame.mnuRsUp.setEnabled(false);
    frame.mnuRsDown.setEnabled(false);
    frame.Form_Resize();
    if (view.pickDisp())
        return;
    if (basBrisk::isServerMissing())
        return basBrisk::tellServerMissing();
    const QString needed =
        members.NetWork ? "ディスクの初期化およびデータディスクの設定が必要です" : "ディスクの初期化が必要です";
    msgBox(needed + "\r各種構成を開いてディスクの初期化を選んでください", Msg::Critical, frame.KindTitle());
}
catch (const Leave &) {
}

void ListSession::loadDetailTitles()
{
    const QString usual = "明細書ﾀｲﾄﾙ";
    const QString own = frame.wk == DocumentKind::Estimate ? usual : "請求書ﾀｲﾄﾙ";
    QStringList stored;
    if (Exload(MemberFileName(), '[' + own + (frame.BS > 0 ? QString("(%1)]").arg(frame.BS) : "]"), stored) < 0)
        Exload(MemberFileName(), '[' + usual + ']', stored);

    QStringList &titles = frame.DetailTitle;
    titles = {"番号", "名称", "内容", "単位", "数量", "単価", "金額", "備考"};
    if (stored.size() < 2)
        return;
    titles.resize(std::max(titles.size(), stored.size()));
    for (qsizetype column = 0; column < stored.size(); ++column)
        if (!stored[column].isEmpty())
            titles[column] = stored[column];
}

// With the data on a distant disk, each station prints from a copy of the print form. What it fetched last is kept too:
// a copy that differs from that was changed here and goes home, whatever the clocks say.
void ListSession::exchangePrintForm() const
{
    const QString title = 'f' + books.KindTable.value(int(frame.wk)).letter + "Orgn", name = title + ".mit";
    const QString home = folders.DataPath + name, own = folders.ProgPath + name,
                  fetched = folders.ProgPath + title + ".got";
    if (!folders.RemoteUse || (!File::exists(home) && !File::exists(own)))
        return;
    const auto differs = [](const QString &a, const QString &b) {
        return !File::exists(a) || !File::exists(b) || File::content(a) != File::content(b);
    };
    const bool wasChangedHere = File::exists(own) && File::exists(fetched) && differs(own, fetched);
    const bool areRivals = wasChangedHere && File::exists(home) && differs(home, fetched) && differs(own, home);
    const QString kept = areRivals ? PutAside::keep(home, folders.DataPath + title + ".DEL") : QString();
    if (differs(own, home))
        wasChangedHere || !File::exists(home) ? File::copy(own, home) : File::copy(home, own);
    if (differs(own, fetched))
        File::copy(own, fetched);
    if (!kept.isEmpty())
        msgBox(frame.KindTitle() +
                   "の印刷書式は、ほかのパソコンでも変えられていました。\r"
                   "これからは、このパソコンで変えたものを使います。\r"
                   "もう一方は「" +
                   kept + "」に残しました。",
               Msg::Exclamation, "印刷書式");
}

void ListSession::bringPrintFormHome()
{
    access.attempt("bringPrintFormHome", [this] {
        exchangePrintForm();
        return true;
    });
}

bool ListSession::Form_Close()
{
    const bool isOneLeft = !closeDocuments();
    bringPrintFormHome();
    frame.savePlace(columns.settings());
    entries.endSwap();
    view.endExtract();
    access.book.endHold();
    frame.unUse = true;
    frame.hide();
    return isOneLeft;
}

bool ListSession::Form_Unload()
{
    if (activity.isBusy() || (!isPicker() && !closeDocuments()))
        return false;
    access.book.endHold();
    activity.setMode(ListActivity::Browsing);
    finding.forget();
    frame.relatives = {};
    if (std::exchange(frame.MergeFlag, 0) != 0 || std::exchange(frame.unUse, true))
        return true;

    report.forget();
    bringPrintFormHome();
    const SavingTogether together;
    if (basBrisk::PriceForm && basBrisk::PriceForm->unload())
        basBrisk::PriceForm.reset();
    frame.savePlace(columns.settings());
    EnvironSave();
    if (frame.father && frame.father->isLoaded() && frame.father->visible())
        tried([this] { frame.father->show(); });
    return true;
}

QList<std::shared_ptr<Form>> ListSession::documents() const
{
    QList<std::shared_ptr<Form>> own;
    for (const auto &form : basEstimate::EstmForms())
        if (!isPicker() && as<DocumentWindow>(form.get())->opened().id.wk == frame.wk)
            own.append(form);
    return own;
}

std::optional<DocumentId> ListSession::pickForMerge()
{
    frame.MergeFlag = -1;
    frame.load();
    activity.setMode(ListActivity::Picking, "合体する" + frame.KindTitle() + "を選んでください");
    frame.showModal();
    const int number = frame.MergeFlag;
    frame.unload();
    return number > 0 ? std::optional(DocumentId{frame.wk, frame.BS, number}) : std::nullopt;
}

void ListSession::Form_KeyDown(Key &key)
{
    toggleHold(key);
    if (key.code == Keys::Escape) {
        key.code = Keys::None;
        if (activity.isBusy())
            activity.requestStop();
        else if (entries.isSwapping())
            entries.endSwap();
        else
            frame.unload();
    }
    else if (isOneOf(key.code, Keys::Up, Keys::Down) && key.shift == Keys::Shift) {
        const auto direction = std::exchange(key.code, Keys::None) == Keys::Up ? ListSearch::Up : ListSearch::Down;
        activity.run([&] { finding.DataSearch(direction); });
    }
}

// Whoever looks after the data can keep all other stations from changing the list for a while.
void ListSession::toggleHold(const Key &key)
{
    if (key.shift != (Keys::Ctrl | Keys::Shift | Keys::Alt) || !isOneOf(key.code, 'L', 'U'))
        return;
    activity.run([&] {
        if (key.code == 'L')
            access.attempt("pickOpen", [this] { return access.book.keepHold(); });
        else
            access.book.endHold();
        view.pickDisp();
    });
}
