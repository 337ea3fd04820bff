// The screen, the pointer and the keys as they are now.
#pragma once

#include "control.h"

#include <QPointF>

namespace Screen {
Twips width(); // free area of the screen the active form is on
Twips height();
Twips left();
Twips top();
Place around(const Form &); // free area of the screen that shows most of the form; outside of all: the first one
QPointF pointerPlace();
Pointer pointer();
void setPointer(Pointer); // for the whole program, over each control's own; the last setting stays
}

class BusyPointer { // until the scope ends
public:
    BusyPointer() : before(Screen::pointer()) { Screen::setPointer(Pointer::Busy); }
    ~BusyPointer() { Screen::setPointer(before); }
    BusyPointer(const BusyPointer &) = delete;

private:
    Pointer before;
};

namespace Keyboard {
bool down(int virtualKey); // now; 1, 2, 4: mouse buttons; Tab also in the lost focus that it caused
bool toggled(int virtualKey);
double lastInput(); // monotonic() of the last key or click, those of a composition included
}
