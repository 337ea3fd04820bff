// The road out: the document is saved, its row written and its lock given back. Work is dropped only when the user
// has said so.
#pragma once

#include "arrangement.h"
#include "list_entry.h"
#include "way_back.h"

#include "editor/moving/jump_panel.h"
#include "editor/outward/order_commands.h"

class Closing : private EstimateParts {
public:
    Closing(const EstimateParts &, Editors &, JumpPanel &, OrderCommands &, Arrangement &, ListEntry &, WayBack &);

    [[nodiscard]] bool close(); // False: the window stays.
    void abandon();             // stores nothing and asks nothing

private:
    bool isNeeded();
    bool refuseWhileBusy(EditingLock::Use);
    void saveSettings();
    enum class Outcome { Saved, Unchanged, Dropped, Stays };
    Outcome store();
    Outcome dropOrStay();
    bool handBack(Outcome); // False: the server is away.
    void announceSaving();
    void letGoOfOthers();

    Editors &editors;
    JumpPanel &jump;
    OrderCommands &orders;
    Arrangement &arrangement;
    ListEntry &entry;
    WayBack &wayBack;
};
