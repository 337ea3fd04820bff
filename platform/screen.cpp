#include "focus.h"
#include "form.h"
#include "form_view.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

namespace {

Pointer current = Pointer::Default;

QRect freeArea()
{
    needApplication();
    const Form *form = Focus::activeForm();
    const QScreen *screen = form && form->view() ? form->view()->widget->screen() : QGuiApplication::primaryScreen();
    return screen->availableGeometry();
}

}

Twips Screen::left() { return Twips(freeArea().left() * twipsToPixel); }
Twips Screen::top() { return Twips(freeArea().top() * twipsToPixel); }
Twips Screen::width() { return Twips(freeArea().width() * twipsToPixel); }
Twips Screen::height() { return Twips(freeArea().height() * twipsToPixel); }
QPointF Screen::pointerPlace() { return QPointF(QCursor::pos()) * twipsToPixel; }
Pointer Screen::pointer() { return current; }
