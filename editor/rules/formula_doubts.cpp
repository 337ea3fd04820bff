#include "formula_doubts.h"

#include "document/data/clsEstimate.h"
#include "document/data/formula.h"
#include "document/view/shown_name.h"
#include "shell/text/text_parts.h"

#include <functional>

namespace FormulaDoubts {

using IsDoubtful = std::function<bool(const clsEstData &, int line)>;

static bool isUnreadable(const clsEstData &sheet, int line)
{
    for (const Side side : bothSides)
        for (int number = 0; number < DataColumn::count(sheet.Bnum); ++number) {
            const DataColumn column = DataColumn::ofNumber(number);
            const bool calculates = column.kind == DataColumn::Quantity || column.kind == DataColumn::Price ||
                                    column.kind == DataColumn::Note;
            if (calculates && !Formula::unreadable(sheet.Data(line, column, side)).isEmpty())
                return true;
        }
    return false;
}

static QStringList linesOf(const std::vector<clsEstData *> &sheets, const IsDoubtful &isDoubtful)
{
    QStringList found;
    for (const clsEstData *sheet : sheets)
        for (int line = 1; line <= sheet->numEnd(); ++line)
            if (isDoubtful(*sheet, line))
                found += QString("%1 %2行目　%3")
                             .arg(sheet->hTitle(sheet->mLebel(), Side::Estimate))
                             .arg(line)
                             .arg(shownName(*sheet, line, Side::Estimate));
    return found;
}

bool readLostLines(const clsEstData &sheet)
{
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (LineReferences::namesAway(sheet, line))
            return true;
    return false;
}

QString at(const QString &formula)
{
    const QString unknown = Formula::unreadable(formula);
    if (unknown.isEmpty())
        return {};
    if (unknown.endsWith(u'%'))
        return "計算式に「" + unknown + "」は使えません。10% は 0.1 と打ってください";
    return "計算式の「" + unknown +
           "」はわかりません。1行目の金額は =RL(1,5)、上の行の合計は「書式」→「小計行」→「中計」です";
}

QString in(const std::vector<clsEstData *> &sheets)
{
    QStringList told;
    const auto tell = [&](const QString &what, const IsDoubtful &isDoubtful) {
        if (const QStringList lines = linesOf(sheets, isDoubtful); !lines.isEmpty())
            told += what + "。その行は0として計算します。\r" + basQuillon::firstOf(lines).join(u'\r');
    };
    tell("なくなった行を参照する計算式があります", LineReferences::namesAway);
    tell("読めない計算式があります", isUnreadable);
    return told.join(u'\r');
}

}
