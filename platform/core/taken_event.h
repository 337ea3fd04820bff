// Each event taken from the loop has a number of its own, also one taken while a message box or a wait holds up
// another.
#pragma once

int eventNumber(); // of the event being handled; 0 outside of any

class TakenEvent { // the event router makes one for each that it takes, none for those raised by code
public:
    TakenEvent();
    ~TakenEvent();
    TakenEvent(const TakenEvent &) = delete;

private:
    int outer;
};
