#include "column_modes.h"

#include "shell/core/company.h"
#include "shell/files/section_files.h"
#include "shell/text/number_format.h"

static bool suitsCells(int mode)
{
    using enum FieldMode;
    return isOneOf(mode, Text, Ime, Kana, Alphanumeric, Number);
}

void ColumnModes::load()
{
    using enum FieldMode;
    DetailInput = {Text, Text, Text, Number, Number, Number, Text, Alphanumeric, Alphanumeric, Text, Kana};
    QList<int> stored;
    basQuillon::InputMode(section(), stored);
    for (int slot = 0; slot < Count && stored.size() >= Count; ++slot)
        if (suitsCells(stored[slot]) && lasts(Slot(slot), FieldMode(stored[slot])))
            DetailInput[size_t(slot)] = FieldMode(stored[slot]);
}

void ColumnModes::save() const
{
    QStringList values;
    for (const FieldMode mode : DetailInput)
        values += QString::number(int(mode));
    basQuillon::WorkSave(section(), values);
}

FieldMode ColumnModes::of(const Cell &cell) const
{
    const std::optional<Slot> slot = slotOf(cell);
    if (!slot)
        return cell.kind == Cell::ProfitRate ? FieldMode::Kana : FieldMode::None;
    const bool takesEnglish = cell.kind == Cell::Note || (cell.side == Side::Cost && !cell.holdsFigure());
    if (window.cEst.flags.mEnglish && takesEnglish)
        return FieldMode::Alphanumeric;
    if (*slot == Unit && DetailInput[Unit] == FieldMode::Text && unitsGoByLetter())
        return FieldMode::Kana; // The letter must not become a word first.
    return DetailInput[*slot];
}

void ColumnModes::choose(const Cell &cell, FieldMode mode)
{
    if (const std::optional<Slot> slot = slotOf(cell); slot && lasts(*slot, mode))
        DetailInput[*slot] = mode;
}

QString ColumnModes::hint(const Cell &cell) const
{
    switch (cell.kind) {
    case Cell::Name: return "名称の入力";
    case Cell::Specification: return "内容(形状規格)の入力";
    case Cell::Unit: return of(cell) == FieldMode::Text ? "単位の入力：文字入力" : "単位の入力：一文字入力";
    case Cell::Quantity: return "数量の入力";
    case Cell::Price: return "単価の入力";
    case Cell::Note: return "備考の入力";
    case Cell::ProfitRate: return "粗利益率の入力";
    case Cell::PartAmount:
    case Cell::Sum: break;
    }
    return "入力";
}

bool ColumnModes::unitsGoByLetter()
{
    return basQuillon::ToInteger(company.UnitTable.value(2)) == 0;
}

// Letters are for one formula, and digits alone for one name. What is typed later must not miss the others.
bool ColumnModes::lasts(Slot slot, FieldMode mode)
{
    const bool isFigure = isOneOf(slot, Quantity, Price, ReferenceQuantity, ReferencePrice);
    return mode != (isFigure ? FieldMode::Alphanumeric : FieldMode::Number);
}

std::optional<ColumnModes::Slot> ColumnModes::slotOf(const Cell &cell) const
{
    switch (cell.kind) {
    case Cell::Name: return Name;
    case Cell::Specification: return Specification;
    case Cell::Unit: return Unit;
    case Cell::Quantity: return window.SEE ? ReferenceQuantity : Quantity;
    case Cell::Price: return window.SEE ? ReferencePrice : Price;
    case Cell::PartAmount: return Price;
    case Cell::Note: return Note;
    case Cell::ProfitRate:
    case Cell::Sum: break;
    }
    return {};
}
