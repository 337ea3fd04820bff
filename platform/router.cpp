#include "router.h"

#include "focus.h"
#include "form.h"
#include "keys.h"
#include "view.h"

#include <QAbstractEventDispatcher>
#include <QAbstractSlider>
#include <QMouseEvent>
#include <QStyleFactory>

namespace {

int buttonNumber(Qt::MouseButtons b)
{
    return (b & Qt::LeftButton ? 1 : 0) | (b & Qt::RightButton ? 2 : 0) | (b & Qt::MiddleButton ? 4 : 0);
}

QPointer<QWidget> held;                     // the pressed one

}

Router::Router(int &argc, char **argv) : QApplication(argc, argv)
{
    setStyle(QStyleFactory::create("Fusion"));
    setPalette(::palette());
    setFont(toQt(Font{"ＭＳ Ｐゴシック", 9}));
    setQuitOnLastWindowClosed(false);
}

void Router::wait()
{
    QAbstractEventDispatcher::instance()->processEvents(QEventLoop::WaitForMoreEvents);
}

void Router::wake()
{
    if (auto *dispatcher = QAbstractEventDispatcher::instance())
        dispatcher->wakeUp();
}

bool Router::notify(QObject *receiver, QEvent *event)
{
    ++depth;
    bool done = true;
    try {
        done = (receiver->isWidgetType() && handle(static_cast<QWidget &>(*receiver), *event)) || QApplication::notify(receiver, event);
    }
    catch (const Leave &) {
    }
    if (--depth == 0)
        Control::View::clearReleased();
    return done;
}

bool Router::handle(QWidget &receiver, QEvent &event)
{
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
        return mouse(receiver, static_cast<QMouseEvent &>(event));
    case QEvent::ShortcutOverride:
        event.accept();
        return Control::View::of(&receiver);
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        if (Control::View *view = Control::View::of(&receiver)) {
            if (view->control)
                Keys::handle(view->control->form(), static_cast<QKeyEvent &>(event));
            return true;
        }
        return false;
    default:
        return false;
    }
}

// Disabled controls let the mouse through to their container.
bool Router::mouse(QWidget &receiver, QMouseEvent &event)
{
    Control::View *view = Control::View::of(&receiver);
    if (view && &receiver != view->widget && qobject_cast<QAbstractSlider *>(&receiver))
        return false;                       // a list's own scroll bar
    while (view && view->control && view->control->container() && !view->widget->isEnabled())
        view = view->control->container()->view();
    if (!view)
        return false;                       // a menu, a message box
    if (!view->control)
        return true;

    const QPointer<QWidget> widget = view->widget;
    const auto alive = [&] { return widget && view->control; };
    const auto report = [&](auto &raiseOn, int button) {
        const QPointF place = view->scaled(view->client(-1)->mapFromGlobal(event.globalPosition()));
        raiseOn.raise(*view->control, Mouse{button, Keys::shift(event.modifiers()), place.x(), place.y()});
    };
    const bool inside = widget->rect().contains(widget->mapFromGlobal(event.globalPosition().toPoint()));
    const int button = buttonNumber(event.button());
    const bool doubled = event.type() == QEvent::MouseButtonDblClick && view->control->on.dblClick;

    if (event.type() == QEvent::MouseMove) {
        if (held == widget && view->down != inside && event.buttons() & Qt::LeftButton) {
            view->down = inside;
            widget->update();
        }
        QApplication::notify(&receiver, &event);
        if (alive() && !view->ownMouse)
            report(view->control->on.mouseMove, buttonNumber(event.buttons()));
        return true;
    }
    if (event.type() != QEvent::MouseButtonRelease) {
        Focus::settle();
        if (alive() && button == 1 && widget->isEnabled())
            view->aim(widget->mapFromGlobal(event.globalPosition()));
        if (alive() && Focus::canTake(*view->control))
            Focus::set(*view->control);
        if (!alive())
            return true;
        held = doubled ? nullptr : widget;
        view->down = !doubled && button == 1;
        widget->update();
        view->ownMouse = false;
        QApplication::notify(&receiver, &event);
        if (alive() && view->ownMouse)
            held = nullptr;
        else if (alive() && doubled)
            view->control->on.dblClick.raise(*view->control);
        else if (alive())
            report(view->control->on.mouseDown, button);
        return true;
    }
    const bool clicked = held == widget && inside && view->clickedBy(button);
    held = nullptr;
    view->down = false;
    widget->update();
    QApplication::notify(&receiver, &event);
    if (alive() && std::exchange(view->ownMouse, false))
        return true;
    if (alive())
        report(view->control->on.mouseUp, button);
    if (alive() && clicked && widget->isEnabled())
        view->click();
    return true;
}
