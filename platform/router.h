// The program's one way in for keys, mouse, wheel and drops: it decides for each whether a menu, a default or
// cancel button, the form, the control or the widget itself gets it.
#pragma once

#include <QApplication>

class QMouseEvent;

class Router final : public QApplication {
public:
    Router(int &argc, char **argv);
    static void wait();                     // for the next event
    static void wake();                     // whoever waits looks again

private:
    bool notify(QObject *receiver, QEvent *event) override;
    bool handle(QWidget &receiver, QEvent &event);             // true: done with
    bool mouse(QWidget &receiver, QMouseEvent &event);
    int depth = 0;
};
