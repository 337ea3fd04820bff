#include "delay_queue.h"

#include "clsEstimate.h"

void DelayQueue::DelayOn(int panel)
{
    const clsEstMdi &view = document.Ewn(panel);
    const Entry edited{panel, view.nephew, view.Number, view.cost, view.Bpos};
    const bool isQueued = std::any_of(entries.begin(), entries.end(), [&](const Entry &entry) {
        return entry.panel == panel && entry.line == edited.line && entry.side == edited.side;
    });
    if (!isQueued)
        entries.push_back(edited);
    if (timer)
        timer(true);
}

void DelayQueue::DelayTimer()
{
    if (timer)
        timer(false);
    if (entries.empty())
        return;
    for (const Entry &entry : std::exchange(entries, {})) {
        if (show && entry.sheet >= 0)
            show(entry);
    }
    if (showTotals)
        showTotals();
}
