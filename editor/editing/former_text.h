// What stood in the cell or cover field that was typed into last. It is remembered until something else is typed, or
// that is taken back. Who goes on in another field has meant what he typed, unless it was Escape that led him there.
#pragma once

#include "left_text.h"

#include "document/data/clsEstimate.h"

class FormerText {
public:
    explicit FormerText(const clsEstimate &of) : document(of) {}

    enum Kind { Text, Figure, Price };
    struct Totals {
        Money cover, costs;
        bool operator==(const Totals &) const = default;
    };
    struct Entry {
        LeftText::Place place;
        Kind kind;
        QString before, now;
        Totals totalsBefore, totals;
        int step = 0; // of the history
        bool isEscaped = false;
    };

    void open(const LeftText::Place &, Kind, const QString &text);
    void close(const QString &text, bool isStep);
    void escape(); // The field that was open keeps what was typed there.

    const Entry *escaped() const { return isLast() && last->isEscaped ? &*last : nullptr; }
    const Entry *escapedHere() const { return escaped() && last->place == opened.place ? &*last : nullptr; }

private:
    bool isLast() const { return last && last->step == document.history.steps() && !document.history.canRedo(); }
    Totals totals() const { return {document.cover.payments().total, document.Total(Side::Cost)}; }

    const clsEstimate &document;
    Entry opened{};
    std::optional<Entry> last;
};
