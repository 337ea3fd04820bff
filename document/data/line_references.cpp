#include "line_references.h"

#include "clsEstData.h"

#include <functional>
#include <QRegularExpression>

namespace LineReferences {

namespace {

const QChar rackMark = u'#';

// A line of the sheet or, by its place there, one in the rack. What has gone for good has no number.
struct Named {
    int number = 0;
    bool isInRack = false;
    bool isRelative = false; // It is told from the formula's own line on.
};

using Change = std::function<Named(Named)>;

struct Owner { // of a formula
    int before = 0, now = 0;
};

QString nameOf(Named line, int from)
{
    const int number = line.isRelative && !line.isInRack ? line.number - from : line.number;
    const QString sign = line.isRelative && number >= 0 ? "+" : "";
    return line.number < 1 ? QString(rackMark) : (line.isInRack ? rackMark + sign : sign) + QString::number(number);
}

QString followed(const QString &formula, Owner owner, const Change &change)
{
    static const QRegularExpression call(R"(RL\( *(#?)([-+]?\d+) *(?=[,)]|$))",
                                         QRegularExpression::CaseInsensitiveOption);
    QString result;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : call.globalMatch(formula)) {
        const QString number = match.captured(2);
        Named line{number.toInt(), match.capturedLength(1) > 0, !number[0].isDigit()};
        if (line.isRelative && !line.isInRack)
            line.number += owner.before;
        if (line.number < 1)
            continue;
        result += formula.sliced(done, match.capturedStart(1) - done) + nameOf(change(line), owner.now);
        done = match.capturedEnd(2);
    }
    return result + formula.sliced(done);
}

template<class Work> void eachFormula(const SideCells &cells, const Work &work)
{
    const auto look = [&](const auto &figures, int part) {
        const auto tell = [&](DataColumn column, const QString &text) {
            if (text.startsWith(u'='))
                work(column, text);
        };
        if (figures.peace.isText())
            tell({DataColumn::Quantity, part}, figures.peace.text());
        if (figures.price.isText())
            tell({DataColumn::Price, part}, figures.price.text());
        tell({DataColumn::Note, part}, figures.note);
    };
    look(cells, 0);
    for (size_t part = 0; part < cells.parts.size(); ++part)
        look(cells.parts[part], int(part) + 1);
}

void rename(SideCells &cells, Owner owner, const Change &change)
{
    eachFormula(SideCells(cells), [&](DataColumn column, const QString &text) {
        const QString now = followed(text, owner, change);
        const auto put = [&](auto &figures) {
            if (column.kind == DataColumn::Note)
                figures.note = now;
            else
                (column.kind == DataColumn::Price ? figures.price : figures.peace) = Value(now);
        };
        column.part > 0 ? put(cells.parts[size_t(column.part) - 1]) : put(cells);
    });
}

void follow(clsEstData &sheet, const std::function<int(int line)> &numberBefore, const Change &change)
{
    for (int line = 1; line <= sheet.numEnd(); ++line)
        for (const Side side : bothSides)
            eachFormula(sheet.line(line).side[side], [&](DataColumn column, const QString &text) {
                if (const QString now = followed(text, {numberBefore(line), line}, change); now != text)
                    sheet.raw().setData(line, column, side, now);
            });
}

void follow(Racked *rack, const Change &change)
{
    if (rack)
        for (SheetLine &line : *rack)
            for (const Side side : bothSides)
                rename(line.side[side], {}, change);
}

}

void inserted(clsEstData &sheet, Racked *rack, int first, int count)
{
    const Change change = [=](Named line) {
        if (!line.isInRack && line.number >= first)
            line.number += count;
        return line;
    };
    follow(
        sheet, [=](int line) { return line < first ? line : line - count; }, change);
    follow(rack, change);
}

void removed(clsEstData &sheet, Racked &rack, int first, int count)
{
    const Change change = [=](Named line) {
        if (line.isInRack)
            line.number = 0;
        else if (line.number >= first + count)
            line.number -= count;
        else if (line.number >= first)
            line = {line.number - first + 1, true, line.isRelative};
        return line;
    };
    follow(
        sheet, [=](int line) { return line < first ? line : line + count; }, change);
    for (int before = first; SheetLine & line : rack) {
        for (const Side side : bothSides)
            rename(line.side[side], {before, 0}, change);
        ++before;
    }
}

void discarded(clsEstData &sheet, Racked *rack, int first, int count)
{
    const Change change = [=](Named line) {
        if (!line.isInRack && line.number >= first)
            line.number = line.number < first + count ? 0 : line.number - count;
        return line;
    };
    follow(
        sheet, [=](int line) { return line < first ? line : line + count; }, change);
    follow(rack, change);
}

void restored(clsEstData &sheet, int first, int count)
{
    const auto numberBefore = [=](int line) { return line < first ? line : line < first + count ? 0 : line - count; };
    follow(sheet, numberBefore, [=](Named line) {
        if (line.isInRack)
            return Named{line.number <= count ? first + line.number - 1 : 0, false, line.isRelative};
        if (line.number >= first)
            line.number += count;
        return line;
    });
}

void moved(clsEstData &sheet, const Racked &rack, int first)
{
    const Change change = [=](Named line) {
        return line.isInRack ? Named{first + line.number - 1, false, line.isRelative} : line;
    };
    follow(
        sheet, [](int line) { return line; }, change);
    for (int line = first; const SheetLine &original : rack) {
        for (const Side side : bothSides)
            eachFormula(original.side[side], [&](DataColumn column, const QString &text) {
                sheet.raw().setData(line, column, side, followed(text, {0, line}, change));
            });
        ++line;
    }
}

void loosen(SideCells &cells, int line, int first, int last)
{
    rename(cells, {line, line}, [=](Named named) {
        if (!named.isInRack && named.number >= first && named.number <= last)
            named.isRelative = true;
        return named;
    });
}

void shift(SideCells &cells, int from, int by)
{
    rename(cells, {}, [=](Named named) {
        if (!named.isInRack && !named.isRelative && named.number >= from)
            named.number += by;
        return named;
    });
}

bool readRemoved(const clsEstData &sheet)
{
    static const QRegularExpression removed(R"(RL\( *#)", QRegularExpression::CaseInsensitiveOption);
    bool found = false;
    for (int line = 1; line <= sheet.numEnd() && !found; ++line)
        for (const Side side : bothSides)
            eachFormula(sheet.line(line).side[side],
                        [&](DataColumn, const QString &text) { found = found || text.contains(removed); });
    return found;
}

}
