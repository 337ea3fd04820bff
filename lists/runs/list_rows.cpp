#include "list_rows.h"

void ListRows::read(ListFile &list, const Motion &motion)
{
    head = list.header();
    const int count = list.count();
    lastNumber = count > 0 ? list.entry(count).number : 0;
    if (showsExtract) {
        extract.follow(list.image());
        QuerySW(hasExtract());
    }
    readPage(list, motion);
}

void ListRows::readPage(ListFile &list, const Motion &motion)
{
    ListCursor &at = moving();
    const bool wasEmpty = at.count() == 0;
    const int position = positionOf(list, mark);
    at.setCount(showsExtract ? extract.count() : list.count());
    if (wasEmpty)
        at.showAt(position ? position : at.count(), at.rows() / 2);
    else if (viewChanged)
        at.jumpTo(position ? position : at.count(), at.rows() / 2);
    else if (position)
        at.follow(position);
    else if (mark.number > 0)
        at.moveTo(successorOf(list, mark.number));
    viewChanged = false;
    if (motion)
        motion(at);

    if (showsExtract) {
        entries.clear();
        for (int row = 0; row < at.shown(); ++row)
            entries.append(list.entry(extract.at(at.pickTop() + row).index));
    }
    else {
        entries = list.entries(at.pickTop(), at.shown());
    }
    isRead = true;
    noteMark();
}

void ListRows::readAt(ListFile &list, Pick pick, int rowsAbove)
{
    read(list, [&](ListCursor &at) {
        if (const int position = positionOf(list, pick))
            at.jumpTo(position, rowsAbove);
    });
}

void ListRows::forget()
{
    entries.clear();
    isRead = false;
}

std::optional<PickEntry> ListRows::marked() const
{
    const int row = cursor().fileNum() - cursor().pickTop();
    return row >= 0 && row < entries.size() ? std::optional(entries[row]) : std::nullopt;
}

Pick ListRows::pickAt(const ListImage &list, int position) const
{
    const int index = showsExtract ? extract.at(position).index : position;
    return {list.number(index), index};
}

void ListRows::markRow(int row)
{
    moving().moveTo(cursor().pickTop() + row - 1);
    noteMark();
}

void ListRows::noteMark()
{
    const int position = cursor().fileNum();
    mark = {marked().value_or(PickEntry()).number, showsExtract ? extract.at(position).index : position};
}

void ListRows::setRows(int rows)
{
    listCursor.setRows(rows);
    extractCursor.setRows(rows);
}

void ListRows::setExtract(Extract found)
{
    extract = std::move(found);
    extractCursor.setCount(0);
    QuerySW(hasExtract());
}

void ListRows::QuerySW(bool shown)
{
    viewChanged |= showsExtract != shown;
    showsExtract = shown;
}

// The entry after one that has gone takes the mark.
int ListRows::successorOf(ListFile &list, int number) const
{
    const ListImage image = list.image();
    int position = 1;
    while (position < cursor().count() && pickAt(image, position).number < number)
        ++position;
    return position;
}

int ListRows::positionOf(ListFile &list, Pick pick) const
{
    return showsExtract ? extract.positionOf(pick.number) : list.indexOf(pick);
}
