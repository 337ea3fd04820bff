#include "rates.h"

#include "document/data/clsEstimate.h"
#include "document/data/formula.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <cmath>
#include <map>

__extension__ typedef __int128 Wide;

namespace basEstimate {

static Money rate(const Company &company)
{
    return basQuillon::ToCurrency(company.RateTable.value(0));
}

bool hasRate(const Company &company)
{
    return bool(rate(company));
}

enum class Toward { Nearest, Up, Down };

// The rule: a digit, what it counts (">" significant digits without decimals, "." places before the point, else behind
// it), the way.
static Money roundTo(const Company &company, Toward toward, Money value)
{
    const QString rule = company.RateTable.value(1).text();
    const int digit = rule.isEmpty() ? -1 : rule[0].digitValue();
    const QChar kind = rule.size() > 1 ? rule[1] : u' ', way = rule.size() > 2 ? rule[2] : u' ';
    if (!value || digit < 0 || !QString("UXD").contains(way))
        return value;
    // A little more than the true value, so that what is just above a power of ten keeps one more digit.
    constexpr double ln10 = 2.30259;
    int place = -digit; // power of ten to round to
    if (kind == u'>')
        place = std::max(int(std::floor(std::log(std::abs(value.number())) / ln10)) - digit + 1, 0);
    else if (kind == u'.')
        place = Money(std::pow(10.0, digit)) > value ? 0 : digit;
    if (place <= -4)
        return value;
    Wide step = 1;
    for (int power = -4; power < place; ++power)
        step *= 10;
    Wide whole = value.raw() / step, rest = value.raw() % step;
    if (rest < 0)
        --whole, rest += step;
    const int push = way == u'U' ? 9999 : way == u'X' ? 5000 : 1000; // ten-thousandths of a step
    if (toward == Toward::Nearest ? rest * 10000 + push * step >= 10000 * step : toward == Toward::Up && rest > 0)
        ++whole;
    return Money::ofRaw(qint64(whole * step));
}

Money round(const Company &company, Money value)
{
    return roundTo(company, Toward::Nearest, value);
}

Money Chex(const Company &company, Money value, RateUse::Operation operation, DataColumn::Kind of)
{
    const OnError skip{Answer::Next};
    const Money percent = rate(company);
    if (!value || (!percent && operation != RateUse::Clear))
        return value;
    Money rated;
    switch (operation) {
    case RateUse::None: return value;
    case RateUse::Clear: return {};
    case RateUse::Multiply: rated = value * percent / 100; break;
    case RateUse::Divide: rated = value * 100 / percent; break;
    }
    return of == DataColumn::Quantity ? rated : round(company, rated);
}

QString Effect::text(bool showsCosts) const
{
    QStringList rows{QString("%1行の%2が変わります。").arg(lines).arg(figures)};
    for (const Side side : bothSides) {
        const QString name = side == Side::Estimate ? "合計" : "原価の合計";
        if (before[side] != after[side] && (side == Side::Estimate || showsCosts))
            rows += QString("%1　%2 → %3")
                        .arg(name, basQuillon::toldAmount(before[side]), basQuillon::toldAmount(after[side]));
        else if (before[side] && (side == Side::Estimate || showsCosts))
            rows += QString("%1　%2 のまま").arg(name, basQuillon::toldAmount(before[side]));
    }
    return rows.join(u'\r') + "\r\r実行しますか（Ctrl+Z で元に戻ります）";
}

// The change may fail: a sheet cannot be read, or the user has stopped it.
static bool tryOut(clsEstimate &document, const std::function<int()> &change, const Agrees &agrees)
{
    const auto totals = [&] { return BySide<Money>{document.Total(Side::Estimate), document.Total(Side::Cost)}; };
    if (!document.allSheets()) {
        document.messages->tell("データに異常があります", "掛け率", Messages::Critical);
        return false;
    }
    document.flags.Esc = false;
    document.history.keepSoFar();
    Effect effect{.before = totals()};
    effect.lines = change();
    document.followReferences();
    effect.after = totals();
    const UndoHistory::TakenBack tried = document.history.takeBack(); // The question is asked beside what it is about.
    if (document.flags.Esc || (agrees && !agrees(effect)))
        return false;
    document.history.repeat(tried);
    return true;
}

static Money figure(const clsEstData &sheet, int line, DataColumn column, Side side)
{
    return Formula(sheet).figure(line, column, side);
}

FigureOrigin originOf(const clsEstData &sheet, int line, DataColumn column, Side side)
{
    const bool isQuantity = column.kind == DataColumn::Quantity;
    if (isQuantity && sheet.isLumpSum(line, side))
        return FigureOrigin::LumpSum;
    if (!isQuantity && sheet.isPricedBelow(line))
        return FigureOrigin::SheetBelow;
    if (Formula::refers(sheet.Data(line, column, side)))
        return FigureOrigin::Formula;
    return isQuantity && sheet.isPercentage(line, side) ? FigureOrigin::Percentage : FigureOrigin::Typed;
}

enum class Outcome { Changed, Same, Stays }; // Same: there is nothing, or it comes to the same.

static Outcome apply(clsEstData &sheet, int line, DataColumn column, Side side, const FigureChange &change)
{
    const FigureOrigin origin = originOf(sheet, line, column, side);
    const bool clears = !change, follows = origin == FigureOrigin::Formula;
    if (origin == FigureOrigin::SheetBelow)
        return Outcome::Stays;
    if (origin == FigureOrigin::LumpSum) {
        sheet.Data(line, column, side, 1);
        return clears ? Outcome::Same : Outcome::Stays;
    }
    const Money value = figure(sheet, line, column, side);
    if (!value && !(clears && follows))
        return Outcome::Same;
    if (!clears && origin != FigureOrigin::Typed)
        return Outcome::Stays;
    const Money next = clears ? Money() : change(value);
    if (next == value && !follows)
        return Outcome::Same;
    sheet.Data(line, column, side, next);
    return Outcome::Changed;
}

static FigureChange rating(const Company &company, RateUse::Operation operation, DataColumn::Kind of)
{
    if (operation == RateUse::Clear)
        return {};
    return [&company, operation, of](Money value) { return Chex(company, value, operation, of); };
}

// A figure that is typed into the amount is the price.
static RatePlace within(const clsEstData &sheet, RatePlace place)
{
    if (place.column.kind == DataColumn::Amount)
        place.column.kind = DataColumn::Price;
    place.first = std::max(place.first, 1);
    place.last = std::min(place.last, sheet.numEnd());
    return place;
}

std::vector<PassedLine> changeFigures(clsEstimate &document, const RatePlace &wanted, const FigureChange &change)
{
    clsEstData &sheet = document.estm(wanted.sheet);
    const RatePlace place = within(sheet, wanted);
    if (place.first > place.last)
        return {};
    std::vector<PassedLine> passed;
    for (int line = place.first; line <= place.last; ++line) {
        const FigureOrigin origin = originOf(sheet, line, place.column, place.side);
        const bool isOfAllParts = place.column.part > 0 && origin == FigureOrigin::Percentage;
        if (isOfAllParts || apply(sheet, line, place.column, place.side, change) == Outcome::Stays)
            passed.push_back({sheet.id, line, origin});
    }
    document.panels->sheetChanged(place.sheet);
    document.flags.FaceDirty = true;
    return passed;
}

// A line without a price keeps its costs, and if these count in a unit of their own, their quantity as well.
static bool copyToCosts(const Company &company, clsEstData &sheet, int line, RateUse::Operation operation)
{
    const SideCells before = sheet.line(line).side.cost;
    const auto given = [&](DataColumn column) { return sheet.Data(line, column, Side::Estimate); };
    const auto isGiven = [&](DataColumn column) {
        return figure(sheet, line, column, Side::Estimate) || Formula::refers(given(column));
    };
    const auto prices = sheet.valueColumns(line, Side::Estimate, DataColumn::Price);
    const bool isPriced = std::ranges::any_of(prices, isGiven);
    const QString unit = sheet.fUnit(line, Side::Estimate);
    if (!isPriced && !sheet.Unit(line, Side::Cost).isEmpty() && sheet.fUnit(line, Side::Cost) != unit)
        return false;
    if (!unit.isEmpty())
        sheet.Unit(line, Side::Cost, sheet.SetSameUnit(line, Side::Cost));
    for (const DataColumn column : sheet.valueColumns(line, Side::Estimate, DataColumn::Quantity))
        if (isGiven(column))
            sheet.Data(line, column, Side::Cost, given(column));
    for (const DataColumn column : prices)
        if (isGiven(column) && !sheet.isPricedBelow(line)) {
            sheet.Data(line, column, Side::Cost, given(column));
            apply(sheet, line, column, Side::Cost, rating(company, operation, DataColumn::Price));
        }
    return sheet.line(line).side.cost != before;
}

// What makes up one unit of a line is no more of it because there are more of these units.
static bool makesUpAUnit(const clsEstData &sheet, Side side)
{
    for (const clsEstData *below = &sheet; below->Mother >= 0;) {
        const clsEstData &above = below->father->estm(below->Mother);
        const int line = below->hNum(below->mLebel());
        if (!above.isPartHead() && !above.isLumpSum(line, side) && !above.isPercentage(line, side))
            return true;
        below = &above;
    }
    return false;
}

static int changeAll(const Company &company, clsEstimate &document, const RatePlace &place, DataColumn::Kind kind,
                     const RateUse &use, std::vector<PassedLine> &passed)
{
    int changed = 0;
    std::map<int, bool> makeUpUnits; // The key is the sheet.
    const FigureChange change = rating(company, use.operation, kind);
    const auto isPassed = [&](const clsEstData &sheet) {
        if (kind == DataColumn::Price || use.operation == RateUse::Clear)
            return false;
        const auto [known, isNew] = makeUpUnits.try_emplace(sheet.id);
        if (isNew)
            known->second = makesUpAUnit(sheet, place.side);
        return known->second;
    };
    document.Account([&](clsEstData &sheet, int line, Side side, const std::vector<Money> &) {
        if (use.copiesFirst && side == Side::Estimate) // The line's costs are counted next.
            changed += copyToCosts(company, sheet, line, use.operation);
        if (use.copiesFirst || side != place.side || isPassed(sheet))
            return;
        bool differs = false;
        std::optional<FigureOrigin> staying;
        for (const DataColumn each : sheet.valueColumns(line, side, kind)) {
            const FigureOrigin origin = originOf(sheet, line, each, side);
            const Outcome outcome = apply(sheet, line, each, side, change);
            differs = differs || outcome == Outcome::Changed;
            if (outcome == Outcome::Stays)
                staying = origin;
        }
        changed += differs;
        if (staying && !differs && staying != FigureOrigin::SheetBelow) // That one follows.
            passed.push_back({sheet.id, line, *staying});
    });
    return changed;
}

std::vector<PassedLine> AllCherge(const Company &company, clsEstimate &document, const RateUse &use, RatePlace place,
                                  const Agrees &agrees)
{
    if (!hasRate(company) && use.operation != RateUse::Clear) {
        document.messages->tell("掛け率の設定がされていません", "掛け率", Messages::Critical);
        return {};
    }
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold) {
        document.messages->tell("保存中に付き変更できません", "掛け率", Messages::Critical);
        return {};
    }
    if (use.copiesFirst)
        place.side = Side::Cost;
    place = within(document.estm(place.sheet), place);
    const DataColumn::Kind kind = place.column.kind;
    if (!use.copiesFirst && kind != DataColumn::Quantity && kind != DataColumn::Price)
        return {};
    if (!use.wholeDocument && !use.copiesFirst)
        return changeFigures(document, place, rating(company, use.operation, kind));

