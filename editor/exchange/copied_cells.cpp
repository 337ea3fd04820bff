#include "copied_cells.h"

#include "table_columns.h"
#include "table_words.h"

#include "document/data/clsEstData.h"
#include "document/data/formula.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <QRegularExpression>
#include <ranges>

namespace {

bool holdsFigure(const QStringList &row)
{
    return std::ranges::any_of(row, [](const QString &cell) { return figureIn(cell).has_value(); });
}

// Sums and 頁計 take no figure. Theirs are the sums of those above, or else the rows belong to another list, as they do
// where a figure meets a heading.
PlacedRows placeRowByRow(const clsEstData &sheet, const Cell &first, int line, const QList<QStringList> &rows)
{
    PlacedRows placed;
    std::vector<Money> amounts;
    const auto isSum = [&](Money rest) {
        const Money most = std::max<size_t>(amounts.size(), 1);
        return std::ranges::any_of(amounts | std::views::reverse, [&](Money each) { return abs(rest -= each) < most; });
    };
    for (const QStringList &row : rows) {
        const auto figure = figureIn(row.first());
        const bool isItem = line <= sheet.numEnd() && !sheet.holdsTextOnly(line, first.column.part);
        const Called called = calledBy(sheet.Name(line, Side::Estimate));
        const bool isOfSums = called != Called::Item && called != Called::Discount;
        const Money own = basQuillon::ToCurrency(sheet.ePEACE(line, first.side)),
                    quantity = first.slot != SheetTable::Price ? Money(1)
                               : own                           ? own
                                     : basQuillon::ToCurrency(sheet.ePEACE(line, Side::Estimate));
        if (isItem || (figure && called == Called::Tax))
            amounts.push_back(!figure ? sheet.LTotal(line, first.side)
                                      : *figure * quantity / (sheet.isPercentage(line, first.side) ? 100 : 1));
        else if (isOfSums ? figure && called != Called::Aside && !isSum(*figure) : holdsFigure(row))
            placed.misfit = line;
        if ((isItem || placed.misfit) && !row.join(QString()).isEmpty())
            placed.rows[line] = row;
        if (placed.misfit)
            break;
        ++line;
    }
    return placed;
}

// Where rows may begin that are all that stands below their heading: at the cursor, at one of the titles above it, or
// so that the first figure comes to it.
std::set<int> firstLines(const clsEstData &sheet, const Cell &cursor, const QList<QStringList> &rows)
{
    const auto isTitle = [&](int line) {
        return line > 0 && sheet.holdsTextOnly(line, cursor.column.part) && !sheet.kind(line).showsSum();
    };
    const int highest = std::max(cursor.line - int(std::ranges::find_if(rows, holdsFigure) - rows.begin()), 1);
    std::set lines{highest, cursor.line};
    for (int line = cursor.line - 1; !isTitle(cursor.line) && line > highest && isTitle(line); --line)
        lines.insert(line);
    return lines;
}

int lastFilled(const clsEstData &sheet)
{
    const int end = sheet.numEnd();
    return end > 0 && sheet.isBlank(end) ? end - 1 : end;
}

qsizetype itemsFrom(const clsEstData &sheet, const Cell &first)
{
    return std::ranges::count_if(std::views::iota(first.line, lastFilled(sheet) + 1),
                                 [&](int line) { return isItem(sheet, first, line); });
}

}

bool saysLumpSum(const QString &text)
{
    static const QRegularExpression once(R"(^\s*[一1１]?\s*式\s*$)");
    return once.match(text).hasMatch();
}

// The headings may stand on each page. Above the first are a date, the firm, or the sum, unless it is that of a later
// page.
CopiedCells belowHeadings(const QList<QStringList> &table)
{
    const auto isHeading = [&](const QStringList &row) {
        return !holdsFigure(row) && namedFigures(row) > 0 && (&row == &table.first() || !isBlankOrSum(row));
    };
    auto first = std::ranges::find_if(table, isHeading), rest = std::find_if_not(first, table.end(), isHeading);
    if (rest - first == 1 && first->join(QString()).startsWith(u'御')) // 御見積金額 is above the column.
        if (const auto next = std::find_if(rest, table.end(), isHeading); next != table.end()) {
            first = next;
            rest = std::find_if_not(first, table.end(), isHeading);
        }
    const QList<QStringList> headings(first, rest);
    if (rest == table.end())
        return {table};
    CopiedCells copied;
    const bool isBelow =
        first != rest && !holdsFigure(table.first()) && std::count_if(table.begin(), first, holdsFigure) < 2;
    if (isBelow)
        copied.heading = headings.last().first();
    copied.headings = headings.size();
    for (auto row = isBelow ? first : table.begin(); row != table.end(); ++row)
        if (headings.contains(*row))
            copied.pages.insert(copied.rows.size());
        else
            copied.rows += *row;
    return copied;
}

