#include "old_sheets.h"

#include "records.h"
#include "sheet_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/formula.h"
#include "platform/values/sjis.h"
#include "shell/text/old_data.h"

#include <QScopedValueRollback>

namespace {

constexpr char afterName = '\xFF', afterText = '\xFE';
constexpr qsizetype lineSize = sizeof(OldLineRecord);

// Adds as much of the text as the field has room for, and never half a character.
void append(QByteArray &field, qsizetype width, const QString &text, QByteArrayView end)
{
    field += SheetText::clean(Sjis::decode(Sjis::cut(text, width - field.size())));
    field += end;
    field.truncate(width);
}

QByteArray fieldOf(const QString &text, qsizetype width)
{
    QByteArray field;
    append(field, width, text, {&afterText, 1});
    return field;
}

QString figureOf(const char (&real)[4])
{
    return generalText(moneyOfReal(basQuillon::CVSsub(bytesOf(real))).value_or(Money()));
}

void readLine(clsEstData &sheet, int line, const OldLineRecord &record, Conversion conversion)
{
    const auto set = [&](DataColumn column, Side side, const QString &text) {
        sheet.raw().setData(line, column, side, text);
    };
    const QByteArray texts = bytesOf(record.texts);
    set(DataColumn::Name, Side::Estimate, OldSheets::textOf(texts, conversion));
    if (const qsizetype name = texts.indexOf(afterName); name >= 0) {
        set(DataColumn::Specification, Side::Estimate, OldSheets::textOf(texts.mid(name + 1), conversion));
        if (const qsizetype specification = texts.indexOf(afterText, name); specification >= 0)
            set(DataColumn::Note, Side::Estimate, OldSheets::textOf(texts.mid(specification + 1), conversion));
    }
    set(DataColumn::Unit, Side::Estimate, OldSheets::textOf(bytesOf(record.unit), conversion).trimmed());
    set(DataColumn::Unit, Side::Cost, "〃");
    for (const Side side : bothSides) {
        const auto &figures = record.figures[int(side)];
        set(DataColumn::Quantity, side, sheet.isLumpSum(line, side) ? "1" : figureOf(figures.quantity));
        set(DataColumn::Price, side, figureOf(figures.price));
    }
}

QByteArray linesOf(const clsEstData &sheet)
{
    const DocumentFlags &flags = sheet.father->flags;
    const int count = SheetText::filledLines(sheet);
    QByteArray lines(count * lineSize, 0);
    Formula values(sheet);
    QString above;
    for (int line = 1; line <= count; line++) {
        OldLineRecord record{};
        QByteArray texts;
        append(texts, sizeof record.texts, sheet.Name(line, Side::Estimate), {&afterName, 1});
        append(texts, sizeof record.texts, sheet.Form(line, Side::Estimate), {&afterText, 1});
        append(texts, sizeof record.texts, sheet.Note(line, Side::Estimate), {});
        putBytes(record.texts, texts);

        const QString unit = sheet.fUnit(line, Side::Estimate).remove(u' ');
        const bool isDitto = flags.IsSameUnit() && !unit.isEmpty() && unit == above;
        putBytes(record.unit, fieldOf(isDitto ? "〃" : unit, sizeof record.unit));
        above = unit;

        for (const Side side : bothSides) {
            const auto real = [&](DataColumn column) {
                return basQuillon::MKSsub(float(values.figure(line, column, side).number()));
            };
            putBytes(record.figures[int(side)].quantity, real(DataColumn::Quantity));
            putBytes(record.figures[int(side)].price, real(DataColumn::Price));
        }
        putRecordAt(lines, (line - 1) * lineSize, record);
    }
    return lines;
}

}

QString OldSheets::textOf(QByteArrayView field, Conversion conversion)
{
    if (conversion == Conversion::On) // A pair may begin with a zero.
        return basQuillon::nvCnv(field, -1).section(QChar(0), 0, 0);
    const qsizetype zero = field.indexOf('\0');
    return basQuillon::nvCnv(zero < 0 ? field : field.first(zero));
}

// Reading

void OldSheets::hold(std::vector<OldFile::Item> stored)
{
    items = std::move(stored);
    links.clear();
    sheets.clear();
    for (const OldFile::Item &item : items) {
        links.push_back(item.lines.isEmpty() ? 0 : int(links.size()) + 1);
        if (!item.lines.isEmpty())
            sheets[links.back()] = item.lines;
    }
}

