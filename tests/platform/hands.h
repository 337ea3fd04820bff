// Keys and mouse as they come from the window system.
#pragma once

#include "platform/form.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

#include "platform/view.h"

namespace hands {

inline void key(Control &receiver, Qt::Key key, Qt::KeyboardModifiers modifiers = {}, const QString &text = {})
{
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, key, modifiers, text);
        if (receiver.view())
            QApplication::sendEvent(receiver.view()->widget, &event);
    }
}

// At twips of the control, as its own mouse events tell them.
inline void mouse(Control &receiver, QEvent::Type type, double x, double y, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers modifiers = {})
{
    if (!receiver.view())
        return;
    QWidget *widget = receiver.view()->widget;
    const QPointF at(x / 15, y / 15);
    const bool isMove = type == QEvent::MouseMove;
    QMouseEvent event(type, at, widget->mapToGlobal(at), isMove ? Qt::NoButton : button, type == QEvent::MouseButtonRelease ? Qt::NoButton : button, modifiers);
    QApplication::sendEvent(widget, &event);
}

inline void click(Control &receiver, double x, double y, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers modifiers = {})
{
    mouse(receiver, QEvent::MouseButtonPress, x, y, button, modifiers);
    mouse(receiver, QEvent::MouseButtonRelease, x, y, button, modifiers);
}

inline void doubleClick(Control &receiver, double x, double y, Qt::MouseButton button = Qt::LeftButton)
{
    click(receiver, x, y, button);
    mouse(receiver, QEvent::MouseButtonDblClick, x, y, button);
    mouse(receiver, QEvent::MouseButtonRelease, x, y, button);
}

}
