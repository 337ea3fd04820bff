#include "router.h"

#include "focus.h"
#include "form.h"
#include "form_view.h"
#include "key_queue.h"
#include "keys.h"
#include "menu_bar.h"
#include "pointer_input.h"
#include "screen.h"
#include "style.h"
#include "termination.h"
#include "view.h"
#include "platform/core/application.h"
#include "platform/core/taken_event.h"
#include "platform/system/system.h"

#include <optional>
#include <QAbstractEventDispatcher>
#include <QKeyEvent>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QScopeGuard>
#include <QThread>
#include <QTimer>
#include <QWindow>

namespace {

const Form *breathingFor = nullptr;
std::optional<Router::Work> breathing;
QEvent::Type takenLast = QEvent::None;
double lastInputTime = 0;
int ownLoops = 0;
int loopOfEvent = 0; // Whatever reaches a widget in the same loop was sent by the handler of that event.

int currentLoop()
{
    return ownLoops + QThread::currentThread()->loopLevel();
}

template<class State> std::optional<State> madeIf(bool isWanted)
{
    return isWanted ? std::optional<State>(std::in_place) : std::nullopt;
}

// What a widget does by itself runs in no handler, and nobody above the loop could answer for it.
class LoopFrame final : ErrorFrame {
    Answer answer(const Error &, int) const override { return Answer::Report; }
    Where where() const override
    {
        const Form *const form = Form::active();
        return {form ? form->typeName() : "Router", "notify"};
    }
};

bool isInput(QEvent::Type type)
{
    switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::Drop:
    case QEvent::Close:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::InputMethod: return true;
    default: return false;
    }
}

// The input method may also tell that nothing is being composed, as before.
bool isEffectOfKey(const QEvent &event)
{
    if (event.type() != QEvent::InputMethod)
        return event.type() == QEvent::KeyPress;
    const auto &text = static_cast<const QInputMethodEvent &>(event);
    return Keys::isComposing() || !text.preeditString().isEmpty() || !text.commitString().isEmpty();
}

// Events that the loop hands over; all others are sent by code that is itself inside of one.
bool isTaken(QEvent::Type type)
{
    return isInput(type) || type == QEvent::Timer || type == QEvent::MetaCall;
}

bool endsWork(const QWidget &receiver, const QKeyEvent &key)
{
    const Form *const form = Router::onStopButton();
    const bool isForButton = form && receiver.window() == form->view()->widget;
    return key.key() == Qt::Key_Escape || (isForButton && form->cancelButton->view()->clicksOn({Keys::code(key), 0}));
}

bool mayPass(const QWidget &receiver, const QEvent &event)
{
    if (event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease)
        return Router::isStoppable() && endsWork(receiver, static_cast<const QKeyEvent &>(event));
    if (!event.isSinglePointEvent() || event.type() == QEvent::Wheel)
        return false;
    const Control::View *view = Control::View::of(&receiver);
    return view && view->control && &view->control->form() == breathingFor && view->clicksOn({' ', 0});
}

// A window that is disabled until the work is done has no use for Escape.
bool stopsFor(const QWidget *receiver, const QEvent &event)
{
    return event.type() == QEvent::KeyPress && receiver && !receiver->window()->isEnabled() && Router::isStoppable() &&
           breathingFor && breathingFor->view() && breathingFor->cancelButton && breathingFor->cancelButton->visible();
}

// Alt goes down and up in one window, and nothing else happens there.
bool endsAltTap(const QWidget &receiver, const QEvent &event)
{
    static const QWidget *pressedIn = nullptr;
    const auto isAlt = [&] { return static_cast<const QKeyEvent &>(event).key() == Qt::Key_Alt; };
    switch (event.type()) {
    case QEvent::KeyPress: pressedIn = isAlt() ? receiver.window() : nullptr; return false;
    case QEvent::KeyRelease: return std::exchange(pressedIn, nullptr) == receiver.window() && isAlt();
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
    case QEvent::WindowDeactivate: pressedIn = nullptr; return false;
    default: return false;
    }
}

