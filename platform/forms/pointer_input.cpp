#include "pointer_input.h"

#include "focus.h"
#include "form.h"
#include "keys.h"
#include "menu_bar.h"
#include "router.h"
#include "view.h"
#include "platform/files/paths.h"
#include "platform/values/foreign_text.h"
#include "platform/values/line_ends.h"

#include <QAbstractSlider>
#include <QMimeData>
#include <QMouseEvent>

namespace {

QPointer<QWidget> held; // the pressed one
struct {
    QPointer<QWidget> widget;
    Qt::MouseButton button;
} unreleased; // likewise, but until it has seen the release
Control *dragged = nullptr;
bool mayDouble = true; // Nothing has come between the last press and the next one.

int buttonNumber(Qt::MouseButtons b)
{
    return (b & Qt::LeftButton ? 1 : 0) | (b & Qt::RightButton ? 2 : 0) | (b & Qt::MiddleButton ? 4 : 0);
}

Control *controlAt(const QWidget *widget)
{
    const Control::View *view = widget ? Control::View::of(widget) : nullptr;
    return view ? view->control : nullptr;
}

QPointF placeIn(const Control &control, QPointF global)
{
    return control.view()->scaled(control.view()->client(-1)->mapFromGlobal(global));
}

// The nearest control from there upwards that has a handler for it.
template<class E> Control *taker(Control *from, E ControlEvents::*event)
{
    while (from && !(from->on.*event))
        from = from->container();
    return from;
}

void finishDrag(QPointF global)
{
    Control *const source = std::exchange(dragged, nullptr);
    QApplication::restoreOverrideCursor();
    if (Control *target = taker(controlAt(QApplication::widgetAt(global.toPoint())), &ControlEvents::drop)) {
        const QPointF place = placeIn(*target, global);
        target->view()->dropped(target->view()->widget->mapFromGlobal(global));
        target->on.drop.raise(*target, Drop{source, place.x(), place.y(), {}, {}});
    }
}

// An event of the mouse on its way to the control that gets it. Each event handler on the way may end that control.
class Stroke {
public:
    Stroke(QWidget &r, QMouseEvent &e, Control::View &v)
        : receiver(r), event(e), view(v), widget(v.widget),
          inside(widget->rect().contains(widget->mapFromGlobal(e.globalPosition().toPoint()))),
          button(buttonNumber(e.button()))
    {}
    void move();
    void press();
    void release();

private:
    bool alive() const { return widget && view.control; }
    bool isShown() const { return alive() && view.control->form().visible(); }
    void report(Event<const Mouse &> ControlEvents::*what, int buttons) const
    {
        const QPointF place = placeIn(*view.control, event.globalPosition());
        (view.control->on.*what)
            .raise(*view.control, Mouse{buttons, Keys::shift(event.modifiers()), place.x(), place.y()});
    }
    void releaseMissed() const;

    QWidget &receiver;
    QMouseEvent &event;
    Control::View &view;
    const QPointer<QWidget> widget;
    const bool inside;
    const int button;
};

// A message box had the release of the button that is no longer held.
void Stroke::releaseMissed() const
{
    held = nullptr;
    QWidget &missed = *unreleased.widget;
    QMouseEvent late(QEvent::MouseButtonRelease, missed.mapFromGlobal(event.globalPosition()), event.globalPosition(),
                     unreleased.button, event.buttons(), event.modifiers());
    PointerInput::mouse(missed, late);
}

void Stroke::move()
{
    if (unreleased.widget && !(event.buttons() & unreleased.button))
        releaseMissed();
    if (!alive())
        return;
    if (held == widget && view.down != inside && event.buttons() & Qt::LeftButton) {
        view.down = inside;
        widget->update();
    }
    if (dragged)
        return; // A grid would go on selecting and scrolling under the drag.
    Router::leaveToWidget(receiver, event);
    if (alive() && !view.ownMouse && !dragged)
        report(&ControlEvents::mouseMove, buttonNumber(event.buttons()));
}

void Stroke::press()
{
    const bool doubled = event.type() == QEvent::MouseButtonDblClick && view.control->on.dblClick;
    Keys::finishRelease();
    Focus::settle();
    {
        const Focus::Running together;
        if (alive() && button == MouseButton::Left && widget->isEnabled())
            view.aim(widget->mapFromGlobal(event.globalPosition()));
        if (alive() && Focus::canTake(*view.control))
            Focus::set(*view.control);
        if (alive())
            Focus::activate(view.control->form());
    }
    if (!alive())
        return;
    MenuBar::leave(view.control->form());
    held = doubled ? nullptr : widget;
    unreleased = {widget, event.button()};
    view.down = !doubled && button == MouseButton::Left;
    widget->update();
    view.ownMouse = false;
    Router::leaveToWidget(receiver, event);
    if (!alive())
        return;
    if (view.ownMouse)
        held = nullptr;
    else if (doubled)
        view.control->on.dblClick.raise(*view.control);
    else
        report(&ControlEvents::mouseDown, button);
}

void Stroke::release()
{
    const bool isWhole = held == widget && inside && !dragged;
    const bool clicked = isWhole && view.clickedBy(button);
    held = nullptr;
    unreleased.widget = nullptr;
    view.down = false;
    widget->update();
    Router::leaveToWidget(receiver, event);
    if (alive() && std::exchange(view.ownMouse, false))
        return;
    if (isShown())
        report(&ControlEvents::mouseUp, button);
    if (dragged)
        finishDrag(event.globalPosition());
    else if (isShown() && clicked && widget->isEnabled())
        view.click();
    else if (isShown() && isWhole && button == MouseButton::Right && view.control->hasFocus())
        view.offerMenu(event.globalPosition().toPoint());
}

}

