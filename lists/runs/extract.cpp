#include "extract.h"

#include "shell/core/folders.h"
#include "shell/text/old_data.h"

#include <algorithm>
#include <QHash>

Extract Extract::of(const ListImage &list, int first, int last, CoverScan &scan, const ListProgress &goOn)
{
    Extract found;
    for (int index = 1; index <= list.count(); ++index) {
        const int number = list.number(index);
        if (number >= std::max(first, 1)) {
            if (number > last)
                break;
            if (scan.passing(number))
                found.picks.append({number, index});
        }
        if (!goOn(index, list.count()))
            break;
    }
    return found;
}

int Extract::positionOf(int number) const
{
    int position = count();
    while (position > 0 && at(position).number != number)
        --position;
    return position;
}

std::set<int> Extract::numbers() const
{
    std::set<int> all;
    for (const Pick &pick : picks)
        all.insert(pick.number);
    return all;
}

void Extract::follow(const ListImage &list)
{
    if (std::ranges::all_of(picks, [&](const Pick &pick) { return list.number(pick.index) == pick.number; }))
        return;
    QHash<int, int> indexes;
    for (int index = 1; index <= list.count(); ++index)
        indexes.insert(list.number(index), index);
    for (Pick &pick : picks)
        pick.index = indexes.value(pick.number);
    picks.removeIf([](const Pick &pick) { return pick.index == 0; });
}

QString Extract::path(DocumentKind kind)
{
    return folders.ProgPath + "Que" + QString::number(int(kind) + 1) + ".dt";
}

void Extract::store(DocumentKind kind) const
try {
    const OnError report{Answer::Report, Where("frmEstimatePick", "mnuQueryList_Click")};
    QByteArray records;
    for (const Pick &pick : picks)
        records += basQuillon::MKLsub(pick.index);
    File::replace(path(kind), records);
}
catch (const Leave &) {
}
