#include "sheet_walk.h"

#include "document/data/section_numbers.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

using namespace basEstimate;
using namespace basQuillon;

using enum SheetAttributes::Printing;

SheetWalk::SheetWalk(const PrintRun &run, const Progress &told)
    : options(run.options), source(run.source), document(source.document), progress(told),
      range(limit(options.firstSheet), limit(options.lastSheet)), table(run), lines(run, table)
{}

QString SheetWalk::limit(const QString &typed) const
{
    const QString text = Z2A(typed).trimmed();
    return document.flags.TopAbc ? SecNumConv(text, Numbering::Digits) : text;
}

void SheetWalk::report(const QString &text)
{
    if (progress && !progress(text))
        throw Stopped();
}

void SheetWalk::ItemPrint()
{
    const clsEstData &breakdown = document.estm(0);
    if (breakdown.missing)
        throw Unreadable();
    if (options.breakdown) {
        report("内訳書印刷中");
        DetailPrint(breakdown, {});
    }
    if (options.details) {
        table.numberNextPage(options.firstDetailPage);
        PushPrint(breakdown, {});
        if (hasSheets && !hasMetRange)
            throw NoSuchSheet();
    }
    table.close();
}

const clsEstData &SheetWalk::sheetBelow(const clsEstData &sheet, int line)
{
    const int below = document.LinePush(sheet.id, line);
    if (below < 0)
        throw Unreadable();
    return document.estm(below);
}

// What the line bears on paper, where those that are left out do not count. Nothing: it bears no number.
int SheetWalk::numberOf(const clsEstData &sheet, int line, int &running) const
{
    if (isLeftOut(sheet, line) || (sheet.mLebel() == 0 && !sheet.LNumbering(line)))
        return 0;
    ++running;
    return document.flags.NumberSkip ? sheet.sNum(line) : running;
}

// Below a sheet that the customer is not to see, nothing is for him either.
void SheetWalk::PushPrint(const clsEstData &above, const Path &path, bool isWithheld)
{
    for (int line = 1, running = 0, place = 1; line <= above.numEnd(); ++line) {
        const int number = numberOf(above, line, running);
        place = number ? number : place;
        if (!above.hasSheetBelow(line))
            continue;
        hasSheets = true;
        const Path own{path.onPaper + QList{number}, path.inRange + QList{place}};
        const SheetRange::Place where = range.placeOf(own.inRange);
        if (where == SheetRange::Before || where == SheetRange::Behind)
            continue;
        hasMetRange |= where == SheetRange::Inside;
        const clsEstData &sheet = sheetBelow(above, line);
        const int mode = above.LPrint(line);
        const bool withhold = isWithheld || (mode == CostsOnly && !options.showsCosts()) || isLeftOut(above, line);
        if (where == SheetRange::Inside && mode != Inline && !withhold && !isEmptyPart(sheet))
            DetailPrint(sheet, own.onPaper);
        PushPrint(sheet, own, withhold);
    }
}

bool SheetWalk::isEmptyPart(const clsEstData &sheet) const
{
    return sheet.isBelowPartHead() && !sheet.partTotal(Side::Estimate) &&
           !(options.showsCosts() && sheet.partTotal(Side::Cost));
}

QString SheetWalk::numberText(const QList<int> &numbers, QChar separator) const
{
    QStringList texts;
    for (int level = 0; level < numbers.size(); ++level)
        if (numbers[level])
            texts += SecNumber(level, numbers[level], document.flags.TopAbc);
    return texts.join(separator);
}

void SheetWalk::DetailPrint(const clsEstData &sheet, const QList<int> &numbers)
{
    place = numbers.isEmpty() ? "内訳書 " : "明細書 " + numberText(numbers, u'-') + u'-';
    lines.TitleLine(sheet, numberText(numbers, u'.'));
    printLines(sheet, 0, true);
    printTotal(sheet);
}

// An open sheet ends with a blank line for what comes next.
int SheetWalk::lastWritten(const clsEstData &sheet) const
{
    int last = sheet.numEnd();
    while (last > 0 && (isLeftOut(sheet, last) || sheet.isBlank(last)))
        --last;
    return last;
}

void SheetWalk::printLines(const clsEstData &sheet, int InlineDepth, bool totalFollows)
{
    constexpr int linesBetweenReports = 32;
    const int last = lastWritten(sheet);
    int running = 0;
    for (int line = 1; line <= sheet.numEnd(); ++line) {
        if (InlineDepth == 0 && line % linesBetweenReports == 1)
            report(place + QString::number(line));
        const bool isFollowed = sheet.hasSheetBelow(line) && sheet.LPrint(line) == Inline && !isLeftOut(sheet, line);
        // A total never stands alone on a page: the last line goes there with it.
        const double behind = totalFollows && line == last && !isFollowed ? lines.totalRows() : 0;
        const int number = numberOf(sheet, line, running);
        if (!isLeftOut(sheet, line) && (line <= last || sheet.hasSheetBelow(line)))
            lines.LinePrint({sheet, line, NumberColumn(sheet, line, number), InlineDepth, behind});
        if (!isFollowed)
            continue;
        if (const clsEstData &below = sheetBelow(sheet, line); !isEmptyPart(below))
            printLines(below, InlineDepth + 1, totalFollows && line == last);
    }
}

bool SheetWalk::isNothing(const clsEstData &sheet, int line, DataColumn::Kind kind) const
{
    const auto on = [&](Side side) { return IsBlankZero(sheet.eData(line, {kind, sheet.Bpos()}, side)); };
    return on(Side::Estimate) && (!options.showsCosts() || on(Side::Cost));
}

// The sheet below such a line is shared by all parts, and says nothing about this one.
bool SheetWalk::isOfOtherParts(const clsEstData &sheet, int line) const
{
    return sheet.isBelowPartHead() && !source.SEE && sheet.Note(line, Side::Estimate).isEmpty() &&
           isNothing(sheet, line, DataColumn::Amount);
}

bool SheetWalk::isLeftOut(const clsEstData &sheet, int line) const
{
    return isOfOtherParts(sheet, line) ||
           (options.skipZeroQuantities && sheet.kind(line).takesFigures() &&
            !sheet.Unit(line, Side::Estimate).isEmpty() && isNothing(sheet, line, DataColumn::Quantity));
}

// On a detail sheet only the lines that lead to another sheet show their numbers.
QString SheetWalk::NumberColumn(const clsEstData &sheet, int line, int number) const
{
    if (!sheet.hasSheetBelow(line) && (sheet.mLebel() > 0 || document.flags.NumberSkip))
        return {};
    return SecNumber(sheet.mLebel(), number, document.flags.TopAbc);
}

void SheetWalk::printTotal(const clsEstData &sheet)
{
    const bool atFoot = sheet.mLebel() == 0 || options.pagePerItem;
    if (atFoot) {
        table.makeRoom(lines.totalRows());
        table.fillUpTo(lines.totalRows());
    }
    lines.TotalLine(sheet);
    // The next sheet begins here only if its title and a line or two follow the separating row.
    if (atFoot || table.rowsLeft() < 3.01 * lines.totalRows())
        table.close();
    else
        table.emptyRow();
}
