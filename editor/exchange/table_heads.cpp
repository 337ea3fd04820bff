#include "table_heads.h"

#include "row_reader.h"
#include "table_sums.h"

namespace {

struct Counted {
    int indent;
    Money worth;
    bool isLumpSum;
    bool isSum;
    bool isPassedOver; // a blank row, or a sum below its lines
};

std::vector<Counted> counted(const std::vector<TableRow> &rows, const UnitWords &words)
{
    RowReader reader(words);
    std::vector<Counted> result;
    for (const TableRow &row : rows) {
        const ReadRow read = reader.read(row);
        result.push_back({.indent = row.indent,
                          .worth = read.amount.value_or(worthOf(read.cells)),
                          .isLumpSum = read.cells.peace == Value(Money(1)),
                          .isSum = namesSum(read.cells.name),
                          .isPassedOver = row.isEmpty()});
    }
    return result;
}

// The rows below it count already.
bool isHead(const std::vector<Counted> &rows, size_t at)
{
    Money below;
    int lines = 0;
    for (size_t next = at + 1; next < rows.size(); ++next) {
        if (!rows[next].isPassedOver && rows[next].indent <= rows[at].indent)
            break;
        below += rows[next].worth;
        lines += bool(rows[next].worth);
    }
    return lines > 0 && isRounded(rows[at].worth, below, lines);
}

}

std::vector<bool> areHeads(const std::vector<TableRow> &table, const UnitWords &words)
{
    std::vector<Counted> rows = counted(table, words);
    std::vector<bool> result(rows.size());
    for (size_t at = rows.size(); at-- > 0;) {
        Counted &row = rows[at];
        result[at] = row.worth && row.isLumpSum && isHead(rows, at);
        if (result[at] || row.isSum)
            row.worth = Money();
        row.isPassedOver = row.isPassedOver || (row.isSum && !result[at]);
    }
    return result;
}
