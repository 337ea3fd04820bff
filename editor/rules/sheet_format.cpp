#include "sheet_format.h"

#include "document/data/attribute_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/english.h"
#include "shell/text/change_account.h"
#include "shell/text/number_format.h"

#include <algorithm>

using AttributeText::completed;

namespace SheetFormat {

namespace {

constexpr int figures = 3; // A code of decimals tells of quantity, price and amount.

bool isSettled(const clsEstData &sheet)
{
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (sheet.hasSheetBelow(line) || !basQuillon::IsBlankZero(sheet.price(line, Side::Estimate)) ||
            !basQuillon::IsBlankZero(sheet.price(line, Side::Cost)))
            return true;
    return sheet.isBelowPartHead() || sheet.numEnd() > sheet.mostParts();
}

// Without a lump-sum unit all parts have one price, and those of such an item follow from its sheet.
bool needsLumpSum(const clsEstData &sheet, int line)
{
    const auto differs = [&](Side side) {
        const std::vector<PartCells> &parts = sheet.line(line).side[side].parts;
        return std::ranges::any_of(parts, [&](const PartCells &part) { return part.price != parts[0].price; });
    };
    return sheet.isPricedBelow(line) && sheet.isLumpSum(line, Side::Estimate) &&
           std::ranges::any_of(bothSides, differs);
}

// A line that counts in the word as in a unit of its own would lose it.
bool losesUnit(const clsEstData &sheet, int line, UnitTranslation &units)
{
    BySide<SideCells> cells = sheet.line(line).side;
    const QString unit = cells.estimate.unit;
    units.translate(cells);
    return !unit.isEmpty() && cells.estimate.unit.isEmpty();
}

bool canTake(const std::vector<clsEstData *> &sheets, const UnitWords &now, const UnitWords &words)
{
    const bool dropsLumpSums = words.lumpSum.isEmpty() && !now.lumpSum.isEmpty();
    for (const clsEstData *sheet : sheets) {
        UnitTranslation units(now, words);
        for (int line = 1; line <= sheet->numEnd(); ++line)
            if (losesUnit(*sheet, line, units) || (dropsLumpSums && needsLumpSum(*sheet, line)))
                return false;
    }
    return true;
}

void takeWords(clsEstimate &document, const UnitWords &wanted)
{
    const auto refuse = [&](const QString &why) { document.messages->tell(why, "書式設定"); };
    const UnitWords now = document.flags.words();
    if (wanted == now)
        return;
    const auto sheets = document.allSheets();
    if (!sheets)
        return refuse("読み込めない明細書があるため、単位「式」「〃」の指定は変更できません");
    UnitWords words = now;
    for (const auto word : {&UnitWords::lumpSum, &UnitWords::ditto}) {
        UnitWords next = words;
        next.*word = wanted.*word;
        if (canTake(*sheets, now, next))
            words = next;
        else if ((wanted.*word).isEmpty())
            refuse("部位ごとに金額の違う下位項があるため、単位「式」の指定はなくせません");
        else
            refuse("「" + wanted.*word + "」は明細書の単位に使われているため、「式」や「〃」の代わりにはできません");
    }
    document.takeWords(words);
}

void setDocument(clsEstimate &document, const FormatSettings &before, const FormatSettings &settings)
{
    DocumentFlags &flags = document.flags;
    flags.ColFix = settings.ColFix;
    if (!settings.mEnglish)
        flags.mEnglish = false;
    else if (!flags.mEnglish)
        beginEnglish(document);
    flags.FaceDirty = true;
    takeWords(document, {settings.SetUnit, settings.SameUnit});
    document.layout.fixed = {settings.documentDecimals, settings.autoCostQuantity};
    if (settings.autoCostQuantity != before.autoCostQuantity)
        document.cover.entry.autoCostQuantity = settings.autoCostQuantity;
    document.cover.entry.priceLine = settings.priceLine;
    document.layout.ColFore = settings.ColFore;
    document.layout.ColBack = settings.ColBack;
    if (document.ex == 0)
        return;
    flags.TopAbc = settings.TopAbc;
    flags.NumberSkip = settings.NumberSkip;
    document.tree.TreeNumbering();
}

// With a common format the boxes have shown the member's standard, of which only what was typed over is meant here.
QString withChanges(const QString &own, const QString &shown, const QString &typed)
{
    QString changed = completed(own);
    const QString now = completed(typed);
    for (int place = 0; place < figures; ++place)
        if (now[place] != shown[place])
            changed[place] = now[place];
    return changed;
}

// The file keeps one code for the document and its breakdown, so a change of either is a change of both.
void setDecimals(clsEstData &sheet, const FormatSettings &before, const FormatSettings &settings)
{
    clsEstimate &document = *sheet.father;
    const int level = sheet.mLebel();
    for (const Side side : bothSides) {
        QString &ofDocument = document.cover.entry.decimals[side];
        const QString had = completed(ofDocument);
        const QString &shown = before.sheetDecimals[side], &typed = settings.sheetDecimals[side];
        ofDocument = withChanges(had, before.documentDecimals[side], settings.documentDecimals[side]);
        if (sheet.id == 0)
            ofDocument = withChanges(ofDocument, shown, typed);
        sheet.hPriod(level, side, withChanges(sheet.hPriod(level, side), shown, typed));
        if (ofDocument != had)
            document.estm(0).hPriod(0, side, ofDocument);
    }
}

void makePartHead(clsEstData &sheet)
{
    clsEstimate &document = *sheet.father;
    const auto quantity = [&](int line) { return basQuillon::ToCurrency(sheet.ePEACE(line, Side::Estimate)); };
    ToldRows counted;
    for (int line = 1; line <= sheet.numEnd(); ++line) {
        const Money before = quantity(line);
        const QString unit = sheet.fUnit(line, Side::Estimate);
        sheet.MidleTotal(line, 0);
        sheet.Unit(line, Side::Estimate, document.flags.SetUnit);
        sheet.Unit(line, Side::Cost, sheet.SetSameUnit(line, Side::Cost));
        if (before && before != quantity(line))
            counted.add(sheet.Name(line, Side::Estimate), generalText(before) + unit);
    }
    if (!counted.isEmpty())
        document.messages->tell(counted.below("部位は一つずつ数えます。次の%1行の数量は 1 になりました。"), "書式設定");
    sheet.hBui(PartMark::Head);
    if (const int item = document.tree.TreeLookup(sheet.id); item >= 0)
        document.tree.expand(item);
}

void makeOrdinary(clsEstData &sheet)
{
    sheet.hBui({});
    sheet.father->tree.TreeDel(sheet.id, 1, sheet.numEnd());
}

void switchParts(clsEstData &sheet, bool wanted)
{
    if (wanted && !sheet.isPartHead() && !isSettled(sheet))
        makePartHead(sheet);
    else if (!wanted && sheet.isPartHead() && !sheet.hasSheetBelow(1))
        makeOrdinary(sheet);
    else
        return;
    sheet.dirty = true;
    sheet.father->rack.forgetSheet(sheet.id); // Its deleted lines are of the other kind.
}

void setWidths(clsEstData &sheet, const FormatSettings &settings)
{
    for (int slot = 0; const int width : settings.widths)
        sheet.colW(slot++, width);
}

}

bool entersCostQuantities(const clsEstimate &document)
{
    return document.flags.ColFix ? document.layout.fixed.autoCostQuantity : document.cover.entry.autoCostQuantity;
}

FormatSettings read(const clsEstData &sheet)
{
    const clsEstimate &document = *sheet.father;
    const DocumentFlags &flags = document.flags;
    const Cover &cover = document.cover;
    const int level = sheet.mLebel();
    FormatSettings settings{
        .estTitle = flags.estTitle,
        .ex = document.ex,
        .shown = level == 0 ? FormatSettings::Shown::Breakdown : FormatSettings::Shown::Detail,
        .partsSettled = isSettled(sheet),
        .ColFix = flags.ColFix,
        .ColFore = document.layout.ColFore,
        .ColBack = document.layout.ColBack,
        .SetUnit = flags.SetUnit,
        .SameUnit = flags.SameUnit,
        .priceLine = std::clamp(cover.entry.priceLine, 1, 3),
        .autoCostQuantity = entersCostQuantities(document),
        .TopAbc = flags.TopAbc,
        .NumberSkip = flags.NumberSkip,
        .mEnglish = flags.mEnglish,
        .parts = sheet.isPartHead() || sheet.isBelowPartHead(),
        .interLock = !sheet.hCut(level),
        .printing = FormatSettings::Printing(std::clamp(sheet.hPrint(level), 0, 2)),
    };
    for (const Side side : bothSides) {
        const QString &fixed = document.layout.fixed.decimals[side];
        settings.documentDecimals[side] = completed(flags.ColFix ? fixed : cover.entry.decimals[side]);
        settings.sheetDecimals[side] = completed(flags.ColFix ? fixed : sheet.hPriod(level, side));
    }
    for (int slot = 0; int &width : settings.widths)
        width = sheet.colW(slot++);
    return settings;
}

void apply(clsEstData &sheet, const FormatSettings &settings)
{
    clsEstimate &document = *sheet.father;
    const FormatSettings before = read(sheet);
    setDocument(document, before, settings);
    const bool isCommon = before.ColFix && settings.ColFix; // Then nobody could type any.
    if (!isCommon)
        setDecimals(sheet, before, settings);
    setWidths(sheet, settings);
    if (document.ex > 0) {
        sheet.hCut(sheet.mLebel(), !settings.interLock);
        sheet.hPrint(sheet.mLebel(), int(settings.printing));
        switchParts(sheet, settings.parts);
        document.keepHeader(sheet.id);
    }
    if (settings.ColFix)
        for (clsEstData &each : document.sheetsInMemory())
            setWidths(each, settings);

    // The decimals of the amount decide whether it is cut to whole yen.
    const bool changesDecimals = !isCommon && (settings.documentDecimals != before.documentDecimals ||
                                               settings.sheetDecimals != before.sheetDecimals);
    const bool changesSums = (settings.interLock && !before.interLock) || changesDecimals;
    if (!changesSums)
        return;
    document.Account();
}

}
