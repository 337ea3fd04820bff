#include "ranges.h"
#include "platform/forms/view.h"
#include "platform/values/value.h"

#include <QTimer>

namespace {

class UpDownView final : public Control::View {
public:
    explicit UpDownView(UpDown &u) : View(u), upDown(u)
    {
        repeat.callOnTimeout([this] {
            if (!control || !down)
                return repeat.stop();
            repeat.setInterval(60);
            step();
        });
    }

    void click() override {}

    void aim(QPointF at) override
    {
        up = at.y() < widget->height() / 2.0;
        repeat.start(400);
        step();
    }

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const double half = std::floor(box.height() / 2);
        for (const bool upper : {true, false}) {
            const QRectF key =
                upper ? QRectF(0, 0, box.width(), half + 1) : QRectF(0, half, box.width(), box.height() - half);
            painter.fillRect(key, toQt(down && up == upper ? SystemColor::Shadow : SystemColor::Face));
            drawFrame(painter, key, toQt(SystemColor::Shadow));
            const double size = std::min(key.width(), key.height()) / 4;
            const QColor color = toQt(widget->isEnabled() ? SystemColor::Text : SystemColor::GreyText);
            drawTriangle(painter, key.center(), upper ? Qt::UpArrow : Qt::DownArrow, size, size / 2, color);
        }
    }

private:
    void step() { upDown.setValue(std::clamp(upDown.value() + (up ? 1 : -1), upDown.min(), upDown.max())); }

    UpDown &upDown;
    QTimer repeat;
    bool up = false;
};

}

UpDown::UpDown(In in, const char *name, const Place &place, TextBox &box, int min, int max)
    : Control(in, name, place), buddy(box), aspect(this, {min, max, min})
{}

std::unique_ptr<Control::View> UpDown::makeView()
{
    return std::make_unique<UpDownView>(*this);
}

// What was typed into the box counts as well.
int UpDown::value() const
{
    return isNumeric(buddy.text()) ? int(std::clamp(leadingNumber(buddy.text()), double(min()), double(max())))
                                   : aspect->value;
}

void UpDown::setValue(int value)
{
    value = std::clamp(value, min(), std::max(min(), max()));
    const bool isNew = set(aspect->value, value);
    buddy.setText(QString::number(value));
    if (isNew)
        on.change.raise(*this);
}