std::optional<QList<QStringList>> figuresIn(QList<QStringList> table)
{
    const auto isSum = [](const QStringList &row) { return std::ranges::any_of(row, namesSum); };
    if (std::ranges::all_of(table, isSum))
        return {};
    for (QStringList &row : table)
        if (isSum(row)) // It stays as it is here.
            row.fill(QString());
    while (table.size() > 1 && table.last().join(QString()).isEmpty())
        table.removeLast();
    constexpr int longestUnit = 4;
    const auto isFigure = [](const QString &cell) {
        const auto counted = countedUnitIn(cell); // "12㎡"
        return cell.isEmpty() || figureIn(cell) || saysLumpSum(cell) ||
               (counted && counted->unit.size() <= longestUnit);
    };
    const auto isUnit = [&](const QString &cell) { return !figureIn(cell) && cell.size() <= longestUnit; };
    for (qsizetype column = table.first().size() - 2; column > 0; --column)
        if (std::ranges::all_of(table, [&](const QStringList &row) { return isUnit(row.value(column, "-")); }))
            for (QStringList &row : table)
                row.removeAt(column);
    for (qsizetype column = 0; column < table.first().size(); ++column) {
        const auto holdsText = [&](const QStringList &row) { return !isFigure(row.value(column)); }; // 別途
        if (2 * std::ranges::count_if(table, holdsText) >= table.size())
            return {};
    }
    return table;
}

bool isItem(const clsEstData &sheet, const Cell &like, int line)
{
    const bool isNew = line > sheet.numEnd() || (line == sheet.numEnd() && sheet.isBlank(line));
    const auto follows = [&](DataColumn::Kind kind) {
        return Formula::refers(sheet.Data(line, {kind, like.column.part}, like.side));
    };
    return isNew || (!sheet.holdsTextOnly(line, like.column.part) && !sheet.kind(line).showsSum() &&
                     !follows(DataColumn::Quantity) && !follows(DataColumn::Price));
}

// A heading may be merged over two rows, or stand in the second of them. Then the column has a row more than the sheet
// on each page, or on each but the first, which begins below it. All ways that fit are told, or else a misfit.
std::vector<PlacedRows> waysToPlace(const clsEstData &sheet, const Cell &cursor, const CopiedCells &copied,
                                    const std::map<int, int> &headingsOfLists)
{
    const bool areItems = std::ranges::all_of(copied.rows, holdsFigure);
    if (areItems && copied.rows.size() == itemsFrom(sheet, cursor)) // Another table may have nothing else.
        return {{placeByItems(sheet, cursor, copied.rows)}};
    const int highest = copied.heading ? *firstLines(sheet, cursor, copied.rows).begin() : 1;
    int begin = std::min(cursor.line, sheet.numEnd()); // of the list, if it is known
    while (begin >= highest && !headingsOfLists.contains(sheet.line(begin).identity))
        --begin;
    const int known = begin >= highest ? headingsOfLists.at(sheet.line(begin).identity) : 0;
    const qsizetype none = copied.rows.size() + 1;
    std::vector<PlacedRows> ways;
    for (const qsizetype firstWithTwo : {none, qsizetype(1), qsizetype(0)}) {
        if (known > 0 && (known > copied.headings) != (firstWithTwo < none))
            continue;
        QList<QStringList> rows = copied.rows;
        const auto mayBeHeading = [&](qsizetype at) { return at >= 0 && at < rows.size() && !holdsFigure(rows[at]); };
        for (const qsizetype page : copied.pages | std::views::reverse)
            if (const qsizetype at = mayBeHeading(page) ? page : page - 1; page >= firstWithTwo && mayBeHeading(at))
                rows.removeAt(at);
        const std::set<int> lines = !copied.heading ? std::set{cursor.line}
                                    : known > 0     ? std::set{begin}
                                                    : firstLines(sheet, cursor, rows);
        for (const int line : lines) {
            const PlacedRows placed = placeRowByRow(sheet, cursor, line, rows);
            if (ways.empty() || (ways.front().misfit && !placed.misfit))
                ways = {placed};
            else if (!placed.misfit && std::ranges::find(ways, placed) == ways.end())
                ways.push_back(placed);
        }
    }
    return ways;
}

std::map<int, QStringList> placeByItems(const clsEstData &sheet, const Cell &first, const QList<QStringList> &rows)
{
    const auto isBlank = [](const QStringList &row) { return std::ranges::all_of(row, &QString::isEmpty); };
    const auto takesFigure = [&](int line) { return !sheet.holdsTextOnly(line, first.column.part); };
    const auto fits = [&](int line) { return isBlank(rows[line - first.line]) || isItem(sheet, first, line); };
    const auto rowByRow = std::views::iota(first.line, first.line + int(rows.size()));
    const int last = lastFilled(sheet);
    const auto figures = rows.size() - std::ranges::count_if(rows, isBlank);
    const bool hasOneForEachLine = rowByRow.back() == last && std::ranges::all_of(rowByRow, takesFigure);
    const bool hasOneForEachItem =
        figures == itemsFrom(sheet, first) && !(rowByRow.back() <= last && std::ranges::all_of(rowByRow, fits));
    const bool areOfSheet = !first.holdsFigure() || hasOneForEachLine || (figures < rows.size() && !hasOneForEachItem);
    std::map<int, QStringList> placed;
    for (int next = first.line; const QStringList &row : rows) {
        while (!areOfSheet && !isBlank(row) && !isItem(sheet, first, next))
            ++next;
        placed[next] = row;
        next += areOfSheet || !isBlank(row);
    }
    return placed;
}
