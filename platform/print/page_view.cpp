#include "page_view.h"

#include "replay.h"
#include "platform/forms/view.h"

namespace {

class SheetView final : public Control::View {
public:
    explicit SheetView(PageView &shown) : View(shown), owner(shown) {}

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const Page &page = owner.shownPage();
        painter.fillRect(box, Qt::white);
        if (!page.sheet.isEmpty()) {
            const double scale = box.width() / page.sheet.width() / replayUnits;
            painter.save();
            painter.scale(scale, scale);
            replay(painter, page, Medium::Screen);
            painter.restore();
        }
        if (owner.border() > 0)
            drawFrame(painter, box, toQt(SystemColor::Shadow));
    }

private:
    PageView &owner;
};

}

std::unique_ptr<Control::View> PageView::makeView()
{
    return std::make_unique<SheetView>(*this);
}

void PageView::setPage(const Page &page)
{
    *sheet = page;
    changed();
}
