// Checks every quantity, amount and carried sum from the bottom of the document upward, and corrects what differs.
#pragma once

#include "line.h"

#include <functional>
#include <QString>
#include <set>
#include <vector>

class clsEstData;
class clsEstimate;

class Recalculation {
public:
    enum Result { Damaged = 0, Consistent = 1, Stopped = 2, Corrected = 5 };
    // May change a line before it is counted; gets the sum of the lines above it, then that of each part.
    using Visitor = std::function<void(clsEstData &, int line, Side side, const std::vector<Money> &above)>;

    Recalculation(clsEstimate &of, const Visitor &each) : document(of), visitor(each) {}
    int run();
    void followReferences();

private:
    struct Place {
        int sheet;
        int line;
        Side side;
        auto operator<=>(const Place &) const = default;
    };
    using Places = std::set<Place>;
    using Amounts = std::vector<Money>;
    enum class Start { AsStored, Anew };

    void walk(clsEstData &, const QString &position);
    bool fillCostUnit(clsEstData &, int line); // False: it has one, or needs none.

    // Lines whose formulas read other cells or totals
    Places referringLines() const;
    bool settle(const Places &, Start); // It answers whether an amount has changed.
    void reckon(Places);
    bool comesToRest(const Places &);
    void follow(const Places &); // It calculates each of them once.
    void clearAmounts(const Places &);
    void repaint(const Places &);
    Amounts amountsOf(const Places &) const;
    const SideCells &cells(const Place &) const;

    clsEstimate &document;
    Visitor visitor;
    bool changed = false;
    bool unread = false;
    bool postponed = false; // What a line reads is not known before the walk ends.
};
