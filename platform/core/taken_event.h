// Each event taken from the loop has a number of its own, also one taken while a message box or a wait holds up
// another.
#pragma once

int eventNumber(); // It numbers the event being handled, and is 0 outside any.

class TakenEvent { // the event router makes one for each that it takes, none for those raised by code
public:
    TakenEvent();
    ~TakenEvent();
    TakenEvent(const TakenEvent &) = delete;

private:
    int outer;
};
