// Which menu items can be chosen, and which are checked. The platform asks before it opens a menu and before every
// shortcut, so nothing else has to keep the menus up to date.
#pragma once

#include "editor/editing/editors.h"
#include "editor/outward/order_commands.h"

class MenuState {
public:
    MenuState(EstimateWindow &, Notices &, Protection &, DetailPanels &, CellEditor &, CoverEditor &, Editors &,
              const OrderCommands &);

    void MenuChecked();

private:
    struct Facts;
    Facts facts() const;
    void enable(const Facts &);
    void check(const Facts &);
    void listPanels();
    void listUnits();
    void listStamps();

    EstimateWindow &window;
    EstimateMenus &menus;
    clsEstimate &cEst;
    Protection &protection;
    DetailPanels &panels;
    CellEditor &cells;
    CoverEditor &fields;
    Editors &editors;
    const OrderCommands &orders;
    QString listedUnits;
};
