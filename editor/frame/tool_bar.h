// The tool buttons: each runs a menu item, and tells in the status line what it would do.
#pragma once

#include "way_back.h"

#include "editor/moving/jump_panel.h"
#include "editor/outward/order_commands.h"

class ToolBar : private EstimateParts {
public:
    ToolBar(const EstimateParts &, Editors &, JumpPanel &, const OrderCommands &, const WayBack &);

private:
    struct Ledger {
        const char *name;
        Cover::Field number; // The cover is linked to a ledger while this field is filled.
        MenuItem &make;
        MenuItem &call;
    };
    Ledger ledgerOf(EstimateWindow::Tool) const;
    bool isLinked(const Ledger &ledger) const { return !cEst.cover.Face[ledger.number].isEmpty(); }

    void press(EstimateWindow::Tool);
    void openLedger(const Ledger &);
    QString hintOf(EstimateWindow::Tool) const;

    const OrderCommands &orders;
};
