// Checks every quantity, amount and carried sum from the bottom of the document upward, and corrects what differs.
#pragma once

#include "line.h"

#include <functional>
#include <QString>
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
    void walk(clsEstData &, const QString &position);
    bool followReferences(clsEstData &); // It answers whether the sheet has such formulas.
    void fillCostUnit(clsEstData &, int line);

    clsEstimate &document;
    Visitor visitor;
    bool changed = false, unread = false, formulas = false;
};
