// The program-wide rate over prices (掛け率), and what applies it to a document.
#pragma once

#include "document/data/line.h"

#include <QString>

class clsEstData;
class clsEstimate;
struct Company;

namespace basEstimate {

// They follow the rule that stands beside the rate. It is one for prices: quantities are never rounded.
Money round(const Company &, Money);

struct RateUse {
    enum Operation { None, Multiply, Divide, Clear };

    Operation operation = None;
    bool wholeDocument = false; // not only this sheet
    bool copiesFirst = false; // The cost side is rated, after it has taken units, quantities and prices from the other.
};
Money Chex(const Company &, Money, RateUse::Operation, DataColumn::Kind = DataColumn::Price);
bool hasRate(const Company &);

struct RatePlace { // what the cursor and the selection say
    int sheet = 0, panel = -1;
    DataColumn column = DataColumn::Price;
    Side side = Side::Estimate;
    int first = 1, last = 32767; // lines
};

// Only a typed figure is somebody's word for this one line. The others are rates, or follow what they are made from.
enum class FigureOrigin { Typed, LumpSum, Percentage, Formula, SheetBelow };
FigureOrigin originOf(const clsEstData &, int line, DataColumn, Side);

struct PassedLine { // Its figure stays as it is, for that reason.
    int sheet, line;
    FigureOrigin why;
    bool operator==(const PassedLine &) const = default;
};

// Gets each typed quantity or price of the column, and answers the new one. Without a change the figures are cleared,
// also formulas and percentages, but no rate that other parts have in common with this one.
using FigureChange = std::function<Money(Money)>;
std::vector<PassedLine> changeFigures(clsEstimate &, const RatePlace &, const FigureChange &);

// What a change of many figures comes to. It is known before the change is made.
struct Effect {
    int lines = 0;
    QString figures = "数字";    // what changes in them
    BySide<Money> before, after; // the document's totals

    QString text(bool showsCosts) const;
};
using Agrees = std::function<bool(const Effect &)>;

// What reaches further than one column asks first.
std::vector<PassedLine> AllCherge(const Company &, clsEstimate &, const RateUse &, RatePlace, const Agrees & = {});

// So many percent of what the customer pays for a line are to be profit. A line with a cost gets the price for it, any
// other the cost.
enum class MarginObstacle { None, FollowsOthers, LacksQuantity };
MarginObstacle marginObstacle(const clsEstData &, int line, int part);
void setMargin(const Company &, clsEstData &, int line, int part, Money percent);
// The same for all lines below that one. It is tried out first.
bool accPush(const Company &, clsEstimate &, int sheet, int line, Money percent, const Agrees & = {});

}
