#include "list_cursor.h"

#include <algorithm>

int ListCursor::lastTop() const
{
    return std::max(entries - room + 1, 1);
}

int ListCursor::shown() const
{
    return std::min(room, entries - top + 1);
}

void ListCursor::setCount(int count)
{
    entries = count;
    moveTo(current);
}

void ListCursor::setRows(int rows)
{
    room = std::max(rows, 1);
    moveTo(current);
}

void ListCursor::moveTo(int position)
{
    current = std::min(std::max(position, 1), entries);
    top = std::clamp(std::clamp(top, current - room + 1, current), 1, lastTop());
}

void ListCursor::showAt(int position, int rowsAbove)
{
    top = position - rowsAbove;
    moveTo(position);
}

void ListCursor::jumpTo(int position, int rowsAbove)
{
    showAt(position, shows(position) ? position - top : rowsAbove);
}

void ListCursor::follow(int position)
{
    showAt(position, current - top);
}

void ListCursor::scrollTo(int first)
{
    top = std::clamp(first, 1, lastTop());
    moveTo(std::clamp(current, top, top + room - 1));
}

void ListCursor::turnPages(int pages)
{
    scrollTo(top + pages * std::max(room - 1, 1));
}
