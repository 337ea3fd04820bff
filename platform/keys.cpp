#include "keys.h"

#include "focus.h"
#include "form.h"
#include "view.h"

#include <QKeyEvent>

int Keys::shift(Qt::KeyboardModifiers m)
{
    return (m & Qt::ShiftModifier ? 1 : 0) | (m & Qt::ControlModifier ? 2 : 0) | (m & Qt::AltModifier ? 4 : 0);
}

int Keys::code(const QKeyEvent &event)
{
    switch (event.key()) {
    case Qt::Key_Backspace: return 8;
    case Qt::Key_Tab: case Qt::Key_Backtab: return 9;
    case Qt::Key_Return: case Qt::Key_Enter: return 13;
    case Qt::Key_Escape: return 27;
    default: return event.key() < 256 ? event.key() : 0;
    }
}

void Keys::handle(Form &form, QKeyEvent &event)
{
    Focus::settle();
    Key key{code(event), shift(event.modifiers())};
    Control *control = form.activeControl();
    if (event.type() == QEvent::KeyRelease) {
        if (form.keyPreview)
            form.on.keyUp.raise(form, key);
        if (key.code && control)
            control->on.keyUp.raise(*control, key);
        return;
    }
    Control *button = key.code == 27 ? form.cancelButton : key.code == 13 ? form.defaultButton : nullptr;
    if (control && control->view()->clicksOn(key))
        button = control;
    if (button && button->visible() && button->enabled())
        return button->view()->click();
    if (form.keyPreview)
        form.on.keyDown.raise(form, key);
    if (key.code && control)
        control->on.keyDown.raise(*control, key);
    if (key.code == 9)
        if (Control *next = Focus::next(form, control, key.shift & 1))
            Focus::set(*next);
}
