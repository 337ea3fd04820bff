// What an edit leaves to be shown a moment later, when the typing pauses: its line in the other panels, and the totals.
#pragma once

#include <functional>
#include <set>
#include <utility>

class DelayQueue {
public:
    std::function<void(bool on)> timer;  // the window's timer of one second
    std::function<void(int panel)> show; // shows the others what was edited in this one
    std::function<void()> showTotals;

    void DelayOn(int panel)
    {
        edited.insert(panel);
        if (timer)
            timer(true);
    }
    bool DelayOn() const { return !edited.empty(); }
    void clear() { edited.clear(); }
    void DelayTimer() // shows it all
    {
        if (timer)
            timer(false);
        if (edited.empty())
            return;
        for (const int panel : std::exchange(edited, {}))
            if (show)
                show(panel);
        if (showTotals)
            showTotals();
    }

private:
    std::set<int> edited;
};
