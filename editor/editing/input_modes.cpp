#include "input_modes.h"

#include "input/clsKeyin.h"
#include "shell/core/company.h"
#include "shell/core/typing.h"

InputModes::InputModes(EstimateWindow &owner, Protection &guard, CellEditor &cellEditor, CoverEditor &coverEditor)
    : window(owner), protection(guard), cells(cellEditor), fields(coverEditor)
{
    EstimateMenus &menus = window.menus;
    menus.conversion.mnuXferSW.on.click = {this, &InputModes::mnuXferSW_Click};
    menus.mnuUnitName.on.click = {this, &InputModes::mnuUnitName_Click};
    menus.mnuDicReg.on.click = [this] { useDictionary(&clsKeyin::DicRegX); };
    menus.mnuDicDel.on.click = [this] { useDictionary(&clsKeyin::DicDelX); };
}

void InputModes::mnuXferSW_Click(int item)
{
    if (protection.forbids() || !isTyping())
        return;
    FieldMode mode = FieldMode::Text;
    window.KanaOn = basQuillon::MenuXferG(window, item, mode);
    typing.InputReset = false; // The box has kept the focus; the next one starts with its own mode.
    if (cells.isOpen())
        cells.modes.choose(*cells.cell(), mode);
    else
        fields.setMode(mode);
    keyin().nfl(mode);
}

void InputModes::mnuUnitName_Click(int item)
{
    if (cells.isOpen() && cells.cell()->kind == Cell::Unit)
        cells.replaceText(company.UnitTable.value(1).split(u'\t').value(item));
}

void InputModes::useDictionary(void (clsKeyin::*action)())
{
    if (isTyping())
        (keyin().*action)();
}