    std::vector<PassedLine> passed;
    const auto change = [&] {
        if (use.wholeDocument)
            return changeAll(company, document, place, kind, use, passed);
        int changed = 0;
        for (int line = place.first; line <= place.last; ++line)
            changed += copyToCosts(company, document.estm(place.sheet), line, use.operation);
        return changed;
    };
    const auto agreesToColumn = [&](Effect effect) {
        if (!use.copiesFirst)
            effect.figures = kind == DataColumn::Quantity ? "数量" : "単価";
        return !agrees || agrees(effect);
    };
    if (!tryOut(document, change, agreesToColumn))
        return {};
    document.flags.FaceDirty = true;
    return passed;
}

// Margins

static Side sideSetByMargin(const clsEstData &sheet, int line, int part)
{
    const auto has = [&](DataColumn::Kind kind) { return bool(figure(sheet, line, {kind, part}, Side::Cost)); };
    return has(DataColumn::Price) || has(DataColumn::Amount) ? Side::Estimate : Side::Cost;
}

MarginObstacle marginObstacle(const clsEstData &sheet, int line, int part)
{
    const Side to = sideSetByMargin(sheet, line, part);
    const auto count = [&](Side side) { return figure(sheet, line, {DataColumn::Quantity, part}, side); };
    if (Formula::refers(sheet.Data(line, {DataColumn::Price, part}, to)))
        return MarginObstacle::FollowsOthers;
    const bool isSameUnit =
        sheet.Unit(line, Side::Cost).isEmpty() || sheet.fUnit(line, Side::Cost) == sheet.fUnit(line, Side::Estimate);
    const bool isCounted = count(other(to)) || (to == Side::Estimate && isSameUnit && count(to));
    return isCounted ? MarginObstacle::None : MarginObstacle::LacksQuantity;
}

