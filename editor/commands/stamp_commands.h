// 承認印: a member signs one of the document's stamp slots with his code, looks who has, or takes his approval back.
#pragma once

#include "editor/editing/command_runner.h"

class StampCommands : private EstimateParts {
public:
    StampCommands(const EstimateParts &, Editors &);

private:
    void mnuPermissionRegOrder_Click(int slot);
    void mnuPermissionCancel_Click();

    // Whoever may sign in one field may sign in any that is free.
    void sign(const char *command, const std::function<std::optional<int>()> &chooseSlot);
    std::optional<int> askSlot();
    void PermissionDisp(int slot);
    bool isReadOnly() { return cEst.flags.Locked && protection.forbids(); } // He has been told why.
    const Permit *stampOfHigherRank() const;
    void change(const std::function<void()> &);

    QList<Permit> &permits;
    Editors &editors;
};
