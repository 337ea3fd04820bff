// The menus of a form. What they show is read from the items when they open.
#pragma once

#include "menu.h"

class QKeyEvent;
class QMenu;
class QMenuBar;
class QWidget;

class MenuBar {
public:
    enum class Which { Visible, All };
    static std::vector<MenuItem *> heads(const Control &of, Which = Which::Visible);
    static bool shortcut(Form &, const QKeyEvent &); // true: an item has it, and no text may use it
    static bool open(Form &, QChar accessLetter);
    static void tapped(const Form &); // Alt alone, down and up: the bar takes the keys, or gives them back.
    static void leave(const Form &);  // The control with the focus has the keys again.
    static bool leave(QWidget &menu, const QKeyEvent &);
    static void popUp(MenuItem &head, QPoint globalPlace, MenuItem *bold);
    static void update(QMenuBar &, const Form &);

private:
    static void fill(QMenu &, MenuItem &head, const MenuItem *bold = nullptr);
};
