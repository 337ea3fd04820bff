#include "containers.h"

#include "canvas.h"

#include <QKeyEvent>

namespace {

class FrameView final : public Control::View {
public:
    using View::View;

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const double em = emPixels(control->font());
        painter.fillRect(box, toQt(control->backColor()));
        const double textWidth = ::textWidth(Caption(control->caption()).text, control->font());
        if (control->border() != 0) {
            const QRectF text(8, 0, textWidth + 8, em);
            painter.save();
            if (textWidth > 0)
                painter.setClipRegion(QRegion(widget->rect()) - text.toRect());
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setPen(toQt(SystemColor::Shadow));
            painter.drawRoundedRect(box.adjusted(0.5, std::floor(em / 2) + 0.5, -0.5, -0.5), 3, 3);
            painter.restore();
        }
        drawCaption(painter, {12, 0, box.width() - 16, em}, control->caption(), Align::Default);
    }
};

class PanelView final : public Control::View {
public:
    explicit PanelView(Panel3D &p) : View(p), panel(p) {}

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        painter.fillRect(box, toQt(panel.backColor()));
        const QColor light = toQt(SystemColor::ButtonHighlight), dark = toQt(SystemColor::Shadow);
        if (panel.bevel())
            drawEdges(painter, box, panel.bevel() == 1 ? dark : light, panel.bevel() == 1 ? light : dark);
        drawCaption(painter, box.adjusted(2, 2, -2, -2), panel.caption(), Align::Center, true);
    }

private:
    Panel3D &panel;
};

// Places the docked pictures of a container along its edges, in load order.
void arrange(const Control &container)
{
    static bool arranging = false;
    if (std::exchange(arranging, true))
        return;
    QRectF free({}, container.innerSize());
    for (Control *c : container.contained()) {
        const auto box = dynamic_cast<PictureBox *>(c);
        if (!box || box->dock() == PictureBox::Free || !box->visible())
            continue;
        const bool across = box->dock() == PictureBox::Top || box->dock() == PictureBox::Bottom;
        QRectF place(free.topLeft(), across ? QSizeF(free.width(), box->height()) : QSizeF(box->width(), free.height()));
        switch (box->dock()) {
        case PictureBox::Bottom: place.moveBottom(free.bottom()); free.setBottom(place.top()); break;
        case PictureBox::Right:  place.moveRight(free.right()); free.setRight(place.left()); break;
        case PictureBox::Top:    free.setTop(place.bottom()); break;
        default:                 free.setLeft(place.right()); break;
        }
        box->place({place.left(), place.top(), std::max(0.0, place.width()), std::max(0.0, place.height())});
    }
    arranging = false;
}

}

Frame::Frame(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra)
{
}

std::unique_ptr<Control::View> Frame::makeView() { return std::make_unique<FrameView>(*this); }

