#include "outside.h"

#include "shell/text/number_format.h"
#include "shell/windows/grid_routines.h"

using namespace basQuillon;

int LedgerEstimates::enter(const OpenSite::Row &document)
{
    const auto rowOf = [this](int number) {
        int row = 1;
        while (row <= EstEnd && ToLong(GridGetText(grid(), row, 0)) != number)
            ++row;
        return row;
    };
    const int row = rowOf(document.number) <= EstEnd ? rowOf(document.number) : rowOf(0);
    for (int column = 0;
         const QString &text : {QString::number(document.number), document.name, document.date, document.total})
        GridPutText(grid(), row, column++, text);
    EstEnd = std::max(EstEnd, row);
    spdLineDirty(row);
    dirty = true;
    return row;
}
