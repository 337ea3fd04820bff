#include "rates.h"

#include "document/data/clsEstimate.h"
#include "document/data/formula.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <cmath>

__extension__ typedef __int128 Wide;

namespace basEstimate {

static Money rate()
{
    return basQuillon::ToCurrency(company.RateTable.value(0));
}

bool hasRate()
{
    return bool(rate());
}

// The rule: a digit, what it counts (">" significant digits, "." places before the point, else behind it), the way.
Money round(Money value)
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
        place = int(std::floor(std::log(std::abs(value.number())) / ln10)) - digit + 1;
    else if (kind == u'.')
        place = Money(std::pow(10.0, digit)) > value ? 0 : digit;
    if (place <= -4)
        return kind == u'>' ? trunc(value) : value;
    Wide step = 1;
    for (int power = -4; power < place; ++power)
        step *= 10;
    Wide whole = value.raw() / step, rest = value.raw() % step;
    if (rest < 0)
        --whole, rest += step;
    const int push = way == u'U' ? 9999 : way == u'X' ? 5000 : 1000; // ten-thousandths of a step
    if (rest * 10000 + push * step >= 10000 * step)
        ++whole;
    const Money result = Money::ofRaw(qint64(whole * step));
    return kind == u'>' ? trunc(result) : result;
}

Money Chex(Money value, QChar operation)
{
    const OnError skip{Answer::Next};
    if (!value)
        return value;
    if (operation == u'\\')
        return {};
    const Money percent = rate();
    if (!percent)
        return value;
    return round(operation == u'*' ? value * percent / 100 : operation == u'/' ? value * 100 / percent : value);
}

Money atMargin(Money amount, Side of, Money percent)
{
    const Money share = 100 - percent;
    return of == Side::Cost ? amount * 100 / share : amount * share / 100;
}

static Money figure(const clsEstData &sheet, int line, DataColumn column, Side side)
{
    return Formula(sheet).figure(line, column, side);
}

// A figure that refers to others follows them, and would be rated twice.
static void apply(clsEstData &sheet, int line, DataColumn column, Side side, QChar operation)
{
    const Money value = figure(sheet, line, column, side);
    const bool follows = Formula::refers(sheet.Data(line, column, side));
    if (column.kind == DataColumn::Quantity && sheet.isLumpSum(line, side))
        sheet.Data(line, column, side, 1);
    else if (operation == u'\\' ? value || follows : value && !follows)
        sheet.Data(line, column, side, Chex(value, operation));
}

// A line without a price keeps its costs, and if these count in a unit of their own, their quantity as well.
static void copyToCosts(clsEstData &sheet, int line, QChar operation)
{
    const auto given = [&](DataColumn column) { return sheet.Data(line, column, Side::Estimate); };
    const auto isGiven = [&](DataColumn column) {
        return figure(sheet, line, column, Side::Estimate) || Formula::refers(given(column));
    };
    const auto prices = sheet.valueColumns(line, Side::Estimate, DataColumn::Price);
    const bool isPriced = std::ranges::any_of(prices, isGiven);
    const QString unit = sheet.fUnit(line, Side::Estimate);
    if (!isPriced && !sheet.Unit(line, Side::Cost).isEmpty() && sheet.fUnit(line, Side::Cost) != unit)
        return;
    if (!unit.isEmpty())
        sheet.Unit(line, Side::Cost, sheet.SetSameUnit(line, Side::Cost));
    for (const DataColumn column : sheet.valueColumns(line, Side::Estimate, DataColumn::Quantity))
        if (isGiven(column))
            sheet.Data(line, column, Side::Cost, given(column));
    for (const DataColumn column : prices)
        if (isGiven(column) && !sheet.isPricedBelow(line)) {
            sheet.Data(line, column, Side::Cost, given(column));
            apply(sheet, line, column, Side::Cost, operation);
        }
}

static void changeSheet(clsEstimate &document, const RatePlace &place, DataColumn column, QChar operation, bool copy)
{
    clsEstData &sheet = document.estm(place.sheet);
    const int first = std::max(place.first, 1), last = std::min(place.last, sheet.numEnd());
    if (last < first)
        return;
    const clsEstMdi &view = document.Ewn(place.panel);
    document.history.UndoPush({.sheet = place.sheet,
                               .line = first,
                               .count = last - first + 1,
                               .column = column,
                               .side = place.side,
                               .panel = place.panel,
                               .row = view.DBrow,
                               .col = view.DBcol,
                               .Bpos = view.Bpos,
                               .Bdsp = view.Bdsp});
    for (int line = first; line <= last; ++line)
        if (copy)
            copyToCosts(sheet, line, operation);
        else if (column.kind != DataColumn::Price || !sheet.isPricedBelow(line))
            apply(sheet, line, column, place.side, operation);
    document.panels->sheetChanged(place.sheet);
}

void AllCherge(clsEstimate &document, const QString &code, RatePlace place)
{
    const QChar operation = code.isEmpty() ? QChar() : code[0];
    if (!hasRate() && operation != u'\\') {
        document.messages->tell("掛け率の設定がされていません", "掛け率", Messages::Critical);
        return;
    }
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold) {
        document.messages->tell("保存中に付き変更できません", "掛け率", Messages::Critical);
        return;
    }
    const bool copy = code.mid(2, 1) == "C", whole = code.size() > 1 && code[1] != u'T';
    if (copy)
        place.side = Side::Cost;
    DataColumn column = place.column;
    if (column.kind == DataColumn::Amount)
        column.kind = DataColumn::Price;
    if (!copy && column.kind != DataColumn::Quantity && column.kind != DataColumn::Price)
        return;
    if (!whole) {
        changeSheet(document, place, column, operation, copy);
    }
    else {
        document.Account([&](clsEstData &sheet, int line, Side side, const std::vector<Money> &) {
            if (copy && side == Side::Estimate) // The line's costs are counted next.
                copyToCosts(sheet, line, operation);
            if (copy || side != place.side || (column.kind == DataColumn::Price && sheet.isPricedBelow(line)))
                return;
            for (const DataColumn each : sheet.valueColumns(line, side, column.kind))
                apply(sheet, line, each, side, operation);
        });
        document.history.clear();
    }
    document.flags.FaceDirty = true;
}

void accPush(clsEstimate &document, int above, int line, double margin)
{
    const OnError skip{Answer::Next};
    const int id = document.LinePush(above, line);
    if (id < 1 || Money(margin) == 100)
        return;
    document.history.clear();
    clsEstData &sheet = document.estm(id);
    for (int each = 1; each <= sheet.numEnd(); ++each) {
        if (!sheet.Style(each, Side::Estimate).isEmpty() && !sheet.hCut(sheet.mLebel())) {
            accPush(document, id, each, margin);
            continue;
        }
        sheet.completeUnit(each, Side::Cost);
        const Side from = sheet.LTotal(each, Side::Cost) ? Side::Cost : Side::Estimate, to = other(from);
        if (Formula::refers(sheet.price(each, to))) // It follows the lines that it is made from.
            continue;
        if (!sheet.ePEACE(each, to).money())
            sheet.peace(each, to, sheet.ePEACE(each, from));
        const Money quantity = sheet.ePEACE(each, to).money(), amount = sheet.LTotal(each, from);
        if (!quantity)
            continue;
        const Money worth = atMargin(amount, from, Money(margin));
        sheet.price(each, to, round(sheet.isPercentage(each, to) ? worth * 100 / quantity : worth / quantity));
    }
}

}