Panel3D::Panel3D(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Frame(in, name, place, caption, extra), look(this, {2})
{
}

std::unique_ptr<Control::View> Panel3D::makeView() { return std::make_unique<PanelView>(*this); }
int Panel3D::bevel() const { return look->bevel; }
void Panel3D::setBevel(int bevel) { set(look->bevel, bevel); }

class PictureBoxView final : public Control::View {
public:
    explicit PictureBoxView(PictureBox &b) : View(b), box(b) {}

    bool takesFocus() const override { return box.on.keyDown || box.on.keyPress || box.on.keyUp || box.on.gotFocus; }
    QPointF scaled(QPointF pixels) const override { return box.canvas->scaled(pixels - edge()); }

    void update() override
    {
        QRegion shape;
        for (const auto &corners : box.look->shape)
            shape += QRegion(QPolygonF(corners).toPolygon(), Qt::WindingFill);
        if (shape != widget->mask())
            shape.isEmpty() ? widget->clearMask() : widget->setMask(shape);
        widget->update();
    }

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
      look(this, {.picture = Picture::resource(extra.picture), .autoSize = extra.autoSize})
{
    changed();
}

std::unique_ptr<Control::View> PictureBox::makeView() { return std::make_unique<PictureBoxView>(*this); }

QSizeF PictureBox::innerSize() const
{
    const double edges = border() > 0 ? 2 * twipsToPixel : 0;
    return {std::max(0.0, width() - edges), std::max(0.0, height() - edges)};
}

PictureBox::Dock PictureBox::dock() const { return look->dock; }
Picture PictureBox::picture() const { return look->picture; }
bool PictureBox::autoSize() const { return look->autoSize; }
void PictureBox::setDock(Dock dock) { set(look->dock, dock); }
void PictureBox::setAutoSize(bool fits) { set(look->autoSize, fits); }
void PictureBox::setShape(const QList<QList<QPointF>> &pixels) { set(look->shape, pixels); }

void PictureBox::setPicture(const Picture &picture)
{
    look->picture = picture;
    clear();
    changed();
}

void PictureBox::changed()
{
    if (look->autoSize && !look->picture.isEmpty()) {
        const QSizeF edges = QSizeF(width(), height()) - innerSize(), size = QSizeF(look->picture.pixels()) * twipsToPixel + edges;
        place({left(), top(), size.width(), size.height()});
    }
    containerResized();
    Control::changed();
}

void PictureBox::place(const Place &p, At at)
{
    Control::place(p, at);
    containerResized();
}

void PictureBox::containerResized()
{
    if (look->dock != Free)
        arrange(*container());
}

class TabView final : public Control::View {
public:
    explicit TabView(TabControl &t) : View(t), tabs(t)
    {
        for (int i = 0; i < tabs.pageCount(); ++i) {
            const auto page = new QWidget(widget);
            page->setVisible(i == tabs.page());
            pages.push_back(page);
        }
    }

    bool takesFocus() const override { return true; }
    QWidget *client(int page) const override { return page >= 0 && page < int(pages.size()) ? pages[size_t(page)] : widget.data(); }

    void place() override
    {
        View::place();
        for (QWidget *page : pages)
            page->setGeometry(widget->rect());
    }

    void update() override
    {
        for (int i = 0; i < int(pages.size()); ++i)
            pages[size_t(i)]->setVisible(i == tabs.page());
        widget->update();
    }

    // The page changes before the focus comes.
    void aim(QPointF at) override
    {
        for (int i = 0; i < tabs.pageCount(); ++i)
            if (tabs.pageEnabled(i) && tabBox(i).contains(at))
                return tabs.setPage(i);
    }

    void aim(QChar letter) override { tabs.setPage(pageOf(letter)); }
    bool hasAccessKey(QChar letter) const override { return pageOf(letter) >= 0; }
    void click() override {}

    void key(QKeyEvent &event) override
    {
        const int step = event.key() == Qt::Key_Right ? 1 : event.key() == Qt::Key_Left ? -1 : 0;
        for (int i = tabs.page() + step; step && i >= 0 && i < tabs.pageCount(); i += step)
            if (tabs.pageEnabled(i))
                return tabs.setPage(i);
    }

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const double under = toPixels(tabs.tabHeight());
        const QColor lines = toQt(SystemColor::Shadow), face = toQt(tabs.backColor());
        painter.fillRect(box, face);
        drawFrame(painter, box.adjusted(0, under, 0, 0), lines);
        for (int i = 0; i < tabs.pageCount(); ++i) {
            const bool front = i == tabs.page();
            const QRectF tab = tabBox(i).adjusted(0, front ? 0 : 2, 0, 0);
            painter.fillRect(tab, front ? face : toQt(0x80000016));
            drawFrame(painter, tab.adjusted(0, 0, 0, 1), lines);
            if (front) {
                painter.fillRect(tab.adjusted(1, 2, -1, 2), face);
                painter.fillRect(QRectF(tab.left(), tab.top(), tab.width(), 2), toQt(SystemColor::Highlight));
            }
            drawCaption(painter, tab, tabs.pageCaption(i), Align::Center, false, !tabs.pageEnabled(i));
            if (front && tabs.hasFocus())
                drawFocus(painter, tab.adjusted(4, 4, -4, -3));
        }
    }

private:
    QRectF tabBox(int page) const
    {
        double x = 0;
        for (int i = 0; i < page; ++i)
            x += tabWidth(i);
        return {x, 0, tabWidth(page), double(toPixels(tabs.tabHeight()))};
    }
    int pageOf(QChar letter) const
    {
        for (int i = 0; i < tabs.pageCount(); ++i)
            if (tabs.pageEnabled(i) && Caption(tabs.pageCaption(i)).isCalledBy(letter))
                return i;
        return -1;
    }
    double tabWidth(int page) const { return std::round(textWidth(Caption(tabs.pageCaption(page)).text, tabs.font())) + 24; }

    TabControl &tabs;
    std::vector<QWidget *> pages;
};

TabControl::TabControl(In in, const char *name, const Place &place, const QStringList &captions, const Extra &extra)
    : Control(in, name, place, {}, extra), look(this, {{}, 0, 330})
{
    for (const QString &caption : captions)
        look->pages += Page{caption};
}

std::unique_ptr<Control::View> TabControl::makeView() { return std::make_unique<TabView>(*this); }

int TabControl::page() const { return look->page; }
int TabControl::pageCount() const { return int(look->pages.size()); }
QString TabControl::pageCaption(int page) const { return look->pages.value(page).caption; }
bool TabControl::pageEnabled(int page) const { return look->pages.value(page).enabled; }
Twips TabControl::tabHeight() const { return look->tabHeight; }
void TabControl::setTabHeight(Twips height) { set(look->tabHeight, height); }

void TabControl::setPage(int page)
{
    if (page >= 0 && page < pageCount() && set(look->page, page))
        on.click.raise(*this);
}

void TabControl::setPageCaption(int page, const QString &caption)
{
    if (page >= 0 && page < pageCount())
        set(look->pages[page].caption, caption);
}

void TabControl::setPageEnabled(int page, bool enabled)
{
    if (page >= 0 && page < pageCount())
        set(look->pages[page].enabled, enabled);
}
