// Which menu items can be chosen, and which are checked. The platform asks before it opens a menu and before every
// shortcut, so nothing else has to keep the menus up to date.
#pragma once

#include "editor/editing/editors.h"
#include "editor/outward/order_commands.h"

class MenuState : private EstimateParts {
public:
    MenuState(const EstimateParts &, CellEditor &, CoverEditor &, Editors &, const OrderCommands &);

    void MenuChecked();

private:
    struct Facts;
    Facts facts() const;
    void enable(const Facts &);
    void check(const Facts &);
    void listPanels();
    void listUnits();
    void listStamps();

    EstimateMenus &menus;
    CellEditor &cells;
    CoverEditor &fields;
    Editors &editors;
    const OrderCommands &orders;
    QString listedUnits;
};
