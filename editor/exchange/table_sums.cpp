#include "table_sums.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

// Spreadsheets show rounded amounts, and the sum of the exact ones.
bool isRounded(Money shown, Money sum, qsizetype amounts)
{
    return abs(shown - sum) * 2 <= amounts + 1;
}

// 小計, 合計, "内装工事 計", but neither 設計 nor 流量計. The answer is the level of such a subtotal, or 0.
int levelNamed(const QString &name)
{
    static const QRegularExpression sum(
        R"((?:([小中大合総])|^|工事|費|価格|[^設時会統][\s　]|[）)])[\s　]*計[\s　]*(?:[(（\[].*|[\dA-ZＡ-Ｚ①-⑳]{0,2})$)");
    const auto match = sum.match(name);
    if (!match.hasMatch())
        return 0;
    const QString size = match.captured(1);
    return size == "大" || size == "総" ? 3 : size == "中" || size == "合" ? 2 : 1;
}

}

qsizetype OpenAmounts::summedUpBy(Money sum, int atLeast) const
{
    Money last;
    for (qsizetype count = 1; count <= amounts.size(); ++count) {
        last += amounts[amounts.size() - count];
        if (count >= atLeast && isRounded(last, sum, count))
            return count;
    }
    return 0;
}

void OpenAmounts::replaceLast(qsizetype count, Money sum)
{
    amounts.resize(amounts.size() - count);
    add(sum);
}

TableSums::TableSums(const clsEstData &into, int line)
{
    for (int level = 1; level <= int(levels.size()); ++level)
        levels[size_t(level) - 1].above = into.sumAbove(line, level, Side::Estimate);
    if (into.estEX() == 0 || into.isPartHead() || into.isBelowPartHead())
        return;
    int next = line;
    while (next <= into.numEnd() && !into.kind(next).showsSum())
        ++next;
    const int below = into.kind(next).sumLevel;
    highest = below > 0 && levels[size_t(below) - 1].above ? below - 1 : int(levels.size());
}

bool TableSums::isSum(const QString &name, std::optional<Money> amount)
{
    if (levelNamed(name) == 0)
        return false;
    if (!amount)
        return true;
    const qsizetype count = amounts.summedUpBy(*amount, 1);
    if (count > 0)
        amounts.replaceLast(count, *amount);
    return count > 0;
}

bool TableSums::mayBeSum(const QString &name, Money amount) const
{
    return levelNamed(name) > 0 || amounts.summedUpBy(amount, 2) > 0;
}

void TableSums::addLine(Money worth)
{
    amounts.add(worth);
    for (Open &open : levels) {
        open.here += worth;
        ++open.lines;
    }
}

void TableSums::addTax(Money tax)
{
    amounts.add(tax);
}

int TableSums::subtotalFor(const QString &name, std::optional<Money> sum)
{
    for (int level = sum ? 1 : levelNamed(name); level <= highest; ++level) {
        const Open &open = levels[size_t(level) - 1];
        if (open.lines == 0 || !isRounded(open.above + open.here, sum.value_or(open.here), open.lines))
            continue;
        std::fill_n(levels.begin(), level, Open());
        return level;
    }
    return 0;
}
