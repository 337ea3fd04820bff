// Opens a field for typing, and stores what was typed.
#pragma once

#include "editor/panels/cover_panel.h"
#include "editor/panels/detail_panels.h"
#include "editor/window/protection.h"

class CoverEditor {
public:
    CoverEditor(EstimateWindow &, Notices &, Protection &, DetailPanels &, CoverPanel &) {}

    void loadModes() {}
    void saveModes() const {}

    bool isOpen() const { return false; }
    [[nodiscard]] bool commit() { return true; }
    void drop() {}
    void resume() {}
    FieldMode &mode() { return fieldMode; }

private:
    FieldMode fieldMode = FieldMode::Text;
};
