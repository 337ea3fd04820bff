#include "typed_sum.h"

#include "editor/exchange/table_words.h"
#include "shell/text/plain_number.h"

#include <algorithm>

using basQuillon::toldAmount;

QString takeTypedSum(clsEstimate &document, int id, int line)
{
    clsEstData &sheet = document.estm(id);
    const QString name = sheet.Name(line, Side::Estimate);
    const Money typed = sheet.LTotal(line, Side::Estimate);
    const int own = levelNamedBy(name);
    const bool isOnce =
        sheet.peace(line, Side::Estimate) == Value(Money(1)) && !sheet.price(line, Side::Estimate).isText();
    if (own == 0 || !typed || !isOnce || document.ex == 0 || sheet.Bnum > 0 || sheet.isPartHead() ||
        sheet.hasSheetBelow(line) || sheet.LTotal(line, Side::Cost))
        return {};
    const auto isTyped = [&](int level) { return sheet.sumAbove(line, level, Side::Estimate) == typed; };
    const std::array levels{own, 1, 2, 3};
    const auto level = std::ranges::find_if(levels, isTyped);
    if (level == levels.end()) {
        const Money above = sheet.sumAbove(line, own, Side::Estimate);
        return above ? QString("「%1」は %2円ですが、上の行の合計は %3円です")
                           .arg(name, toldAmount(typed), toldAmount(above))
                     : QString();
    }
    for (const Side side : bothSides) {
        sheet.Unit(line, side, {});
        sheet.peace(line, side, Money());
        sheet.price(line, side, Money());
    }
    document.rack.setKind(id, line, *level);
    return QString("「%1」を、上の行を合計する小計行にしました。元に戻すには Ctrl+Z を押します").arg(name);
}
