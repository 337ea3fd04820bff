#include "written_figure.h"

#include "platform/values/value.h"
#include "shell/text/plain_number.h"

#include <QRegularExpression>

std::optional<Money> figureIn(const QString &cell)
{
    constexpr int decimals = 4;
    static const QRegularExpression nothing(R"(^[\s\\¥￥]*[-－−–—―‐ー]+\s*$)");
    if (nothing.match(cell).hasMatch())
        return Money();
    static const QRegularExpression old(R"(^[(（][\d.,]+[)）]\s+(?=\S)|(?<=\S)\s+[(（][\d.,]+[)）]$)"); // "(120) 130"
    const bool isShare = cell.endsWith(u'%') || cell.endsWith(u'％');
    QString plain = basQuillon::plainNumber(QString(isShare ? cell.chopped(1) : cell).remove(old)).value_or(QString());
    if (const qsizetype point = plain.indexOf(u'.'); point >= 0 && !plain.contains(u'e', Qt::CaseInsensitive))
        plain.truncate(point + 1 + decimals);
    const auto number = toMoney(plain);
    return number && isShare ? *number / 100 : number;
}

std::optional<CountedUnit> countedUnitIn(const QString &cell)
{
    static const QRegularExpression both(R"(^([\d.,．，]+|一(?=式)) *((?!円)[\p{L}\p{So}%％].*)$)",
                                         QRegularExpression::UseUnicodePropertiesOption);
    const auto match = both.match(cell);
    if (!match.hasMatch())
        return {};
    return CountedUnit{match.captured(1).replace(u'一', u'1'), match.captured(2)};
}
