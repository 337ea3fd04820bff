#pragma once

#include "platform/forms/control.h"

class Timer : public Control { // ticks during message boxes, never inside its own tick
public:
    struct Events : Control::Events {
        Event<> tick{"Timer"};
    } & on;
    Timer(In, const char *name, int interval = 0, bool running = true);
    const char *typeName() const override { return "Timer"; }
    int interval() const { return clock->interval; } // in ms; with 0 it never ticks
    void setInterval(int);                           // begins the period anew, as setRunning does
    bool running() const { return clock->running; }
    void setRunning(bool);

private:
    std::unique_ptr<View> makeView() override;
    struct Clock {
        int interval;
        bool running;
    };
    Kept<Clock> clock;
};
