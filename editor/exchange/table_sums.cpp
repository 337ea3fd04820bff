#include "table_sums.h"

#include <algorithm>
#include <QRegularExpression>

// The level of the subtotal that is called so, or 0.
static int levelNamed(const QString &name)
{
    static const QRegularExpression sum(
        R"((?:([小中大合総])|^|工事|費|価格|[^設時会統][\s　]|[）)])[\s　]*計[\s　]*(?:[(（\[].*|[\dA-ZＡ-Ｚ①-⑳]{0,2})$)");
    const auto match = sum.match(name);
    if (!match.hasMatch())
        return 0;
    const QString size = match.captured(1);
    return size == "大" || size == "総" ? 3 : size == "中" || size == "合" ? 2 : 1;
}

bool namesCosts(const QString &name)
{
    static const QRegularExpression blank(R"(\s)");
    static const QStringList names{"直接工事費", "純工事費", "工事原価",   "工事価格",
                                   "本工事費",   "総工事費", "請負工事費", "請負代金額"};
    return names.contains(QString(name).remove(blank));
}

bool namesSum(const QString &name)
{
    return levelNamed(name) > 0 || namesCosts(name);
}

bool isRounded(Money shown, Money sum, qsizetype amounts)
{
    return abs(shown - sum) * 2 <= amounts + 1;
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
    if (!amount)
        return levelNamed(name) > 0;
    if (!namesSum(name))
        return false;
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
