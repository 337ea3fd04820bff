// Which control has the focus, and who has been told so. The program's own state decides; the window system
// follows, and reports only when the user turns to another window. Events wait until the running handler has
// returned: a control that was only passed over hears nothing, one that was left and taken again hears both.
//
// A form that the program shows is the active one at once. It is broughtForward() until the user turns to another one,
// and awaited() until the window system has given it the keys: KeyQueue holds back what is typed meanwhile.
#pragma once

class Control;
class Form;
class QWidget;

class Focus {
public:
    static Control *now(); // the active form's, if it has one
    static Form *activeForm();
    static void activate(Form &);         // it is the program's active window from now on
    static void bringForward(Form &);     // The program shows it, and the window system follows later.
    static Form *broughtForward();        // That form, until the user turns to another one.
    static void await(QWidget &window);   // The program has called it to the front, a form or not.
    static QWidget *awaited();            // That window, as long as the window system has not followed.
    static void arrived(const QWidget &); // The window system has given it the keys.
    static bool hasKeys(const QWidget &); // The server decides; Qt may believe it too early.
    static void handKeysTo(QWidget &);    // from another window of the program
    static void takeBack();               // A window has gone: the active form has the keys again.
    static void deactivate(Form &);       // hidden or unloaded: the one before it is
    static bool canTake(const Control &); // takes the focus at all, and is seen and enabled with all its containers
    static void set(Control &);
    static void check(const Control &changed); // the focus may not be inside it any more: it goes on in tab order
    static void forget(const Control &);       // is about to end: hears nothing any more
    static Control *next(const Form &, const Control *from, bool backward = false);
    static void settle(); // tells, unless a handler is running

    class Running { // an event handler
    public:
        Running();
        ~Running();
        Running(const Running &) = delete;
    };
    class Nested { // a loop inside a handler in which events are told as they come
    public:
        Nested();
        ~Nested();
        Nested(const Nested &) = delete;

    private:
        int before;
    };
};
