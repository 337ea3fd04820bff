#include "ranges.h"
#include "platform/forms/view.h"

namespace {

class ProgressView final : public Control::View {
public:
    explicit ProgressView(ProgressBar &b) : View(b), bar(b) {}

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        painter.fillRect(box, toQt(SystemColor::Window));
        drawFrame(painter, box, toQt(SystemColor::Shadow));
        const double span = bar.max() - bar.min(), part = span > 0 ? (bar.value() - bar.min()) / span : 0;
        const double done = std::round((box.width() - 4) * std::clamp(part, 0.0, 1.0));
        painter.fillRect(QRectF(2, 2, done, box.height() - 4), toQt(SystemColor::Highlight));
    }

private:
    ProgressBar &bar;
};

}

ProgressBar::ProgressBar(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), aspect(this, {0, 100, double(extra.value)})
{}

std::unique_ptr<Control::View> ProgressBar::makeView()
{
    return std::make_unique<ProgressView>(*this);
}

void ProgressBar::setRange(double min, double max)
{
    set(aspect->min, min);
    set(aspect->max, max);
}

void ProgressBar::setValue(double value)
{
    if (set(aspect->value, std::clamp(value, min(), std::max(min(), max()))))
        refresh(); // seen in the middle of long work
}
