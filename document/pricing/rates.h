// The program-wide rate over prices (掛け率), and what applies it to a document.
#pragma once

#include "document/data/line.h"

#include <QString>

class clsEstimate;

namespace basEstimate {

Money round(Money);                 // It follows the rule that stands beside the rate.
Money Chex(Money, QChar operation); // "*" takes the rate, "/" takes it off, "\" clears
bool hasRate();

// What the amount comes to on the other side if so many percent of the estimate are profit.
Money atMargin(Money amount, Side of, Money percent);

struct RatePlace { // what the cursor and the selection say
    int sheet = 0, panel = -1;
    DataColumn column = DataColumn::Price;
    Side side = Side::Estimate;
    int first = 1, last = 32767; // lines
};
// Code: the operation; then, if more follows, "T" for this sheet, else the whole document; "C" rates the cost side,
// which first takes units, quantities and prices from the customer's.
void AllCherge(clsEstimate &, const QString &code, RatePlace);

void accPush(clsEstimate &, int sheet, int line, double margin); // prices below the line so that the margin holds

}
