// What an edit leaves to be shown a moment later, when the typing pauses: its line in the other panels, and the totals.
#pragma once

#include "line.h"

#include <functional>
#include <vector>

class clsEstimate;

class DelayQueue {
public:
    struct Entry {
        int panel, sheet, line;
        Side side;
        int part;
    };

    explicit DelayQueue(clsEstimate &owner) : document(owner) {}

    std::function<void(bool on)> timer; // the window's timer of one second
    std::function<void(const Entry &)> show;
    std::function<void()> showTotals;

    void DelayOn(int panel); // the panel's current cell was edited
    bool DelayOn() const { return !entries.empty(); }
    void clear() { entries.clear(); }
    void DelayTimer(); // shows it all

private:
    clsEstimate &document;
    std::vector<Entry> entries;
};
