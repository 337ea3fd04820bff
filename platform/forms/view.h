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

    Control *control; // null once the form is unloaded: the widget only waits for its end
    const QPointer<QWidget> widget;
    bool down = false;     // held by the mouse or Space, the pointer inside
    bool ownMouse = false; // what is held is the control's own affair, as a column's border is: no events

    virtual QWidget *client([[maybe_unused]] int page) const { return widget; } // where contained controls stand
    virtual void update();                                                      // the state is new
    virtual void place();
    virtual void paint(QPainter &) {}
    virtual bool takesFocus() const { return false; }
    virtual bool tabStop() const { return true; }    // of several that the arrow keys walk through, one is
    virtual bool isGraphic() const { return false; } // starts behind the other controls

    virtual void started() {}                           // the widget is ready
    virtual void ended() {}                             // the control is about to leave it
    virtual bool watchesFocus() const { return false; } // hears of the focus in everything that stands in it:
    virtual void focusEntered() {}
    virtual void focusLeft() {} // for another control of its form
    virtual void focusGot() {}  // itself, before its event

    virtual void aim(QPointF) {}     // about to be pressed there, before the focus comes
    virtual void aim(QChar) {}       // about to be called by its access key, before the focus comes
    virtual void dropped(QPointF) {} // something is about to be dropped there
    virtual void click();            // pressed and released inside, or chosen by its access key
    virtual bool clickedBy(int mouseButton) const { return mouseButton == MouseButton::Left; }
    virtual bool clicksOn([[maybe_unused]] const Key &) const { return false; } // keys that click it: Space, Enter
    virtual void offerMenu([[maybe_unused]] QPoint globalPlace) {}              // The right button was released on it.
    virtual bool takesText() const { return false; }
    virtual void key(QKeyEvent &) {}                  // the control's own keys: arrows, Delete …
    virtual void type(char16_t) {}                    // a character, Backspace (8) and Enter (13) among them
    virtual bool takesEnter() const { return false; } // before the default button
    virtual Ime imeMode() const { return Ime::Off; }  // Off: the system's input method stays out
    virtual void compose(QInputMethodEvent &) {}      // shows what is being composed; it is typed when done
    virtual bool hasAccessKey(QChar letter) const;    // Alt + letter clicks it, or the next one in tab order
    virtual QPointF scaled(QPointF pixels) const { return pixels * twipsPerPixel; } // as mouse events report places

    void initStyle(QStyleOption &) const; // for QStyle: rectangle, colours, font, focus, enabled, held
    enum class Wrap { Never, AtEdge };
    void drawCaption(QPainter &, const QRectF &, const QString &, Align, Wrap = Wrap::Never, bool greyed = false) const;
    void drawFocus(QPainter &, const QRectF &) const;

    static View *of(const QObject *widget); // whose widget, or part of one, it is; null: Qt's own affair, as menus are
    static void leaveToQt(const QWidget *);
    static void make(Control &);                // for a control that was constructed while its form was loaded
    static void release(std::unique_ptr<View>); // once nobody on the stack can be using it
    static void clearReleased();
};
