#include "line_references.h"

#include "clsEstData.h"
#include "formula.h"

#include <algorithm>
#include <functional>
#include <QHash>
#include <QRegularExpression>

namespace LineReferences {

namespace {

const QChar awayMark = u'#';

// A line of the sheet by its number or, while it is away, by its identity.
struct Named {
    int number = 0;
    bool isAway = false;
    bool isRelative = false; // It is told from the formula's own line on.
};

using Change = std::function<Named(Named)>;

struct Owner { // of a formula
    int before = 0, now = 0;
};

QString nameOf(Named line, int from)
{
    const int number = line.isRelative && !line.isAway ? line.number - from : line.number;
    const QString sign = line.isRelative && number >= 0 ? "+" : "";
    return line.number < 1 ? QString(awayMark) : (line.isAway ? awayMark + sign : sign) + QString::number(number);
}

// Hands over each name in the formula of that line, with its place in the text.
template<class Work> void eachName(const QString &formula, int own, const Work &work)
{
    static const QRegularExpression call(R"(RL\( *(#?)([-+]?\d+|(?<=#)) *(?=[,)]|$))",
                                         QRegularExpression::CaseInsensitiveOption);
    for (const QRegularExpressionMatch &match : call.globalMatch(formula)) {
        const QString number = match.captured(2);
        Named line{number.toInt(), match.capturedLength(1) > 0, number.startsWith(u'-') || number.startsWith(u'+')};
        if (line.isRelative && !line.isAway)
            line.number += own;
        work(line, match.capturedStart(1), match.capturedEnd(2));
    }
}

QString followed(const QString &formula, Owner owner, const Change &change)
{
    QString result;
    qsizetype done = 0;
    eachName(formula, owner.before, [&](Named line, qsizetype start, qsizetype end) {
        if (line.number < 1)
            return;
        result += formula.sliced(done, start - done) + nameOf(change(line), owner.now);
        done = end;
    });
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

QHash<int, int> numbersOf(const clsEstData &sheet) // Finds a line's number by its identity.
{
    QHash<int, int> numbers;
    for (int line = 1; line <= sheet.numEnd(); ++line)
        numbers.insert(sheet.line(line).identity, line);
    return numbers;
}

Named found(const QHash<int, int> &numbers, int identity, bool isRelative)
{
    const int number = numbers.value(identity);
    return number > 0 ? Named{number, false, isRelative} : Named{identity, true, isRelative};
}

// Of the lines that were behind that one, the first that is still here, or 0.
int nextOf(const QHash<int, int> &numbers, const Origin &origin, int line)
{
    for (int behind = line + 1; behind < int(origin.lines.size()); ++behind)
        if (const int next = numbers.value(origin.lines[behind]))
            return next;
    return 0;
}

bool isNew(const clsEstData &sheet, int line, const Origin &origin)
{
    return !origin.lines.contains(sheet.line(line).identity);
}

template<class IsMeant> bool anyName(const SideCells &cells, int own, const IsMeant &isMeant)
{
    bool isFound = false;
    eachFormula(cells, [&](DataColumn, const QString &text) {
        eachName(text, own, [&](Named line, qsizetype, qsizetype) { isFound = isFound || isMeant(line); });
    });
    return isFound;
}

template<class IsMeant> bool namesAny(const clsEstData &sheet, int line, const IsMeant &isMeant)
{
    return std::ranges::any_of(bothSides,
                               [&](Side side) { return anyName(sheet.line(line).side[side], line, isMeant); });
}

}

bool isHome(const clsEstData &sheet, const Origin &origin)
{
    return !origin.lines.empty() && origin.lines[0] == sheet.line(0).identity;
}

Origin origin(const clsEstData &sheet, int first)
{
    Origin now{.first = first};
    for (int line = 0; line <= sheet.numEnd(); ++line)
        now.lines += sheet.line(line).identity;
    return now;
}

void inserted(clsEstData &sheet, int first, int count)
{
    const Change change = [=](Named line) {
        if (!line.isAway && line.number >= first)
            line.number += count;
        return line;
    };
    follow(sheet, [&](int line) { return Outdated{line < first ? line : line - count, change}; });
}

void removed(clsEstData &sheet, const Origin &before, int count)
{
    const int first = before.first;
    const Change change = [&](Named line) {
        if (line.isAway || line.number < first)
            return line;
        if (line.number < first + count)
            return Named{before.lines[line.number], true, line.isRelative};
        line.number -= count;
        return line;
    };
    follow(sheet, [&](int line) { return Outdated{line < first ? line : line + count, change}; });
}

std::vector<bool> areBack(const clsEstData &sheet, const Origin &origin, int count)
{
    std::vector<bool> result(size_t(count), false);
    if (!isHome(sheet, origin))
        return result;
    const QHash<int, int> numbers = numbersOf(sheet);
    for (int each = 0; each < count; ++each)
        result[size_t(each)] = !numbers.contains(origin.lines[origin.first + each]);
    return result;
}

void arrived(clsEstData &sheet, const Origin &origin, int first, int count)
{
    std::vector<bool> isBack = areBack(sheet, origin, count); // The others are copies.
    const bool isKnown = !origin.lines.empty();
    QHash<int, int> numbers = numbersOf(sheet);
    for (int line = first; isKnown && line < first + count; ++line)
        if (const int identity = origin.lines[origin.first + line - first]; !numbers.contains(identity)) {
            numbers.insert(identity, line);
            sheet.raw().identity(line) = identity;
            isBack[size_t(line - first)] = isBack[size_t(line - first)] || origin.areMoved;
        }

    const Change stayed = [&](Named line) { return line.isAway ? found(numbers, line.number, line.isRelative) : line; };
    const Change back = [&](Named line) {
        const bool wasThere = !line.isAway && line.number < int(origin.lines.size());
        return wasThere ? found(numbers, origin.lines[line.number], line.isRelative) : stayed(line);
    };
    const Change copied = [&](Named line) {
        if (line.isRelative && !line.isAway)
            return line;
        const int place = line.number - origin.first;
        if (isKnown && !line.isAway && place >= 0 && place < count)
            return Named{first + place, false, true}; // It was copied too.
        if (isHome(sheet, origin))
            return back(line);
        const bool isNew = isKnown && !line.isAway && line.number >= first && line.number < first + count;
        return isNew ? Named() : stayed(line); // Another line had that number where it comes from.
    };
    follow(sheet, [&](int line) {
        if (line < first || line >= first + count)
            return Outdated{line, stayed};
        if (isBack[size_t(line - first)])
            return Outdated{origin.first + line - first, back};
        return Outdated{line, copied};
    });
}

std::vector<int> placesNow(const clsEstData &sheet, const Origin &origin)
{
    const QHash<int, int> numbers = numbersOf(sheet);
    std::vector<int> places(1);
    for (int line = 1; line < int(origin.lines.size()); ++line)
        places.push_back(numbers.value(origin.lines[line]));
    return places;
}

void follow(SideCells &cells, int line, const Origin &origin, const std::vector<int> &placesNow)
{
    rename(cells, {line, placesNow[size_t(line)]}, [&](Named named) {
        if (named.isAway || named.number >= int(placesNow.size()))
            return named;
        const int now = placesNow[size_t(named.number)];
        return Named{now > 0 ? now : origin.lines[named.number], now == 0, named.isRelative};
    });
}

std::optional<int> place(const clsEstData &sheet, const Origin &origin, int count)
{
    const QHash<int, int> numbers = numbersOf(sheet);
    int above = 0;
    for (int line = origin.first - 1; line > 0 && above == 0; --line)
        above = numbers.value(origin.lines[line]);
    const int below = nextOf(numbers, origin, origin.first + count - 1);
    if (above > 0 && (below == 0 || above < below))
        return above + 1;
    if (above == 0 && (below > 0 || origin.first == 1))
        return std::max(below, 1);
    return {};
}

bool replaces(clsEstData &sheet, int line, const Origin &removed)
{
    const int identity = removed.lines[removed.first];
    const QHash<int, int> numbers = numbersOf(sheet);
    if (!isHome(sheet, removed) || numbers.contains(identity))
        return false;
    const auto isLine = [=](Named named) { return !named.isAway && named.number == line; };
    for (int reader = 1; reader <= sheet.numEnd(); ++reader)
        if (namesAny(sheet, reader, isLine)) // It is another one that was there before.
            return false;
    int next = nextOf(numbers, removed, removed.first);
    if (next == 0)
        next = sheet.numEnd() + 1;
    for (int between = std::min(line + 1, next); between < std::max(line, next); ++between)
        if (!sheet.isBlank(between) && !isNew(sheet, between, removed))
            return false;
    takePlace(sheet, line, identity);
    return true;
}

void takePlace(clsEstData &sheet, int line, int identity)
{
    sheet.raw().identity(line) = identity;
    const Change change = [&](Named named) {
        return named.isAway && named.number == identity ? Named{line, false, named.isRelative} : named;
    };
    follow(sheet, [&](int each) { return Outdated{each, change}; });
}

std::optional<int> successor(const clsEstData &sheet, const Origin &removed)
{
    const std::optional<int> there = areBack(sheet, removed, 1)[0] ? place(sheet, removed, 1) : std::nullopt;
    const auto readsOthers = [&](int each) { // Such a fee may be the very one that lacks the line.
        return Formula::refers(sheet.price(each, Side::Estimate)) || Formula::refers(sheet.peace(each, Side::Estimate));
    };
    int line = there.value_or(sheet.numEnd() + 1);
    while (there && line > 1 && isNew(sheet, line - 1, removed))
        --line;
    for (; line <= sheet.numEnd() && isNew(sheet, line, removed); ++line)
        if (sheet.kind(line).takesFigures() && sheet.LTotal(line, Side::Estimate) && !readsOthers(line))
            return line;
    return {};
}

std::vector<bool> areNamed(const clsEstData &sheet, int first, int count)
{
    std::vector<bool> result(size_t(count), false);
    const auto note = [&](Named line) {
        if (!line.isAway && line.number >= first && line.number < first + count)
            result[size_t(line.number - first)] = true;
        return false;
    };
    for (int reader = 1; reader <= sheet.numEnd(); ++reader)
        if (reader < first || reader >= first + count)
            (void)namesAny(sheet, reader, note);
    return result;
}

void loosen(SideCells &cells, int line, int first, int last)
{
    rename(cells, {line, line}, [=](Named named) {
        if (!named.isAway && named.number >= first && named.number <= last)
            named.isRelative = true;
        return named;
    });
}

bool namesOthers(const SideCells &cells, int line, int first, int last)
{
    return anyName(cells, line,
                   [=](Named named) { return named.isAway || named.number < first || named.number > last; });
}

bool namesAway(const clsEstData &sheet, int line)
{
    const auto isAway = [&](Named named) { return named.isAway || named.number < 1 || named.number > sheet.numEnd(); };
    return namesAny(sheet, line, isAway);
}

}