// A click that comes late makes an old window the active one, though the new one has the keys. An event without a time
// was not typed.
void putRight(Form &receiver, const QKeyEvent &event)
{
    const auto *window = static_cast<const FormView *>(receiver.view());
    if (event.type() == QEvent::KeyPress && event.timestamp() && window && !window->isBeingTurnedTo() &&
        !Focus::broughtForward() && receiver.visible() && QApplication::activeWindow() == window->widget)
        Focus::activate(receiver);
}

}

Router::Router(int &argc, char **argv) : QApplication(argc, argv)
{
    qputenv("FC_LANG", "en"); // Otherwise fonts are known by other names in a Japanese session.
    setStyle(new Style);
    setPalette(::palette());
    setFont(toQt(Font{"ＭＳ Ｐゴシック", 9}));
    setWindowIcon(toIcon(Picture::resource(":/icons/brisk.svg", {32, 32})));
    setQuitOnLastWindowClosed(false);
}

void Router::handleEvents()
{
    const QScopedValueRollback loop(ownLoops, ownLoops + 1);
    if (hasEvents())
        processEvents();
}

void Router::wait(int milliseconds)
{
    if (!hasEvents())
        return;
    QTimer limit;
    if (milliseconds >= 0)
        limit.start(milliseconds);
    const QScopedValueRollback loop(ownLoops, ownLoops + 1);
    QAbstractEventDispatcher::instance()->processEvents(QEventLoop::WaitForMoreEvents);
}

void Router::wake()
{
    if (auto *dispatcher = QAbstractEventDispatcher::instance())
        dispatcher->wakeUp();
}

bool Router::leaveToWidget(QWidget &receiver, QEvent &event)
{
    return static_cast<Router &>(*qApp).QApplication::notify(&receiver, &event);
}

bool Router::isBreathing()
{
    return breathing.has_value();
}

bool Router::isStoppable()
{
    return breathing == Work::Stoppable;
}

const Form *Router::onStopButton()
{
    const bool isThere = isStoppable() && breathingFor && breathingFor->cancelButton && breathingFor->view() &&
                         breathingFor->activeControl() == breathingFor->cancelButton;
    return isThere ? breathingFor : nullptr;
}

bool Router::isActingOnInput()
{
    return isInput(takenLast);
}

void Router::breathe(Work work, const Form *buttonsOf)
{
    const QScopedValueRollback before(breathingFor, buttonsOf);
    const QScopedValueRollback outer(breathing, std::optional(work));
    handleEvents();
}

void Router::untilExposed(const QWidget &window)
{
    const double end = monotonic() + 0.5;
    const QPointer<const QWidget> shown = &window;
    while (shown && shown->windowHandle() && !shown->windowHandle()->isExposed() && !shown->isMinimized() &&
           monotonic() < end)
        breathe(Work::Whole);
}

bool Router::notify(QObject *receiver, QEvent *event)
{
    QWidget *const widget = receiver->isWidgetType() ? static_cast<QWidget *>(receiver) : nullptr;
    if (breathing && widget && isInput(event->type()) && !mayPass(*widget, *event)) {
        const bool waits =
            event->isSinglePointEvent() && KeyQueue::keepsBack(*widget, static_cast<QSinglePointEvent &>(*event));
        if (!waits)
            postEvent(receiver, event->clone());            // comes again, before whatever is newer
        event->setAccepted(event->type() != QEvent::Close); // Qt would hide the window.
        return true;
    }
    if (stopsFor(widget, *event)) {
        breathingFor->cancelButton->view()->click();
        return true;
    }
    if (isEffectOfKey(*event))
        KeyQueue::noteEffect();
    if (event->type() == QEvent::FocusAboutToChange && receiver->isWindowType())
        Keys::finishComposing();
    ++depth;
    const auto ending = qScopeGuard([this] { // also where an error passes through to the event around this one
        if (--depth == 0)
            Control::View::clearReleased();
    });
    const bool taken = isTaken(event->type());
    const QScopedValueRollback acting(takenLast, taken ? event->type() : takenLast);
    const bool paints = event->type() == QEvent::Paint;
    const bool isOnItsOwn = paints || loopOfEvent != currentLoop() || (taken && depth == 1);
    const QScopedValueRollback loop(loopOfEvent, currentLoop());
    bool done = true;
    try {
        const auto number = madeIf<TakenEvent>(taken);
        const auto nobodyIsAsked = madeIf<Unattended>(paints);
        const auto frame = madeIf<LoopFrame>(isOnItsOwn);
        try {
            done = (widget && handle(*widget, *event)) || QApplication::notify(receiver, event);
        }
        catch (const Error &error) {
            if (!isOnItsOwn)
                throw;
            ask(error, 0);
        }
    }
    catch (const Leave &) {
    }
    return done;
}

