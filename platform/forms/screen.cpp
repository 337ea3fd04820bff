#include "screen.h"

#include "focus.h"
#include "form.h"
#include "view.h"
#include "platform/core/application.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

namespace {

Pointer current = Pointer::Default;

Place freeArea(const QScreen &screen)
{
    const QRect area = screen.availableGeometry();
    return {Twips(area.left() * twipsPerPixel), Twips(area.top() * twipsPerPixel), Twips(area.width() * twipsPerPixel),
            Twips(area.height() * twipsPerPixel)};
}

}

Place Screen::active()
{
    needApplication();
    const Form *form = Focus::activeForm();
    return freeArea(form && form->view() ? *form->view()->widget->screen() : *QGuiApplication::primaryScreen());
}

Place Screen::around(const Form &form)
{
    needApplication();
    const QRect place(toPixels(form.left()), toPixels(form.top()), toPixels(form.width()), toPixels(form.height()));
    const QScreen *best = QGuiApplication::primaryScreen();
    int most = 0;
    for (const QScreen *screen : QGuiApplication::screens()) {
        const QRect seen = screen->geometry() & place;
        if (const int size = seen.width() * seen.height(); size > most) {
            most = size;
            best = screen;
        }
    }
    return freeArea(*best);
}

bool Screen::shows(const Form &form)
{
    const Place area = around(form);
    return area.left == left() && area.top == top();
}

QPointF Screen::pointerPlace()
{
    return QPointF(QCursor::pos()) * twipsPerPixel;
}
Pointer Screen::pointer()
{
    return current;
}

void Screen::setPointer(Pointer p)
{
    needApplication();
    if (current != Pointer::Default)
        QGuiApplication::restoreOverrideCursor();
    current = p;
    if (p != Pointer::Default)
        QGuiApplication::setOverrideCursor(toQt(p));
}

QCursor toQt(Pointer p)
{
    switch (p) {
    case Pointer::Cross: return Qt::CrossCursor;
    case Pointer::Text: return Qt::IBeamCursor;
    case Pointer::SizeAll: return Qt::SizeAllCursor;
    case Pointer::SizeNESW: return Qt::SizeBDiagCursor;
    case Pointer::SizeNS: return Qt::SizeVerCursor;
    case Pointer::SizeNWSE: return Qt::SizeFDiagCursor;
    case Pointer::SizeWE: return Qt::SizeHorCursor;
    case Pointer::UpArrow: return Qt::UpArrowCursor;
    case Pointer::Busy: return Qt::WaitCursor;
    case Pointer::Arrow:
    case Pointer::Default: break;
    }
    return Qt::ArrowCursor;
}
