// The columns of the sheets' table: which there are, in what order, and where.
#pragma once

#include "print_run.h"

#include <bitset>

class PaperColumns {
public:
    enum Column {
        Number,
        Name,
        Specification,
        Unit,
        Quantity,
        Price,
        Amount,
        Note,
        CostQuantity,
        CostPrice,
        CostAmount,
        Rate
    };
    static constexpr size_t count = Rate + 1;
    using Set = std::bitset<count>;
    static constexpr double WidthUnit = 2.116; // of widths, and the gap at each column's right end

    explicit PaperColumns(const PrintRun &);

    const QList<Column> &shown() const { return order; } // from the left; one without width is not among them
    bool has(Column column) const { return width(column) > 0; }
    QString title(Column column) const { return titles[column]; }
    double width(Column column) const { return widths[column]; }
    double left(Column column) const { return lefts[column]; }
    double end(Column column) const { return left(column) + (has(column) ? width(column) + WidthUnit : 0); }
    double left() const { return lefts[Number]; }
    double right() const { return order.isEmpty() ? left() : end(order.last()); }

private:
    void takeTitles(const PrintRun &);
    QList<Column> takeWidths(const PrintRun &);

    QList<Column> order;
    std::array<QString, count> titles;
    std::array<double, count> widths{}, lefts{};
};
