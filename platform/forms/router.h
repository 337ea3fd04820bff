// The program's one way in for keys, mouse, wheel and drops: it decides for each whether a menu, a default or
// cancel button, the form, the control or the widget itself gets it.
#pragma once

#include "platform/core/for_scope.h"

#include <QApplication>

class Form;

class Router final : public QApplication {
public:
    Router(int &argc, char **argv);
    static void wait(int milliseconds = -1); // Waits for the next event, but no longer than this.
    static void wake();                      // whoever waits looks again
    static bool leaveToWidget(QWidget &receiver, QEvent &);
    static void untilExposed(const QWidget &window); // a window just shown has nothing to paint on yet
    enum class Work { Whole, Stoppable };
    // Of the user's input only Escape and this form's buttons get through, if the work can be stopped.
    static void breathe(Work, const Form *buttonsOf = nullptr);
    static bool isBreathing();
    static bool isStoppable();
    static const Form *onStopButton(); // the form of such work, if Enter would press the button that Escape presses
    static bool isActingOnInput();     // The event that is being handled is a key or a click, not a timer's.
    static void handleEvents();        // all that are waiting
    static bool hasEvents() { return !Standstill::now(); }
    struct Standstill : ForScope<Standstill> {}; // For its scope no event is taken, and no wait waits.

private:
    bool notify(QObject *receiver, QEvent *event) override;
    bool handle(QWidget &receiver, QEvent &event); // true: done with
    int depth = 0;
};