void setMargin(const Company &company, clsEstData &sheet, int line, int part, Money percent)
{
    const Side to = sideSetByMargin(sheet, line, part), from = other(to);
    const DataColumn quantity(DataColumn::Quantity, part), price(DataColumn::Price, part);
    sheet.completeUnit(line, Side::Cost);
    for (const Side side : bothSides)
        if (!figure(sheet, line, quantity, side))
            sheet.Data(line, quantity, side, sheet.Data(line, quantity, other(side)));
    const Money count = figure(sheet, line, quantity, to);
    if (!count)
        return;
    const Money share = 100 - percent, amount = figure(sheet, line, {DataColumn::Amount, part}, from);
    const Money worth = to == Side::Estimate ? amount * 100 / share : amount * share / 100;
    // Rounding leaves no less profit than was asked for.
    sheet.Data(line, price, to,
               roundTo(company, to == Side::Estimate ? Toward::Up : Toward::Down,
                       (sheet.isPercentage(line, to) ? worth * 100 : worth) / count));
}

static int setMarginBelow(const Company &company, clsEstimate &document, int above, int line, Money percent)
{
    const int id = document.LinePush(above, line);
    int changed = 0;
    for (int each = 1; id > 0 && each <= document.estm(id).numEnd(); ++each) {
        clsEstData &sheet = document.estm(id);
        if (sheet.isPricedBelow(each)) {
            const DataColumn quantity(DataColumn::Quantity, sheet.Bpos());
            const bool isElsewhere = sheet.Bnum > 0 && !figure(sheet, each, quantity, Side::Estimate) &&
                                     !figure(sheet, each, quantity, Side::Cost);
            changed += isElsewhere ? 0 : setMarginBelow(company, document, id, each, percent);
            continue;
        }
        const DataColumn price(DataColumn::Price, sheet.Bpos());
        const auto prices = [&] {
            return std::pair(figure(sheet, each, price, Side::Estimate), figure(sheet, each, price, Side::Cost));
        };
        const auto before = prices();
        if (marginObstacle(sheet, each, price.part) == MarginObstacle::None)
            setMargin(company, sheet, each, price.part, percent);
        changed += prices() != before;
    }
    return changed;
}

bool accPush(const Company &company, clsEstimate &document, int sheet, int line, Money percent, const Agrees &agrees)
{
    const OnError skip{Answer::Next};
    const auto change = [&] {
        const int changed = setMarginBelow(company, document, sheet, line, percent);
        document.Account();
        return changed;
    };
    return percent != 100 && tryOut(document, change, agrees);
}

}
