// The input mode of each column of the sheets, as the member has chosen it.
#pragma once

#include "editor/rules/cell.h"
#include "editor/window/estimate_window.h"

class ColumnModes {
public:
    explicit ColumnModes(const EstimateWindow &owner) : window(owner) {}

    void load();
    void save() const;

    FieldMode of(const Cell &) const;
    void choose(const Cell &, FieldMode);
    void followUnitTable() { DetailInput[Unit] = unitsGoByLetter() ? FieldMode::Kana : FieldMode::Text; }
    QString hint(const Cell &) const; // for the status line

    static bool unitsGoByLetter(); // One letter stands for a unit of the table.

private:
    enum Slot { Name, Specification, Unit, Quantity, Price, Note = 6, ReferenceQuantity, ReferencePrice, Count = 11 };
    static bool lasts(Slot, FieldMode); // Else the mode ends with the cell for which it was chosen.
    std::optional<Slot> slotOf(const Cell &) const;
    QString section() const { return window.SEE ? "[参照入力]" : "[明細入力]"; }

    const EstimateWindow &window;
    std::array<FieldMode, Count> DetailInput{};
};