// Disabled controls let the mouse through to their container.
bool PointerInput::mouse(QWidget &receiver, QMouseEvent &event)
{
    Control::View *view = Control::View::of(&receiver);
    if (view && &receiver != view->widget && qobject_cast<QAbstractSlider *>(&receiver))
        return false; // a list's own scroll bar
    while (view && view->control && view->control->container() && !view->widget->isEnabled())
        view = view->control->container()->view();
    if (!view)
        return false; // a menu, a message box
    if (!view->control)
        return true;
    // The window system may deliver what was on its way when the form was hidden. A release only ends its press.
    if (!view->control->form().visible() && event.type() != QEvent::MouseButtonRelease)
        return true;

    const bool isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (isPress && !std::exchange(mayDouble, true) && event.type() == QEvent::MouseButtonDblClick) {
        QMouseEvent single(QEvent::MouseButtonPress, event.position(), event.globalPosition(), event.button(),
                           event.buttons(), event.modifiers());
        return mouse(receiver, single);
    }
    Stroke stroke(receiver, event, *view);
    switch (event.type()) {
    case QEvent::MouseMove: stroke.move(); break;
    case QEvent::MouseButtonRelease: stroke.release(); break;
    default: stroke.press();
    }
    return true;
}

// An open editor counts for its grid; where nobody has a handler, the control under the pointer scrolls itself.
bool PointerInput::wheel(QWidget &receiver, QWheelEvent &event)
{
    static int rest = 0; // touchpads send small steps
    Control *const target = taker(controlAt(&receiver), &ControlEvents::wheel);
    if (!target)
        return false;
    if (!target->form().visible())
        return true;
    const int delta = event.angleDelta().y();
    if ((rest < 0) != (delta < 0))
        rest = 0;
    rest += delta;
    const int whole = rest / 120 * 120;
    rest -= whole;
    if (whole) {
        const QPointF place = placeIn(*target, event.globalPosition());
        target->on.wheel.raise(*target, Wheel{whole, place.x(), place.y()});
    }
    event.accept();
    return true;
}

bool PointerInput::drop(QWidget &receiver, QDropEvent &event)
{
    const QPoint place = event.position().toPoint();
    const QWidget *under = receiver.childAt(place);
    Control *const target = taker(controlAt(under ? under : &receiver), &ControlEvents::drop);
    const QMimeData &data = *event.mimeData();
    const bool isTaken = target && (data.hasUrls() || data.hasText()) && event.possibleActions() & Qt::CopyAction;
    if (isTaken)
        event.setDropAction(Qt::CopyAction); // The other program would remove what it has moved.
    event.setAccepted(isTaken);
    if (event.type() != QEvent::Drop || !isTaken)
        return true;
    QStringList files;
    for (const QUrl &address : data.urls())
        if (address.isLocalFile())
            files += Paths::stored(address.toLocalFile().toUtf8());
    const QPointF at = placeIn(*target, receiver.mapToGlobal(event.position()));
    target->view()->dropped(target->view()->widget->mapFromGlobal(receiver.mapToGlobal(event.position())));
    const QString text = files.isEmpty() ? withOwnLineEnds(ForeignText::taken(data.text())) : QString();
    target->on.drop.raise(*target, Drop{nullptr, at.x(), at.y(), text, files});
    return true;
}

void PointerInput::separatePresses()
{
    mayDouble = false;
}

void PointerInput::beginDrag(Control &source)
{
    if (!dragged)
        QApplication::setOverrideCursor(Qt::DragMoveCursor);
    dragged = &source;
}

void Control::beginDrag()
{
    PointerInput::beginDrag(*this);
}
