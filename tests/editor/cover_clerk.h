// Somebody who fills in covers and stamps them.
#pragma once

#include "desk.h"
#include "user.h"

#include "shell/dialogs/frmInput.h"

struct CoverClerk : Desk {
    QString shown(int field) const { return window->cover.txtFace[field].text(); }
    void enter(int field, const QString &text)
    {
        window->cover.txtFace[field].setFocus();
        doEvents();
        type(*window, text);
        press(*window, "Return");
    }
    void stamp(int slot, const QString &code)
    {
        const User<frmInput> user([&](frmInput &box) {
            type(box, code);
            press(box, "Return");
        });
        window->menus.mnuPermissionRegOrder.on.click.raise(window->menus.mnuPermissionRegOrder[slot]);
    }
};
