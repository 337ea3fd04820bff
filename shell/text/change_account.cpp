#include "change_account.h"

#include "plain_number.h"

using basQuillon::toldAmount;

void ToldRows::add(const QString &name, const QString &figure)
{
    constexpr int most = 8;
    if (++count <= most)
        rows += QString("　%1　%2").arg(name.isEmpty() ? "（名称なし）" : name, figure);
}

QString ToldRows::below(const QString &sentence) const
{
    if (isEmpty())
        return {};
    QStringList lines{sentence.arg(count)};
    lines += rows;
    if (count > rows.size())
        lines += QString("　ほか %1 件").arg(count - rows.size());
    return lines.join(u'\r');
}

void ChangeAccount::sum(const QString &name, Money before, Money after)
{
    if (before != after)
        sums += name + ' ' + toldAmount(before) + " → " + toldAmount(after);
}

QString ChangeAccount::left() const
{
    const QString rows = staying.below(rest);
    return advice.isEmpty() ? rows : rows + "\r\r" + advice;
}

QString ChangeAccount::done(const QString &sentence) const
{
    return (lines > 0 ? sentence.arg(lines) : QString()) + remarks + sums.join(u'　');
}