void OldSheets::read(clsEstData &sheet, Conversion conversion) const
{
    const QScopedValueRollback reading(sheet.unCalc, true);
    sheet.raw().numEnd(0);
    if (sheet.mLebel() == 0) {
        readBreakdown(sheet, conversion);
    }
    else {
        const QByteArray lines = sheets.value(sheet.hSec(1));
        for (int line = 1; line * lineSize <= lines.size(); line++)
            readLine(sheet, line, recordAt<OldLineRecord>(lines, (line - 1) * lineSize), conversion);
        sheet.raw().calculateAll();
    }
    sheet.dirty = false;
}

void OldSheets::readBreakdown(clsEstData &breakdown, Conversion conversion) const
{
    clsEstData::Raw raw = breakdown.raw();
    for (size_t index = 0; index < std::max<size_t>(items.size(), 1); index++) { // A new document begins with a line.
        const int line = int(index) + 1;
        const OldFile::Item item = items.empty() ? OldFile::Item() : items[index];
        raw.setData(line, DataColumn::Name, Side::Estimate, textOf(item.name, conversion));
        for (const Side side : bothSides) {
            raw.setData(line, DataColumn::Unit, side, oldItemUnit);
            raw.setData(line, DataColumn::Quantity, side, "1");
            raw.setData(line, DataColumn::Price, side, generalText(item.amount[side]));
            raw.setData(line, DataColumn::Amount, side, generalText(item.amount[side]));
        }
        raw.eon(line, int(item.lines.size() / lineSize));
        raw.LSec(line, items.empty() ? 0 : links[index]);
    }
}

void OldSheets::reload(int id, Conversion conversion)
{
    clsEstData &sheet = document.estm(id);
    if (id == 0 && !sheet.dirty) { // Its lines are those that are stored, and keep their sheets with all changes.
        for (int line = 1; line <= std::min(sheet.numEnd(), int(items.size())); line++)
            sheet.raw().setData(line, DataColumn::Name, Side::Estimate,
                                textOf(items[size_t(line) - 1].name, conversion));
        document.tree.TreeNumbering();
    }
    else if (id == 0) {
        document.clearSheets(0);
        read(sheet, conversion);
        document.tree.expand(0);
    }
    else {
        document.rack.forgetSheet(id);
        read(sheet, conversion);
        document.carry(sheet);
    }
    document.history.clear();
    document.panels->sheetChanged(id);
    document.coverView->taxAdjust();
}

// Writing

QByteArray OldSheets::linesBelow(int line) const
{
    const clsEstData &breakdown = document.estm(0);
    const int below = breakdown.son(line);
    const bool isChanged = below > 0 && document.estm(below).dirty && !document.estm(below).missing;
    return isChanged ? linesOf(document.estm(below)) : sheets.value(breakdown.LSec(line));
}

std::vector<OldFile::Item> OldSheets::written() const
{
    const clsEstData &breakdown = document.estm(0);
    std::vector<OldFile::Item> next;
    for (int line = 1; line <= breakdown.numEnd(); line++) {
        const QString name = breakdown.Name(line, Side::Estimate);
        const bool keepsName = next.size() < items.size() && textOf(items[next.size()].name) == name;
        next.push_back({.name = keepsName ? items[next.size()].name : fieldOf(name, sizeof(OldItemRecord::name)),
                        .amount = {breakdown.LTotal(line, Side::Estimate), breakdown.LTotal(line, Side::Cost)},
                        .lines = linesBelow(line)});
    }
    const auto isBlank = [](const OldFile::Item &item) {
        return textOf(item.name).isEmpty() && item.amount == BySide<Money>() && item.lines.isEmpty();
    };
    while (!next.empty() && isBlank(next.back()))
        next.pop_back();
    return next;
}

void OldSheets::take(std::vector<OldFile::Item> stored)
{
    items = std::move(stored);
    links.assign(items.size(), 0);
    clsEstData &breakdown = document.estm(0);
    for (int line = 1; line <= breakdown.numEnd(); line++) {
        const size_t index = size_t(line) - 1;
        const QByteArray lines = index < items.size() ? items[index].lines : QByteArray();
        int link = 0;
        if (!lines.isEmpty()) {
            link = breakdown.LSec(line) > 0 ? breakdown.LSec(line) : sheets.isEmpty() ? 1 : sheets.lastKey() + 1;
            links[index] = link;
            sheets[link] = lines;
        }
        breakdown.raw().LSec(line, link);
        breakdown.raw().eon(line, int(lines.size() / lineSize));
        const int below = breakdown.son(line);
        if (below < 1)
            continue;
        document.estm(below).hSec(1, link);
        document.estm(below).dirty = false;
        if (link == 0 && !document.isShown(below))
            document.unlink(below);
    }
    breakdown.dirty = false;
}
