#include "containers.h"
#include "platform/forms/focus.h"
#include "platform/forms/view.h"

#include <QKeyEvent>

In::In(TabControl &tabs, int tabPage) : container(&tabs), page(tabPage) {}

namespace {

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
    QWidget *client(int page) const override
    {
        return page >= 0 && page < int(pages.size()) ? pages[size_t(page)] : widget.data();
    }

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
            drawCaption(painter, tabBox(i).adjusted(0, 2, 0, 0), tabs.pageCaption(i), Align::Center, Wrap::Never,
                        !tabs.pageEnabled(i));
            if (front && tabs.hasFocus())
                drawFocus(painter, tab.adjusted(2, 3, -2, 2));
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
    double tabWidth(int page) const
    {
        return std::round(textWidth(Caption(tabs.pageCaption(page)).text, tabs.font())) + 24;
    }

    TabControl &tabs;
    std::vector<QWidget *> pages;
};

}

TabControl::TabControl(In in, const char *name, const Place &place, const QStringList &captions, const Extra &extra)
    : Control(in, name, place, {}, extra), aspect(this, {{}, 0, 330})
{
    for (const QString &caption : captions)
        aspect->pages += Page{caption};
}

std::unique_ptr<Control::View> TabControl::makeView()
{
    return std::make_unique<TabView>(*this);
}

void TabControl::setPage(int page)
{
    if (page < 0 || page >= pageCount() || !set(aspect->page, page))
        return;
    const Focus::Running together;
    Focus::check(*this);
    on.click.raise(*this);
}

void TabControl::setPageEnabled(int page, bool enabled)
{
    if (page >= 0 && page < pageCount())
        set(aspect->pages[page].enabled, enabled);
}
