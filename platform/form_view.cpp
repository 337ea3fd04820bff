#include "form_view.h"

#include "canvas.h"

#include <QCloseEvent>

namespace {

class Window final : public QWidget {
public:
    explicit Window(FormView &v) : view(v) {}

private:
    void closeEvent(QCloseEvent *event) override
    {
        event->ignore();                    // unloading closes it, if the form agrees
        if (view.control)
            view.form.unload(CloseBy::ControlMenu);
    }
    FormView &view;
};

class Area final : public QWidget {
public:
    explicit Area(FormView &v) : QWidget(v.widget), view(v) {}

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (view.control)
            view.paint(painter);
    }
    FormView &view;
};

}

FormView::FormView(Form &f) : View(f, new Window(*this)), form(f), area(new Area(*this))
{
    setFlags();
}

void FormView::setFlags()
{
    Qt::WindowFlags flags = Qt::Window;
    widget->setWindowFlags(flags);
}

void FormView::update()
{
    widget->setWindowTitle(form.caption());
    area->update();
}

void FormView::place()
{
    const QSizeF inner = form.innerSize();
    const QSize size(toPixels(Twips(inner.width())), toPixels(Twips(inner.height())));
    widget->move(toPixels(form.left()), toPixels(form.top()));
    widget->resize(size);
    area->setGeometry(QRect({}, size));
}

void FormView::paint(QPainter &painter)
{
    form.canvas->paint(painter);
}

QPointF FormView::scaled(QPointF pixels) const
{
    return form.canvas->scaled(pixels);
}

void FormView::show() { widget->show(); }
void FormView::hide() { widget->hide(); }

void FormView::bringToFront()
{
    widget->raise();
    widget->activateWindow();
}
