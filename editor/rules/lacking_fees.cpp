#include "lacking_fees.h"

#include "document/data/clsEstimate.h"
#include "document/view/shown_name.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

static bool isBlank(const clsEstData &sheet, int line, DataColumn column)
{
    return basQuillon::IsBlankZero(sheet.Data(line, column, Side::Estimate));
}

// A part in which nothing is counted needs no fee.
static bool isCounted(const clsEstData &sheet, int part)
{
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (!isBlank(sheet, line, {DataColumn::Amount, part}))
            return true;
    return false;
}

static QStringList partsWithout(const clsEstData &sheet, int line)
{
    QStringList lacking;
    bool isGiven = false;
    for (int part = 1; part <= sheet.Bnum; ++part)
        if (!isBlank(sheet, line, {DataColumn::Price, part}))
            isGiven = true;
        else if (isCounted(sheet, part))
            lacking += sheet.bttl(part);
    return isGiven ? lacking : QStringList();
}

QString lackingFees(const std::vector<clsEstData *> &sheets)
{
    QStringList found;
    for (const clsEstData *sheet : sheets)
        for (int line = 1; line <= sheet->numEnd() && sheet->Bnum > 0; ++line) {
            const bool isFee = sheet->isPercentage(line, Side::Estimate) && !sheet->isPricedBelow(line) &&
                               !basQuillon::IsBlankZero(sheet->peace(line, Side::Estimate));
            if (const QStringList lacking = isFee ? partsWithout(*sheet, line) : QStringList(); !lacking.isEmpty())
                found += QString("%1行目　%2：%3")
                             .arg(line)
                             .arg(shownName(*sheet, line, Side::Estimate), basQuillon::firstOf(lacking).join(u'、'));
        }
    return found.isEmpty() ? QString()
                           : "「％」の行に、単価のない部位があります。そこでは、この行の金額が入りません。\r" +
                                 basQuillon::firstOf(found).join(u'\r');
}
