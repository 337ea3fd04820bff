// Each event taken from the loop has a number of its own, also one taken while a message box or a wait holds up
// another.
#pragma once

#include <QScopedValueRollback>

class TakenEvent { // the event router makes one for each that it takes, none for those raised by code
    static inline int taken = 0, handled = 0;
    QScopedValueRollback<int> number{handled, ++taken};

    friend int eventNumber();
};

inline int eventNumber() // It numbers the event being handled, and is 0 outside any.
{
    return TakenEvent::handled;
}
