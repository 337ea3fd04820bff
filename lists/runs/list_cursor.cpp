#include "list_cursor.h"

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

void ListCursor::scrollTo(int first)
{
    top = std::clamp(first, 1, lastTop());
    moveTo(std::clamp(current, top, top + room - 1));
}
