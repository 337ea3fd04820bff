#include "ranges.h"

#include "platform/forms/view.h"

#include <algorithm>
#include <QScrollBar>
#include <QSignalBlocker>

// Never takes the focus: an open editor stays open while its table is scrolled.
class ScrollBar::Slider final : public View {
public:
    explicit Slider(ScrollBar &b)
        : View(b, new QScrollBar(dynamic_cast<VScrollBar *>(&b) ? Qt::Vertical : Qt::Horizontal)), bar(b)
    {
        slider().setTracking(false);
        QObject::connect(&slider(), &QScrollBar::sliderMoved, widget,
                         [this](int value) { take(value, bar.on.scroll); });
        QObject::connect(&slider(), &QScrollBar::valueChanged, widget,
                         [this](int value) { take(value, bar.on.change); });
    }

    void update() override
    {
        if (slider().isSliderDown())
            return;
        const QSignalBlocker quiet(slider());
        slider().setRange(bar.min(), std::max(bar.min(), bar.max()));
        slider().setSingleStep(bar.smallChange());
        slider().setPageStep(bar.largeChange());
        slider().setValue(bar.value());
    }

private:
    QScrollBar &slider() const { return static_cast<QScrollBar &>(*widget); }
    void take(int value, Event<> &event)
    {
        if (!control)
            return;
        bar.range->value = std::clamp(value, bar.min(), std::max(bar.min(), bar.max()));
        event.raise(bar);
        if (control)
            update();
    }

    ScrollBar &bar;
};

namespace {

bool isShort(int value, At at)
{
    return ensure(value >= -32768 && value <= 32767, Err::Overflow, at);
}

}

ScrollBar::ScrollBar(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra.with<Events>()), on(static_cast<Events &>(Control::on)), range(this, {})
{}

std::unique_ptr<Control::View> ScrollBar::makeView()
{
    return std::make_unique<Slider>(*this);
}

void ScrollBar::setMin(int v, At at)
{
    if (isShort(v, at))
        limit(v, max());
}

void ScrollBar::setMax(int v, At at)
{
    if (isShort(v, at))
        limit(min(), v);
}

void ScrollBar::setValue(int v, At at)
{
    const auto [low, high] = std::minmax(range->min, range->max);
    if (isShort(v, at) && ensure(v >= low && v <= high, Err::BadValue, at))
        go(v);
}

void ScrollBar::setSmallChange(int v, At at)
{
    if (isShort(v, at) && ensure(v >= 1, Err::BadValue, at))
        set(range->small_, v);
}

void ScrollBar::setLargeChange(int v, At at)
{
    if (isShort(v, at) && ensure(v >= 1, Err::BadValue, at))
        set(range->large, v);
}

// While new limits are set one after the other, the lower may stand above the upper.
void ScrollBar::limit(int newMin, int newMax)
{
    range->min = newMin;
    range->max = newMax;
    changed();
    const auto [low, high] = std::minmax(newMin, newMax);
    go(std::clamp(range->value, low, high));
}

void ScrollBar::go(int v)
{
    if (set(range->value, v))
        on.change.raise(*this);
}
