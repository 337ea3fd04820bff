// The menus that work on the cell or field being typed in: 変換, 辞書 and 単位.
#pragma once

#include "editors.h"

class clsKeyin;

class InputModes {
public:
    InputModes(EstimateWindow &, Protection &, CellEditor &, CoverEditor &);

private:
    void mnuXferSW_Click(int item);
    void mnuUnitName_Click(int item);
    void useDictionary(void (clsKeyin::*action)());
    bool isTyping() const { return cells.isOpen() || fields.isOpen(); }

    EstimateWindow &window;
    Protection &protection;
    CellEditor &cells;
    CoverEditor &fields;
};
