#include "driver.h"

#include "platform/forms/view.h"

#include <QApplication>
#include <QKeySequence>
#include <QMimeData>
#include <QMouseEvent>
#include <QUrl>
#include <QWindow>

namespace {

QWindow &windowOf(Control &control)
{
    return *control.form().view()->widget->windowHandle();
}

void send(Form &form, QEvent::Type type, const char *keys, bool repeated = false)
{
    const QKeyCombination keyed = QKeySequence::fromString(QString::fromUtf8(keys))[0];
    const int key = keyed.key();
    QString text;
    if (key < 0x10000)
        text = keyed.keyboardModifiers() & Qt::ShiftModifier ? QString(QChar(key)) : QString(QChar(key)).toLower();
    else if (key == Qt::Key_Return || key == Qt::Key_Enter)
        text = "\r";
    else if (key == Qt::Key_Escape || key == Qt::Key_Backspace)
        text = key == Qt::Key_Escape ? "\x1b" : "\b";
    QKeyEvent event(type, key, keyed.keyboardModifiers(), text, repeated);
    if (form.isLoaded())
        QApplication::sendEvent(&windowOf(form), &event);
}

// Qt makes a double click out of two presses, so it has none for a window.
void mouse(Control &control, QEvent::Type type, const Hand &hand, bool toWidget = false)
{
    if (!control.view())
        return;
    QWidget &widget = *control.view()->client(-1);
    const QPointF middle(widget.width() / 2., widget.height() / 2.);
    const QPointF at(hand.x == Hand::middle ? middle.x() : hand.x / 15,
                     hand.y == Hand::middle ? middle.y() : hand.y / 15);
    const Qt::MouseButton button = hand.button == 4 ? Qt::MiddleButton : Qt::MouseButton(hand.button);
    const Qt::MouseButton changes = type == QEvent::MouseMove ? Qt::NoButton : button;
    const Qt::MouseButton held = type == QEvent::MouseButtonRelease ? Qt::NoButton : button;
    Qt::KeyboardModifiers shift;
    shift.setFlag(Qt::ShiftModifier, hand.shift & 1);
    shift.setFlag(Qt::ControlModifier, hand.shift & 2);
    shift.setFlag(Qt::AltModifier, hand.shift & 4);
    QWindow &window = windowOf(control);
    const QPointF global = widget.mapToGlobal(at), local = toWidget ? at : global - window.mapToGlobal(QPointF());
    QCursor::setPos(global.toPoint());
    QMouseEvent event(type, local, local, global, changes, held, shift);
    QApplication::sendEvent(toWidget ? static_cast<QObject *>(&widget) : &window, &event);
}

}

void press(Form &form, const char *keys)
{
    keyDown(form, keys);
    keyUp(form, keys);
}

void keyDown(Form &form, const char *keys, bool repeated)
{
    send(form, QEvent::KeyPress, keys, repeated);
}
void keyUp(Form &form, const char *keys)
{
    send(form, QEvent::KeyRelease, keys);
}

void type(Form &form, const QString &text)
{
    for (const QChar c : text) {
        for (const auto what : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(what, c.toUpper().unicode(), c.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, c);
            QApplication::sendEvent(&windowOf(form), &event);
        }
    }
}

void compose(Form &form, const QString &reading)
{
    QInputMethodEvent event(reading, {});
    QApplication::sendEvent(form.activeControl()->view()->widget, &event);
}

void commit(Form &form, const QString &text)
{
    QInputMethodEvent event;
    event.setCommitString(text);
    QApplication::sendEvent(form.activeControl()->view()->widget, &event);
}

void mouseDown(Control &control, Hand hand)
{
    mouse(control, QEvent::MouseButtonPress, hand);
}
void mouseMove(Control &control, Hand hand)
{
    mouse(control, QEvent::MouseMove, hand);
}
void mouseUp(Control &control, Hand hand)
{
    mouse(control, QEvent::MouseButtonRelease, hand);
}

void click(Control &control, Hand hand)
{
    mouseDown(control, hand);
    mouseUp(control, hand);
}

void doubleClick(Control &control, Hand hand)
{
    click(control, hand);
    clickAgain(control, hand);
}

void clickAgain(Control &control, Hand hand)
{
    mouse(control, QEvent::MouseButtonDblClick, hand, true);
    mouse(control, QEvent::MouseButtonRelease, hand, true);
}

void wheel(Control &control, int delta)
{
    const QWidget &widget = *control.view()->widget;
    const QPointF global = widget.mapToGlobal(QPointF(widget.width() / 2., widget.height() / 2.));
    QWindow &window = windowOf(control);
    QWheelEvent event(window.mapFromGlobal(global), global, {}, {0, delta}, Qt::NoButton, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(&window, &event);
}

void drop(Control &control, const QString &text, const QStringList &files)
{
    QMimeData data;
    if (!text.isEmpty())
        data.setText(text);
    QList<QUrl> addresses;
    for (const QString &file : files)
        addresses += QUrl::fromLocalFile(file);
    data.setUrls(addresses);
    QWindow &window = windowOf(control);
    const QPointF place = window.mapFromGlobal(control.view()->widget->mapToGlobal(QPointF(3, 3)));
    QDragEnterEvent enter(place.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&window, &enter);
    QDropEvent event(place, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    if (enter.isAccepted())
        QApplication::sendEvent(&window, &event);
}