bool Router::handle(QWidget &receiver, QEvent &event)
{
    if (isInput(event.type()) && event.type() != QEvent::MouseMove)
        lastInputTime = monotonic();
    if (event.type() == QEvent::Wheel || event.type() == QEvent::KeyPress)
        PointerInput::separatePresses();
    const bool tappedAlt = endsAltTap(receiver, event);
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
    case QEvent::Wheel:
        if (!breathing && KeyQueue::keepsBack(receiver, static_cast<QSinglePointEvent &>(event)))
            return true;
        if (event.type() == QEvent::Wheel)
            return PointerInput::wheel(receiver, static_cast<QWheelEvent &>(event));
        if (event.type() == QEvent::MouseButtonPress)
            Keys::finishComposing(); // Otherwise Qt and the input method may both write it.
        return PointerInput::mouse(receiver, static_cast<QMouseEvent &>(event));
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop: return PointerInput::drop(receiver, static_cast<QDropEvent &>(event));
    case QEvent::WindowStateChange:
        if (!event.spontaneous() || !receiver.isModal() || !receiver.isMinimized())
            break;
        receiver.setWindowState(receiver.windowState() & ~Qt::WindowMinimized); // The program waits for its answer.
        return true;
    case QEvent::KeyPress:
        if (Keys::endsComposing(static_cast<QKeyEvent &>(event)))
            Keys::finishComposing();
        break;
    default: break;
    }

    Control::View *const view = Control::View::of(&receiver);
    if (!view) {
        // A menu bar that has the focus must get Alt + letter as a key. Opened by its shortcut, it would take itself
        // for the widget to which the focus goes back, and the window would never get a key again.
        if (event.type() == QEvent::ShortcutOverride && qobject_cast<const QMenuBar *>(&receiver)) {
            event.accept();
            return true;
        }
        if (event.type() == QEvent::KeyRelease)
            Keys::forget(static_cast<QKeyEvent &>(event));
        if (const Control::View *window = Control::View::of(receiver.window()); tappedAlt && window && window->control)
            MenuBar::tapped(window->control->form());
        return event.type() == QEvent::KeyPress && MenuBar::leave(receiver, static_cast<QKeyEvent &>(event));
    }
    switch (event.type()) {
    case QEvent::ShortcutOverride: event.accept(); return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const std::unique_ptr<QKeyEvent> whole = KeyQueue::completed(static_cast<QKeyEvent &>(event));
        QKeyEvent &key = *whole;
        if (view->control) {
            putRight(view->control->form(), key);
            Keys::handle(view->control->form(), key);
        }
        if (view->control && tappedAlt)
            MenuBar::tapped(view->control->form());
        return true;
    }
    case QEvent::InputMethod:
        if (view->control)
            Keys::handle(*view->control, static_cast<QInputMethodEvent &>(event));
        return true;
    case QEvent::InputMethodQuery: {
        auto &query = static_cast<QInputMethodQueryEvent &>(event);
        const bool done = QApplication::notify(&receiver, &event);
        if (query.queries() & Qt::ImEnabled)
            query.setValue(Qt::ImEnabled, view->control && view->imeMode() != Ime::Off);
        return done;
    }
    default: return false;
    }
}

double Keyboard::lastInput()
{
    return lastInputTime;
}

void needApplication()
{
    if (QCoreApplication::instance())
        return;
    static int count = 1;
    static char name[] = "brisk", *arguments[] = {name, nullptr};
    static Router *const application = new Router(count, arguments); // never deleted: widgets may be static
    Q_UNUSED(application);
}
