// Opens a cell for typing, and stores what was typed.
#pragma once

#include "editor/panels/detail_panels.h"
#include "editor/window/protection.h"

class CellEditor {
public:
    CellEditor(EstimateWindow &, Notices &, Protection &, DetailPanels &) {}

    void loadModes() {}
    void saveModes() const {}

    bool isOpen() const { return false; }
    [[nodiscard]] bool commit() { return true; }
    void drop() {}
    void resume() {}
};
