#include "line_references.h"

#include "clsEstData.h"

#include <functional>
#include <QHash>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSet>

namespace LineReferences {

namespace {

const QChar goneMark = u'#';

// A line of the sheet by its number or, if it has left it, by its identity.
struct Named {
    int number = 0;
    bool isGone = false;
    bool isRelative = false; // It is told from the formula's own line on.
};

using Change = std::function<Named(Named)>;

struct Owner { // of a formula
    int before = 0, now = 0;
};

QString nameOf(Named line, int from)
{
    const int number = line.isRelative && !line.isGone ? line.number - from : line.number;
    const QString sign = line.isRelative && number >= 0 ? "+" : "";
    return line.number < 1 ? QString(goneMark) : (line.isGone ? goneMark + sign : sign) + QString::number(number);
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
        if (line.isRelative && !line.isGone)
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

// The names in a line's formulas were last right when it had that number. Since then they have changed so.
struct Outdated {
    int number;
    const Change &change;
};

void follow(clsEstData &sheet, const std::function<Outdated(int line)> &stateOf)
{
    for (int line = 1; line <= sheet.numEnd(); ++line) {
        const Outdated state = stateOf(line);
        for (const Side side : bothSides)
            eachFormula(sheet.line(line).side[side], [&](DataColumn column, const QString &text) {
                if (const QString now = followed(text, {state.number, line}, state.change); now != text)
                    sheet.raw().setData(line, column, side, now);
            });
    }
}

// Files keep the names of lines that are gone, so no run may give the identities of another one again.
int newIdentity()
{
    static int last = QRandomGenerator::global()->bounded(1'000'000'000);
    return ++last;
}

}

bool isHome(clsEstData &sheet, const Origin &origin)
{
    return !origin.lines.empty() && origin.lines[0] == sheet.raw().identity(0);
}

Origin origin(clsEstData &sheet, int first)
{
    Origin now{.first = first};
    for (int line = 0; line <= sheet.numEnd(); ++line) {
        int &identity = sheet.raw().identity(line);
        now.lines.push_back(identity == 0 ? identity = newIdentity() : identity);
    }
    return now;
}

void inserted(clsEstData &sheet, int first, int count)
{
    const Change change = [=](Named line) {
        if (!line.isGone && line.number >= first)
            line.number += count;
        return line;
    };
    follow(sheet, [&](int line) { return Outdated{line < first ? line : line - count, change}; });
}

void removed(clsEstData &sheet, const Origin &before, int count)
{
    const int first = before.first;
    const Change change = [&](Named line) {
        if (line.isGone || line.number < first)
            return line;
        if (line.number < first + count)
            return Named{before.lines[size_t(line.number)], true, line.isRelative};
        line.number -= count;
        return line;
    };
    follow(sheet, [&](int line) { return Outdated{line < first ? line : line + count, change}; });
}

std::vector<bool> comeBack(clsEstData &sheet, const Origin &origin, int count)
{
    std::vector<bool> result(size_t(count), false);
    if (!isHome(sheet, origin))
        return result;
    QSet<int> here;
    for (int line = 1; line <= sheet.numEnd(); ++line)
        here.insert(sheet.raw().identity(line));
    for (int each = 0; each < count; ++each)
        result[size_t(each)] = !here.contains(origin.lines[size_t(origin.first + each)]);
    return result;
}

void arrived(clsEstData &sheet, const Origin &origin, int first, int count)
{
    const std::vector<bool> isBack = comeBack(sheet, origin, count); // The others are copies.
    const bool isKnown = !origin.lines.empty();
    QHash<int, int> numbers; // by identity
    for (int line = 1; line <= sheet.numEnd(); ++line)
        numbers.insert(sheet.raw().identity(line), line);
    for (int line = first; isKnown && line < first + count; ++line)
        if (const int identity = origin.lines[size_t(origin.first + line - first)]; !numbers.contains(identity)) {
            numbers.insert(identity, line);
            sheet.raw().identity(line) = identity;
        }

    const auto found = [&](int identity, bool isRelative) {
        const int number = numbers.value(identity);
        return number > 0 ? Named{number, false, isRelative} : Named{identity, true, isRelative};
    };
    const Change stayed = [&](Named line) { return line.isGone ? found(line.number, line.isRelative) : line; };
    const Change back = [&](Named line) {
        const bool wasThere = !line.isGone && line.number < int(origin.lines.size());
        return wasThere ? found(origin.lines[size_t(line.number)], line.isRelative) : stayed(line);
    };
    const Change copied = [&](Named line) {
        if (line.isRelative && !line.isGone)
            return line;
        const int place = line.number - origin.first;
        if (isKnown && !line.isGone && place >= 0 && place < count)
            return Named{first + place, false, true}; // It was copied too.
        return isHome(sheet, origin) ? back(line) : stayed(line);
    };
    follow(sheet, [&](int line) {
        if (line < first || line >= first + count)
            return Outdated{line, stayed};
        if (isBack[size_t(line - first)])
            return Outdated{origin.first + line - first, back};
        return Outdated{line, copied};
    });
}

void loosen(SideCells &cells, int line, int first, int last)
{
    rename(cells, {line, line}, [=](Named named) {
        if (!named.isGone && named.number >= first && named.number <= last)
            named.isRelative = true;
        return named;
    });
}

bool readsOthers(const SideCells &cells, int line, int first, int last)
{
    bool found = false;
    eachFormula(cells, [&](DataColumn, const QString &text) {
        followed(text, {line, line}, [&](Named named) {
            found = found || named.isGone || named.number < first || named.number > last;
            return named;
        });
    });
    return found;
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
