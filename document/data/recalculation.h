// Checks every quantity, amount and carried sum from the bottom of the document upward, and corrects what differs.
#pragma once

#include "line.h"

#include <functional>
#include <map>
#include <QString>
#include <set>
#include <vector>

class clsEstData;
class clsEstimate;
class Formula;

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
    using Cells = std::map<Place, SideCells>;
    using Round = std::function<void()>;

    void walk(clsEstData &, const QString &position);
    void follow(const Cells &);
    bool calculate(const Place &, const QString &unit, Formula &); // It answers whether the line has changed.
    Cells referringCells() const;
    void settle(const Cells &before, const Round &);
    bool comesToRest(const Round &, int rounds);
    void putBackRunaways(const Cells &before);
    void fillCostUnit(clsEstData &, int line);

    clsEstimate &document;
    Visitor visitor;
    bool changed = false;
    bool unread = false;
    std::set<Place> runaways; // Their formulas feed on their own amounts, and would grow with every round.
};
