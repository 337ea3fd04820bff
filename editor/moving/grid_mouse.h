// What the mouse does over the sheets, and the keys that reach a grid itself: while lines are selected no cell is open.
#pragma once

#include "jump_panel.h"

#include "editor/editing/cell_keys.h"

class GridMouse : private EstimateParts {
public:
    GridMouse(const EstimateParts &, CellEditor &, CellKeys &, Editors &, Descent &, JumpPanel &);

private:
    void db_MouseDown(int panel, const Mouse &);
    void db_MouseMove(int panel, const Mouse &);
    void db_MouseUp(int panel, const Mouse &);
    void db_Click(int panel);
    void db_DblClick(int panel);
    void db_KeyDown(int panel, Key &);
    void db_KeyPress(char16_t &);
    void db_Wheel(int panel, const Wheel &);
    void db_AfterScroll(int panel);
    void db_AfterUserResize(int panel, int col);
    void mnuAllSelect_Click();

    bool isCurrent(int panel) const { return panel == panels.current() && panels.isOnSheet(); }
    // A press takes the focus first, which commits the open cell. If it is still open, its text was refused.
    bool isFree(int panel) const { return isCurrent(panel) && !editors.isTyping() && !cEst.lock.isHeld(); }
    void followDrag();
    void extendSelection(int key);
    void popUp(const Mouse &);
    QString clickCell(GridPlace); // Answers why another figure opens than the one that was clicked.
    int lineFor(int clicked);
    void goDown();

    CellEditor &cells;
    CellKeys &keys;
    Editors &editors;
    Descent &descent;
    JumpPanel &jump;
    int lastButton = 0;
    bool dragsLines = false;
    bool InScroll = false;
    std::optional<Key> typedKey; // It has opened the cell, which is to get its character.
};
