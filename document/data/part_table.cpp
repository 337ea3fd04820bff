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

namespace {

struct Gathering {
    clsEstimate &document;
    const int deepestLevel;
    const PartFigures figures;
    const Side side;
    PartRows rows;

    QList<Value> row(const clsEstData &, int line) const;
    bool BuiPush(const clsEstData &above, int line);
};

QList<Value> Gathering::row(const clsEstData &sheet, int line) const
{
    QList<Value> cells{sheet.mLebel(), sheet.Name(line, Side::Estimate)};
    bool isLumpSum = false;
    if (figures == PartFigures::Quantities) {
        const QString unit = sheet.fUnit(line, Side::Estimate);
        isLumpSum = document.flags.words().isLumpSum(unit);
        cells << sheet.Form(line, Side::Estimate)
              << (isLumpSum ? Value("") : sheet.eData(line, DataColumn::Price, side)) << unit;
    }
    Money sum;
    for (int part = 1; part <= sheet.Bnum; ++part) {
        const DataColumn column(figures == PartFigures::Quantities ? DataColumn::Quantity : DataColumn::Amount, part);
        cells << sheet.eData(line, column, side);
        sum += basQuillon::ToCurrency(cells.last());
    }
    return cells << (isLumpSum ? Money(1) : sum);
}

// Adds the sheet below the line, each of its lines followed by its own. False: one cannot be read.
bool Gathering::BuiPush(const clsEstData &above, int line)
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
        rows += row(sheet, own);
        if (!BuiPush(sheet, own))
            return false;
    }
    return true;
}

// What all parts have in common, and the quantity 1 of a lump sum, was not entered for this one.
bool hasOwnFigure(const clsEstData &sheet, int line, int part, Side side)
{
    for (const auto kind : {DataColumn::Quantity, DataColumn::Price}) {
        const bool isOwn = int(sheet.valueColumns(line, side, kind).size()) == sheet.Bnum &&
                           !(kind == DataColumn::Quantity && sheet.isLumpSum(line, side));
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
    if (!table.BuiPush(parts, 1))
        return {};
    if (figures == PartFigures::Amounts)
        table.rows += totals;
    return table.rows;
}
