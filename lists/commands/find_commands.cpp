#include "find_commands.h"

#include "lists/dialogs/frmEstListPrint.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"

FindCommands::FindCommands(const ListParts &parts) : ListCommands(parts)
{
    activity.offer(frame.mnuSearch, std::nullopt, [this] { mnuSearch_Click(); });
    activity.offer(frame.mnuRsUp, std::nullopt, [this] { DataSearch(ListSearch::Up); });
    activity.offer(frame.mnuRsDown, std::nullopt, [this] { DataSearch(ListSearch::Down); });
    activity.offer(frame.mnuQueryList, std::nullopt, [this] { mnuQueryList_Click(); });
    activity.offer(frame.mnuQueryDisp, std::nullopt, [this] { view.toggleExtract(); });
}

void FindCommands::forget()
{
    search = {};
    if (dialog)
        std::exchange(dialog, nullptr)->unload();
}

void FindCommands::mnuSearch_Click()
{
    if (!dialog)
        dialog = std::make_shared<frmSearch>();
    frame.StatusDisp(title() + "検索");
    QString sought;
    dialog->ask(frame, title(), [&](ListSearch::Direction direction, const ListSearch &wanted) {
        search = wanted;
        isNewWord = std::exchange(sought, search.word.text()) != search.word.text();
        DataSearch(direction);
    });
    view.takeFocus();
}

// Whoever types a number wants that entry first, and not the nearest one with such digits in its name.
int FindCommands::positionOf(const QString &number, const ListImage &list) const
{
    for (int position = 1; position <= rows.fileEnd(); ++position)
        if (QString::number(rows.pickAt(list, position).number) == number)
            return position;
    return 0;
}

void FindCommands::DataSearch(ListSearch::Direction direction)
{
    if (!search.isSet() || !view.pickDisp())
        return;
    const auto list = access.read("DataSearch", [this] { return access.book.read().image(); });
    if (!list)
        return;
    const bool isDown = direction == ListSearch::Down;
    const auto mayGoRound = [isDown] {
        return askYesNo(QString(isDown ? "最後まで" : "先頭まで") + "探しました。続けて探しますか", Msg::Question,
                        "検索");
    };
    const auto show = [&](int position, int) {
        frame.StatusDisp("検索中:" + search.word.text() + (isDown ? ":↓ " : ":↑ ") + QString::number(position));
        breatheStoppably(dialog.get());
        return !dialog || !dialog->Cancel;
    };
    ListActivity::Run run(activity);
    int hit = std::exchange(isNewWord, false) ? positionOf(search.word.text(), *list) : 0;
    if (hit == 0)
        hit = ListSearch::next(
            {.count = rows.fileEnd(),
             .current = rows.cursor().fileNum(),
             .direction = direction,
             .isHit = [&](int position) { return search.matches(*list, rows.pickAt(*list, position).index); },
             .mayGoRound = mayGoRound,
             .goOn = run.progress(show)});
    frame.StatusDisp("");
    if (hit == 0)
        refuse("見当たりません", "検索");
    if (hit < 1)
        return;
    view.selline(rows.pickAt(*list, hit));
    frame.mnuRsUp.setEnabled(true);
    frame.mnuRsDown.setEnabled(true);
}

void FindCommands::mnuQueryList_Click()
{
    view.showFullList();
    const auto readList = [this] {
        return access.read("mnuQueryList_Click", [this] { return access.book.read().image(); });
    };
    auto list = readList();
    if (!list)
        return;
    const auto criteria = std::make_shared<frmEstListPrint>();
    const auto request = criteria->ask({.purpose = frmEstListPrint::Question::Extraction,
                                        .wk = frame.wk,
                                        .BS = frame.BS,
                                        .KindTitle = title(),
                                        .icon = frame.icon(),
                                        .EstBegin = list->number(1),
                                        .EstEnd = list->number(list->count())});
    criteria->unload();
    if (!request || !(list = readList()))
        return;

    if (!saveOpen("抽出"))
        return;
    std::optional<CoverScan> scan;
    const auto found = extract(*list, *request, scan);
    if (!found)
        return;
    const QString caption = title() + "抽出";
    const bool narrows = !found->isEmpty() && found->count() < list->count();
    view.endExtract();
    if (narrows) {
        rows.setExtract(*found);
        found->store(frame.wk);
    }
    view.pickDisp();
    tellResult(found->isEmpty() ? nothingFound(scan->criteria())
               : !narrows       ? "全" + title() + "が該当するため抽出にはなりません。"
                                : "",
               lacking(*scan, request->first, &Claim::amount, scan->absent()), caption);
}

std::optional<Extract> FindCommands::extract(const ListImage &list, const ListRequest &request,
                                             std::optional<CoverScan> &scan)
{
    const BusyPointer busy;
    ListActivity::Run run(activity, &frame.mnuQueryList);
    run.showBox("抽出中 お待ちください。", title() + "抽出");
    scan = access.read("mnuQueryList_Click", [&] {
        return CoverScan(Shelf(access.book.place(), list.header()), CoverFilter(request.criteria));
    });
    if (!scan)
        return {};
    scan->compareWith(list, request.first, request.last);
    const auto show = [&](int done, int all) {
        run.showBar(done, all);
        return run.showBox(QString("抽出中  %1/%2").arg(done).arg(all));
    };
    return Extract::of(list, request.first, request.last, *scan, run.progress(show));
}
