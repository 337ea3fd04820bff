// Documents to be printed. Every line is called by its path, "L3-2", and its English name is "E3-2".
#pragma once

#include "document/data/clsEstimate.h"

#include <random>

// Prices end in 0 and costs in 7, and quantities are odd and no multiples of 5: a cost shows in its last digit.
inline void fillLine(clsEstData &sheet, int line, const QString &path, int quantity, int price)
{
    sheet.Name(line, Side::Estimate, "L" + path);
    sheet.Name(line, Side::Cost, "E" + path);
    sheet.Unit(line, Side::Estimate, line > 1 && sheet.fUnit(line - 1, Side::Estimate) == "本" ? "〃" : "本");
    sheet.Unit(line, Side::Cost, "〃");
    for (const Side side : bothSides) {
        sheet.peace(line, side, quantity);
        sheet.price(line, side, side == Side::Estimate ? price * 10 : price / 2 * 10 + 7);
    }
}

inline clsEstData &addSheet(clsEstimate &document, clsEstData &above, int line, const QString &path)
{
    above.Name(line, Side::Estimate, "L" + path);
    above.Name(line, Side::Cost, "E" + path);
    above.Unit(line, Side::Estimate, "式");
    above.Unit(line, Side::Cost, "式");
    return document.estm(document.ItemPush(above.id, line));
}

// As many lines on each level as the list says.
inline void fillEvenly(clsEstimate &document, clsEstData &sheet, const QList<int> &lines, const QString &path = {})
{
    for (int line = 1; line <= lines.first(); ++line) {
        const QString own = path + QString::number(line);
        if (lines.size() == 1)
            fillLine(sheet, line, own, 3, 100 + line);
        else
            fillEvenly(document, addSheet(document, sheet, line, own), lines.mid(1), own + '-');
    }
}

inline void fillAtRandom(clsEstimate &document, clsEstData &sheet, std::mt19937 &random, const QString &path = {})
{
    const auto upTo = [&](int most) { return std::uniform_int_distribution(0, most)(random); };
    const int lines = sheet.mLebel() == 0 ? 2 + upTo(3) : 1 + upTo(upTo(3) ? 5 : 40);
    for (int line = 1; line <= lines; ++line) {
        const QString own = path + QString::number(line);
        if (sheet.mLebel() == 0 || (sheet.mLebel() < 3 && upTo(9) == 0)) {
            fillAtRandom(document, addSheet(document, sheet, line, own), random, own + '-');
            if (upTo(1)) // Whoever sells three flats may have bought seven.
                for (const Side side : bothSides) {
                    sheet.Unit(line, side, "戸");
                    sheet.peace(line, side, side == Side::Estimate ? 3 : 7);
                }
            sheet.LPrint(line, upTo(4) == 0 ? 1 : 0);
        }
        else if (upTo(9) == 0) { // a heading
            sheet.Name(line, Side::Estimate, "L" + own);
            sheet.Name(line, Side::Cost, "E" + own);
        }
        else {
            fillLine(sheet, line, own, std::array{1, 3, 7, 19}[size_t(upTo(3))], 2 + upTo(900));
            if (upTo(4) == 0) // free for the customer, or without costs
                sheet.Data(line, {upTo(1) ? DataColumn::Quantity : DataColumn::Price}, Side(upTo(1)), 0);
        }
        if (upTo(3) == 0)
            sheet.Name(line, Side::Estimate, "L" + own + " " + QString(upTo(60), u'壁'));
        sheet.Form(line, Side::Estimate, QString(upTo(1) * upTo(30), u'内'));
        sheet.Note(line, Side::Estimate, QString(upTo(1) * upTo(12), u'備'));
    }
}
