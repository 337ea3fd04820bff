#include "table_heads.h"

#include "sum_names.h"
#include "table_ledger.h"

namespace {

struct Counted {
    int indent;
    Money worth;
    bool isLumpSum;
    bool isSum;
    bool isPassedOver; // a blank row, or a sum below its lines
};

std::vector<Counted> counted(const std::vector<TableRow> &table, const std::vector<ReadRow> &read)
{
    std::vector<Counted> result;
    for (size_t at = 0; at < table.size(); ++at)
        result.push_back({.indent = table[at].indent,
                          .worth = read[at].worth(),
                          .isLumpSum = read[at].isLumpSum(),
                          .isSum = namesSum(read[at].cells.name),
                          .isPassedOver = table[at].isEmpty()});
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

std::vector<bool> areHeads(const std::vector<TableRow> &table, const std::vector<ReadRow> &read)
{
    std::vector<Counted> rows = counted(table, read);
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
