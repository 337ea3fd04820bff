// Which entries of a long list are on the screen, and which of them is marked. Positions count from 1. The mark is
// always in sight, so that no command acts on a row that the user does not see.
#pragma once

#include <algorithm>

class ListCursor {
public:
    int count() const { return entries; }
    int rows() const { return room; }
    int pickTop() const { return top; }
    int fileNum() const { return current; } // 0 in an empty list
    int lastTop() const { return std::max(entries - room + 1, 1); }
    int shown() const { return std::min(room, entries - top + 1); } // So many rows hold an entry.
    bool shows(int position) const { return position >= top && position < top + room; }

    void setCount(int);
    void setRows(int);
    void moveTo(int position); // It scrolls no further than it must.
    void showAt(int position, int rowsAbove);
    // It scrolls only to a position that is out of sight.
    void jumpTo(int position, int rowsAbove) { showAt(position, shows(position) ? position - top : rowsAbove); }
    // The marked entry has moved there, and keeps its row if it can.
    void follow(int position) { showAt(position, current - top); }
    void scrollTo(int first); // The mark stays on its entry while that is in sight.
    void turnPages(int pages) { scrollTo(top + pages * std::max(room - 1, 1)); }

private:
    int entries = 0;
    int room = 1;
    int top = 1;
    int current = 0;
};
