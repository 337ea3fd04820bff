// How a control is shown. The control holds the state; its View makes the widget, draws or fills it from that
// state, and does what the user asks. To write a control:
//
//   1. Its state goes into a Kept<> member; getters read it, setters use set(). The first touch, unloading and the
//      elements of arrays then need nothing more. Override changed() where one property follows from others.
//   2. Its View stands in its source and is made by makeView(). View(control) brings a widget that paint() draws;
//      View(control, new QListView) shows one of Qt's, which update() brings in line with the state.
//   3. click(), key() and type() are what the control does by itself once the event handlers have let the input
//      through. Keys, mouse, focus, wheel and drops come through the one router (router.cpp), which raises the
//      events of `on`; no widget has handlers of its own for them.
//
// label.cpp is the smallest example, buttons.cpp one with the focus.
#pragma once

#include "control.h"
#include "platform/graphics/painting.h"

#include <QPointer>
#include <QStyleOption>
#include <QWidget>

class QCursor;
class QInputMethodEvent;
class QKeyEvent;

inline int toPixels(Twips t)
{
    return qRound(t / twipsPerPixel);
}

QCursor toQt(Pointer);

class Control::View {
public:
    explicit View(Control &);
    View(Control &, QWidget *);
    virtual ~View();
    View(const View &) = delete;

    Control *control; // It is null once the form is unloaded and the widget only waits for its end.
    const QPointer<QWidget> widget;
    bool down = false;     // The mouse or Space holds it, and the pointer is inside.
    bool ownMouse = false; // What is held, such as a column's border, raises no events.

    virtual QWidget *client([[maybe_unused]] int page) const { return widget; } // where contained controls stand
    virtual void update();                                                      // The control's state has changed.
    virtual void place();
    virtual void paint(QPainter &) {}
    virtual bool takesFocus() const { return false; }
    virtual bool tabStop() const { return true; }    // Of several that the arrow keys walk through, only one is.
    virtual bool isGraphic() const { return false; } // A graphic starts behind the other controls.

    virtual void started() {}                           // The widget is ready.
    virtual void ended() {}                             // The control is about to leave the widget.
    virtual bool watchesFocus() const { return false; } // It hears of the focus in all that stands in it.
    virtual void focusEntered() {}
    virtual void focusLeft() {} // Another control of its form has the focus now.
    virtual void focusGot() {}  // It has the focus itself; its event comes next.

    virtual void aim(QPointF) {}     // It is about to be pressed there; the focus comes next.
    virtual void aim(QChar) {}       // Its access key was pressed; the focus comes next.
    virtual void dropped(QPointF) {} // Something is about to be dropped there.
    virtual void click();            // It was pressed and released inside, or chosen by its access key.
    virtual bool clickedBy(int mouseButton) const { return mouseButton == MouseButton::Left; }
    virtual bool clicksOn([[maybe_unused]] const Key &) const { return false; } // keys that click it: Space, Enter
    virtual void offerMenu([[maybe_unused]] QPoint globalPlace) {}              // The right button was released on it.
    virtual bool takesText() const { return false; }
    virtual bool holdsText() { return false; }        // Ctrl+A selects it.
    virtual void key(QKeyEvent &) {}                  // The control acts on its own keys, such as arrows and Delete.
    virtual void type(char16_t) {}                    // Backspace and Enter come as characters too.
    virtual bool takesEnter() const { return false; } // It gets Enter before the default button does.
    virtual Ime imeMode() const { return Ime::Off; }  // Off keeps the system's input method out.
    virtual void compose(QInputMethodEvent &) {}      // Shows what is being composed, which is typed when it is done.
    virtual bool hasAccessKey(QChar letter) const;    // Alt + letter clicks it, or the next one in tab order
    // Mouse events report their places in this scale.
    virtual QPointF scaled(QPointF pixels) const { return pixels * twipsPerPixel; }

    void initStyle(QStyleOption &) const; // Fills in rectangle, colours, font and state.
    enum class Wrap { Never, AtEdge };
    void drawCaption(QPainter &, const QRectF &, const QString &, Align, Wrap = Wrap::Never, bool greyed = false) const;
    void drawFocus(QPainter &, const QRectF &) const;

    // Answers the view that the widget is or belongs to, or null for Qt's own, such as menus.
    static View *of(const QObject *widget);
    static void leaveToQt(const QWidget *);
    static void make(Control &);                // A control that is constructed in a loaded form needs this.
    static void release(std::unique_ptr<View>); // It is deleted once nobody on the stack can be using it.
    static void clearReleased();
};
