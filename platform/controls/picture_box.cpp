#include "containers.h"
#include "platform/forms/canvas.h"

namespace {

// Places the docked pictures of a container along its edges, in load order.
void arrange(const Control &container)
{
    QRectF free({}, container.innerSize());
    for (Control *c : container.contained()) {
        const auto box = dynamic_cast<PictureBox *>(c);
        if (!box || box->dock() == PictureBox::Free || !box->visible())
            continue;
        const bool across = box->dock() == PictureBox::Top || box->dock() == PictureBox::Bottom;
        QRectF place(free.topLeft(),
                     across ? QSizeF(free.width(), box->height()) : QSizeF(box->width(), free.height()));
        switch (box->dock()) {
        case PictureBox::Bottom:
            place.moveBottom(free.bottom());
            free.setBottom(place.top());
            break;
        case PictureBox::Right:
            place.moveRight(free.right());
            free.setRight(place.left());
            break;
        case PictureBox::Top: free.setTop(place.bottom()); break;
        case PictureBox::Left: free.setLeft(place.right()); break;
        case PictureBox::Free: break;
        }
        box->place({place.left(), place.top(), std::max(0.0, place.width()), std::max(0.0, place.height())});
    }
}

}

class PictureBoxView final : public Control::View {
public:
    explicit PictureBoxView(PictureBox &b) : View(b), box(b) {}

    bool takesFocus() const override { return box.on.keyDown || box.on.keyPress || box.on.keyUp || box.on.gotFocus; }
    QPointF scaled(QPointF pixels) const override { return box.canvas->scaled(pixels - edge()); }

    void paint(QPainter &painter) override
    {
        painter.translate(edge());
        box.canvas->paint(painter);
        painter.translate(-edge());
        if (box.border() > 0)
            drawFrame(painter, widget->rect(), toQt(SystemColor::Shadow));
    }

private:
    QPointF edge() const { return box.border() > 0 ? QPointF(1, 1) : QPointF(); }
    PictureBox &box;
};

PictureBox::PictureBox(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), Surface(static_cast<Control &>(*this)),
      aspect(this, {.picture = Picture::resource(extra.picture), .autoSize = extra.autoSize})
{
    changed();
}

std::unique_ptr<Control::View> PictureBox::makeView()
{
    return std::make_unique<PictureBoxView>(*this);
}

QSizeF PictureBox::innerSize() const
{
    const double edges = border() > 0 ? 2 * twipsPerPixel : 0;
    return {std::max(0.0, width() - edges), std::max(0.0, height() - edges)};
}

void PictureBox::setPicture(const Picture &picture)
{
    aspect->picture = picture;
    clear();
    changed();
}

void PictureBox::changed()
{
    if (aspect->autoSize && !aspect->picture.isEmpty()) {
        const QSizeF edges = QSizeF(width(), height()) - innerSize();
        const QSizeF size = QSizeF(aspect->picture.pixels()) * twipsPerPixel + edges;
        place({left(), top(), size.width(), size.height()});
    }
    containerResized();
    Control::changed();
}

void PictureBox::place(const Place &p, At at)
{
    const Place before = place();
    Control::place(p, at);
    if (place() != before)
        containerResized();
}

void PictureBox::containerResized()
{
    if (aspect->dock != Free)
        arrange(*container());
}
