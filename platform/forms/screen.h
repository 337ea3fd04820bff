// The screen, the pointer and the keys as they are now.
#pragma once

#include "control.h"

#include <QPointF>

namespace Screen {
Place active(); // free area of the screen the active form is on
inline Twips width()
{
    return active().width;
}
inline Twips height()
{
    return active().height;
}
inline Twips left()
{
    return active().left;
}
inline Twips top()
{
    return active().top;
}
Place around(const Form &); // free area of the screen that shows most of the form; outside of all: the first one
bool shows(const Form &);   // The active form is on the same screen.
QPointF pointerPlace();
Pointer pointer();
void setPointer(Pointer); // It holds for the whole program, over each control's own, until it is set again.
}

class BusyPointer { // It is shown until the scope ends.
public:
    BusyPointer() : before(Screen::pointer()) { Screen::setPointer(Pointer::Busy); }
    ~BusyPointer() { Screen::setPointer(before); }
    BusyPointer(const BusyPointer &) = delete;

private:
    Pointer before;
};

namespace Keyboard {
bool down(int virtualKey); // 1, 2 and 4 are the mouse buttons. Tab counts as down during the lost focus that it caused.
bool toggled(int virtualKey);
bool again();       // The key that is being handled comes once more, to what has the focus by then. False: it cannot.
double lastInput(); // monotonic() of the last key or click, those of a composition included
}
