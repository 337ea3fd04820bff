#include "focus.h"

#include "form.h"
#include "keys.h"
#include "patience.h"
#include "view.h"
#include "platform/system/x_server.h"

#include <cstdlib>
#include <memory>
#include <QApplication>
#include <QPointer>
#include <QTimer>
#include <utility>

#include <xcb/xcb.h>

namespace {

auto &order = *new std::vector<Form *>; // visible forms, the active one last; static forms end later than this
Form *shownLast = nullptr;
QPointer<QWidget> calledWindow;
int patienceLeft = 0;
Form *toldForm = nullptr;
Control *told = nullptr;
bool moved = false; // It has moved since the last telling, even if it came back.
int running = 0;

Control *watcherOf(Control *c)
{
    while (c && !(c->view() && c->view()->watchesFocus()))
        c = c->container();
    return c;
}

}

Form *Focus::activeForm()
{
    return order.empty() ? nullptr : order.back();
}

Control *Focus::now()
{
    const Form *form = activeForm();
    return form ? form->activeControl() : nullptr;
}

Form *Focus::broughtForward()
{
    return shownLast && shownLast->view() ? shownLast : nullptr;
}

// While the program itself stands still, no window can get the keys, and no timer counts.
void Focus::await(QWidget &window)
{
    constexpr int step = 50;
    static QTimer *clock = nullptr;
    if (!clock) {
        clock = new QTimer(qApp);
        clock->callOnTimeout([] {
            patienceLeft -= step;
            if (patienceLeft > 0)
                return;
            calledWindow = nullptr;
            clock->stop();
        });
    }
    calledWindow = &window;
    patienceLeft = Patience::calledWindow;
    clock->start(step);
}

void Focus::arrived(const QWidget &window)
{
    if (calledWindow == &window)
        patienceLeft = std::min(patienceLeft, Patience::afterthought);
}

bool Focus::hasKeys(const QWidget &window)
{
    xcb_connection_t *const server = XServer::connection();
    if (!server)
        return QApplication::activeWindow() == &window;
    const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> answer(
        xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr), &std::free);
    return answer && answer->focus == window.winId();
}

// The window manager may think the wish out of date, but a program may pass on its own keys.
void Focus::handKeysTo(QWidget &window)
{
    window.activateWindow();
    if (xcb_connection_t *const server = XServer::connection()) {
        xcb_set_input_focus(server, XCB_INPUT_FOCUS_PARENT, xcb_window_t(window.winId()), XCB_CURRENT_TIME);
        xcb_flush(server);
    }
}

QWidget *Focus::awaited()
{
    if (!calledWindow || !calledWindow->isVisible())
        return nullptr;
    const bool isThere = calledWindow == QApplication::activeWindow() && hasKeys(*calledWindow);
    return isThere ? nullptr : calledWindow.data();
}

void Focus::bringForward(Form &form)
{
    if (!form.overModal) {
        shownLast = &form;
        if (form.view())
            await(*form.view()->widget);
    }
    activate(form);
}

void Focus::takeBack()
{
    if (Form *form = activeForm(); form && form->view()) {
        bringForward(*form);
        form->view()->widget->activateWindow();
    }
}

void Focus::activate(Form &form)
{
    if (activeForm() == &form || form.overModal)
        return;
    if (shownLast != &form) {
        shownLast = nullptr;
        calledWindow = nullptr;
    }
    std::erase(order, &form);
    order.push_back(&form);
    settle();
}

void Focus::deactivate(Form &form)
{
    std::erase(order, &form);
    if (shownLast == &form)
        shownLast = nullptr;
    takeBack();
    settle();
}

bool Focus::canTake(const Control &control)
{
    if (control.takesNoFocus || !control.view() || !control.view()->takesFocus())
        return false;
    for (const Control *c = &control; c->container(); c = c->container()) {
        const QWidget *page = c->view()->widget->parentWidget();
        const QWidget *holder = c->container()->view()->widget;
        if (!c->visible() || !c->enabled() || (page != holder && !page->isVisibleTo(holder)))
            return false;
    }
    return control.form().enabled();
}

void Focus::set(Control &control)
{
    Form &form = control.form();
    if (form.focused == &control)
        return;
    const bool active = activeForm() == &form;
    Control *const before = std::exchange(form.focused, &control);
    moved |= active;
    Keys::finishComposing();
    control.view()->widget->setFocus();
    control.view()->widget->update();
    if (before && before->view())
        before->view()->widget->update();
    if (active)
        settle();
}

void Focus::check(const Control &changed)
{
    Form &form = changed.form();
    if (!changed.contains(form.focused) || canTake(*form.focused))
        return;
    if (Control *other = next(form, form.focused))
        return set(*other);
    form.focused = nullptr;
    moved |= activeForm() == &form;
    settle();
}

void Focus::forget(const Control &control)
{
    if (told == &control)
        told = nullptr;
    if (shownLast == &control)
        shownLast = nullptr;
    if (toldForm == &control)
        toldForm = nullptr;
    std::erase_if(order, [&](const Form *f) { return f == &control; });
    if (!control.container())
        return;
    Form &form = control.form();
    if (form.focused == &control)
        form.focused = nullptr;
    if (form.watcher == &control)
        form.watcher = nullptr;
}

Control *Focus::next(const Form &form, const Control *from, bool backward)
{
    const auto &tabs = form.tabOrder;
    const int count = int(tabs.size());
    const int start = from ? from->tabIndex() : backward ? count : -1;
    for (int step = 1; step <= count; ++step) {
        Control *c = tabs[size_t(((backward ? start - step : start + step) % count + count) % count)];
        if (c != from && c->tabStop() && canTake(*c) && c->view()->tabStop())
            return c;
    }
    return nullptr;
}

void Focus::settle()
{
    if (running)
        return;
    for (;;) {
        Form *const form = activeForm();
        if (told && (moved || told != now())) {
            moved = false;
            Control *const left = std::exchange(told, nullptr);
            left->on.lostFocus.raise(*left);
        }
        else if (form && form->watcher && form->watcher != watcherOf(form->focused)) {
            std::exchange(form->watcher, nullptr)->view()->focusLeft();
        }
        else if (toldForm && toldForm != form) {
            std::exchange(toldForm, nullptr)->deactivated();
        }
        else if (toldForm != form) {
            toldForm = form;
            form->activated();
        }
        else if (told != now() && form->watcher != watcherOf(now())) {
            form->watcher = watcherOf(now());
            form->watcher->view()->focusEntered();
        }
        else if (told != now()) {
            moved = false;
            told = now();
            told->view()->focusGot();
            told->on.gotFocus.raise(*told);
        }
        else {
            moved = false;
            return;
        }
    }
}

Focus::Running::Running()
{
    ++running;
}

Focus::Running::~Running()
{
    if (--running == 0)
        settle();
}

Focus::Nested::Nested() : before(std::exchange(running, 0))
{
    settle();
}
Focus::Nested::~Nested()
{
    running = before;
}
