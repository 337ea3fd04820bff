#include "part_table.h"

#include "clsEstimate.h"

#include "shell/text/number_format.h"

#include <QRegularExpression>

int MoveTo(clsEstimate &document, const QString &path)
{
    static const QRegularExpression separator("[^0-9]+");
    const QStringList numbers = path.split(separator, Qt::SkipEmptyParts);
    if (numbers.size() > 10)
        return -1;
    int sheet = 0;
    for (const QString &number : numbers) {
        const double line = number.toDouble();
        if (line == 0)
            continue;
        sheet = line <= document.estm(sheet).numEnd() ? document.LinePush(sheet, int(line)) : -1;
        if (sheet < 1)
            return -1;
    }
    return sheet;
}

static const clsEstData &headOf(const clsEstimate &document, int sheet)
{
    while (document.estm(sheet).isBelowPartHead())
        sheet = document.estm(sheet).Mother;
    return document.estm(sheet);
}

int partLine(const clsEstimate &document, int sheet, int part)
{
    return headOf(document, sheet).line(part).identity;
}

int partNow(const clsEstimate &document, int sheet, int line)
{
    const clsEstData &head = headOf(document, sheet);
    int part = head.numEnd();
    while (part >= 0 && head.line(part).identity != line)
        --part;
    return part;
}

namespace {

// Each part needs a sheet's lines so many times: they may make up one unit of a line above.
using Times = std::vector<Money>;

struct Gathering {
    clsEstimate &document;
    const int deepestLevel;
    const PartFigures figures;
    const Side side;
    PartRows rows;

    QList<Value> row(const clsEstData &, int line, const Times &) const;
    Times timesBelow(const clsEstData &, int line, const Times &) const;
    bool BuiPush(const clsEstData &above, int line, const Times &);
};

QList<Value> Gathering::row(const clsEstData &sheet, int line, const Times &times) const
{
    QList<Value> cells{sheet.mLebel(), sheet.Name(line, Side::Estimate)};
    const bool countsQuantities = figures == PartFigures::Quantities;
    const bool isLumpSum = countsQuantities && document.flags.words().isLumpSum(sheet.fUnit(line, Side::Estimate));
    const bool isRate = countsQuantities && sheet.isPercentage(line, side);
    if (countsQuantities)
        cells << sheet.Form(line, Side::Estimate)
              << (isLumpSum ? Value("") : sheet.eData(line, DataColumn::Price, side))
              << sheet.fUnit(line, Side::Estimate);
    Money sum;
    for (int part = 1; part <= sheet.Bnum; ++part) {
        const DataColumn column(countsQuantities ? DataColumn::Quantity : DataColumn::Amount, part);
        const Value own = sheet.eData(line, column, side);
        const Money needed = times[size_t(part) - 1];
        cells << (isLumpSum || isRate || needed == 1 ? own : Value(basQuillon::ToCurrency(own) * needed));
        sum = isRate ? basQuillon::ToCurrency(own) : sum + basQuillon::ToCurrency(cells.last());
    }
    return cells << (isLumpSum ? Money(1) : sum);
}

Times Gathering::timesBelow(const clsEstData &sheet, int line, const Times &times) const
{
    Times below = times;
    for (int part = 1; part <= sheet.Bnum && !sheet.isLumpSum(line, side); ++part) {
        const Money count = basQuillon::ToCurrency(sheet.eData(line, {DataColumn::Quantity, part}, side));
        below[size_t(part) - 1] = below[size_t(part) - 1] * count / (sheet.isPercentage(line, side) ? 100 : 1);
    }
    return below;
}

// Adds the sheet below the line, each of its lines followed by its own. False: one cannot be read.
bool Gathering::BuiPush(const clsEstData &above, int line, const Times &times)
{
    if (above.mLebel() >= deepestLevel || !above.hasSheetBelow(line))
        return true;
    const int id = document.LinePush(above.id, line);
    if (id < 0)
        return false;
    const clsEstData &sheet = document.estm(id);
    int last = sheet.numEnd(); // An open sheet ends with a line for what comes next.
    while (last > 0 && sheet.isBlank(last) && !sheet.hasSheetBelow(last))
        --last;
    for (int own = 1; own <= last; ++own) {
        rows += row(sheet, own, times);
        if (!BuiPush(sheet, own, timesBelow(sheet, own, times)))
            return false;
    }
    return true;
}

// What all parts have in common was not entered for this one, nor was a lump sum's quantity or the price of a sheet.
bool hasOwnFigure(const clsEstData &sheet, int line, int part, Side side)
{
    for (const auto kind : {DataColumn::Quantity, DataColumn::Price}) {
        const bool isGiven = kind == DataColumn::Quantity ? sheet.isLumpSum(line, side) : sheet.isPricedBelow(line);
        const bool isOwn = int(sheet.valueColumns(line, side, kind).size()) == sheet.Bnum && !isGiven;
        if (isOwn && !basQuillon::IsBlankZero(sheet.Data(line, {kind, part}, side)))
            return true;
    }
    return !sheet.Data(line, {DataColumn::Note, part}, side).text().isEmpty();
}

bool isBlankBelow(clsEstimate &document, const clsEstData &above, int line, int part)
{
    if (!above.hasSheetBelow(line))
        return true;
    const int id = document.LinePush(above.id, line);
    if (id < 1)
        return false;
    const clsEstData &sheet = document.estm(id);
    for (int own = 1; own <= sheet.numEnd(); ++own)
        if (hasOwnFigure(sheet, own, part, Side::Estimate) || hasOwnFigure(sheet, own, part, Side::Cost) ||
            !isBlankBelow(document, sheet, own, part))
            return false;
    return true;
}

}

bool isBlankPart(clsEstimate &document, int head, int part)
{
    const clsEstData &parts = document.estm(head);
    return parts.isBlank(part) && isBlankBelow(document, parts, 1, part);
}

std::optional<PartRows> getBuibetuData(clsEstimate &document, int head, int deepestLevel, PartFigures figures,
                                       Side side)
{
    const clsEstData &parts = document.estm(head);
    QList<Value> titles{Value(), "名称"};
    if (figures == PartFigures::Quantities)
        titles << "内容"
               << "単価"
               << "単位";
    QList<Value> totals{parts.mLebel(), "　合　計"};
    for (int part = 1; part <= parts.numEnd(); ++part) {
        titles << parts.Name(part, Side::Estimate);
        totals << parts.LTotal(part, side);
    }
    titles << "計";
    totals << parts.midle(parts.mLebel(), 1, side);

    Gathering table{document, deepestLevel, figures, side, {titles}};
    if (!table.BuiPush(parts, 1, Times(size_t(parts.numEnd()), 1)))
        return {};
    if (figures == PartFigures::Amounts)
        table.rows += totals;
    return table.rows;
}
