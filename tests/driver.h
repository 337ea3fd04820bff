// The user's hands: keys and mouse as the window system delivers them. Places are twips of the control.
#pragma once

#include "platform/forms/form.h"

void press(Form &, const char *keys); // "Tab", "Shift+F2", "Ctrl+S", "a": down and up again
void keyDown(Form &, const char *keys, bool repeated = false);
void keyUp(Form &, const char *keys);
void type(Form &, const QString &text);       // one key for each character
void compose(Form &, const QString &reading); // in the system's input method, not yet committed
void commit(Form &, const QString &text);

struct Hand {
    static constexpr double middle = 1e9;
    double x = middle, y = middle;
    int button = 1, shift = 0;
};
void mouseDown(Control &, Hand = {});
void mouseMove(Control &, Hand = {}); // button: 0 or what is held
void mouseUp(Control &, Hand = {});
void click(Control &, Hand = {});
void doubleClick(Control &, Hand = {});
void clickAgain(Control &, Hand = {}); // so soon that the window system takes both for a double click
void wheel(Control &, int delta);
void drop(Control &, const QString &text, const QStringList &files = {});
