#include "former_text.h"

void FormerText::open(const LeftText::Place &place, Kind kind, const QString &text)
{
    if (isLast() && last->place == place) {
        opened = *last;
        return;
    }
    if (!escaped())
        last.reset();
    opened = {.place = place, .kind = kind, .before = text, .now = text, .totalsBefore = totals(), .totals = totals()};
}

// A slip over a slip has not made that the former text.
void FormerText::close(const QString &text, bool isStep)
{
    if (text == opened.now)
        return;
    Entry typed = opened;
    if (opened.now.size() >= opened.before.size()) {
        typed.before = opened.now;
        typed.totalsBefore = opened.totals;
    }
    typed.now = text;
    typed.totals = totals();
    typed.step = document.history.steps();
    typed.isEscaped = false;
    if (text == typed.before)
        last.reset();
    else if (isStep)
        last = typed;
}

void FormerText::escape()
{
    if (isLast() && last->place == opened.place)
        last->isEscaped = true;
}
