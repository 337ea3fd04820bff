#include "line_list.h"

#include <QMouseEvent>
#include <QScrollBar>
#include <QSignalBlocker>

namespace {

constexpr int indentStep = 16, barWidth = 15; // pixels

void paintSign(QPainter &painter, const QRectF &box, LineList::Sign sign, const QColor &color)
{
    if (sign != LineList::Sign::Leaf)
        return drawTriangle(painter, box.center(), sign == LineList::Sign::Closed ? Qt::RightArrow : Qt::DownArrow, 4.5,
                            2.5, color);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawEllipse(box.center(), 1.5, 1.5);
    painter.restore();
}

}

LineList::LineList(QWidget *parent) : QWidget(parent), bar(new QScrollBar(Qt::Vertical, this))
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    bar->hide();
    connect(bar, &QScrollBar::valueChanged, this, [this](int value) { scrolled(value); });
}

int LineList::lineHeight(const Font &font)
{
    return int(std::lround(emPixels(font) * 1.3)) + 1;
}
int LineList::fitting() const
{
    return std::max(1, inner().height() / lineHeight(look().font));
}

int LineList::revealing(int line) const
{
    return line < 0 ? top : std::clamp(top, std::max(0, line - fitting() + 1), line);
}

void LineList::show(int newCount, int newTop)
{
    count = newCount;
    top = std::clamp(newTop, 0, limit());
    const QSignalBlocker quiet(bar);
    bar->setGeometry(inner().right() - barWidth + 1, 1, barWidth, inner().height());
    bar->setRange(0, limit());
    bar->setPageStep(fitting());
    bar->setValue(top);
    bar->setVisible(limit() > 0);
    update();
}

int LineList::key(int pressedKey, int from) const
{
    const int last = count - 1, page = std::max(1, fitting() - 1);
    switch (pressedKey) {
    case Qt::Key_Up: return std::max(from - 1, std::min(0, last));
    case Qt::Key_Down: return std::min(from + 1, last);
    case Qt::Key_PageUp: return std::max(from - page, std::min(0, last));
    case Qt::Key_PageDown: return std::min(from + page, last);
    case Qt::Key_Home: return std::min(0, last);
    case Qt::Key_End: return last;
    default: return from;
    }
}

int LineList::lineAt(QPoint at) const
{
    const int line = top + (at.y() - inner().top()) / lineHeight(look().font);
    return at.y() < inner().top() ? std::max(top - 1, 0) : line < count ? line : -1;
}

void LineList::mousePressEvent(QMouseEvent *event)
{
    const QPoint at = event->position().toPoint();
    const int hit = lineAt(at);
    if (event->button() != Qt::LeftButton)
        return;
    const Line l = hit < 0 ? Line() : line(hit);
    const bool onSign = l.sign != Sign::None && at.x() < (l.indent + 1) * indentStep && at.x() >= l.indent * indentStep;
    held = !onSign;
    touched(hit, onSign ? Touch::Sign : Touch::Press);
}

void LineList::mouseDoubleClickEvent(QMouseEvent *event)
{
    const int hit = lineAt(event->position().toPoint());
    if (!entered)
        mousePressEvent(event);
    else if (event->button() == Qt::LeftButton && hit >= 0)
        entered(hit);
}

void LineList::mouseMoveEvent(QMouseEvent *event)
{
    const int hit = lineAt(event->position().toPoint());
    if (hit >= 0 && held && event->buttons() & Qt::LeftButton)
        touched(hit, Touch::Drag);
}

void LineList::wheelEvent(QWheelEvent *event)
{
    turned += event->angleDelta().y();
    const int steps = turned / 120;
    turned -= steps * 120;
    if (steps != 0 && limit() > 0)
        scrolled(std::clamp(top - (fitting() == 1 ? steps : 3 * steps), 0, limit()));
}

void LineList::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    const Look l = look();
    const double hair = 1 / devicePixelRatioF(), em = emPixels(l.font);
    const int height = lineHeight(l.font), right = bar->isHidden() ? inner().right() : bar->x() - 1;
    painter.fillRect(event->rect(), l.ground);
    painter.setClipRect(inner());
    const int end = std::min(count, top + fitting()); // No line is cut through.
    for (int i = top, y = inner().top(); i < end; ++i, y += height) {
        if (!event->rect().intersects(QRect(0, y, width(), height)))
            continue;
        const Line shownLine = line(i);
        const QRect box(QPoint(inner().left(), y), QPoint(right, y + height - 1));
        QColor color = l.text;
        if (shownLine.selected) {
            painter.fillRect(box, toQt(SystemColor::Highlight));
            color = toQt(SystemColor::HighlightText);
        }
        int x = box.left() + shownLine.indent * indentStep;
        if (shownLine.sign != Sign::None) {
            paintSign(painter, QRectF(x, y, indentStep, height), shownLine.sign, color);
            x += indentStep;
        }
        drawText(painter, QPointF(x + 3, y + std::round((height - em) / 2 / hair) * hair), shownLine.text, l.font,
                 color);
        if (shownLine.current && l.focused) {
            painter.setPen(QPen(color, 0, Qt::DotLine));
            painter.drawRect(QRectF(box).adjusted(0, 0, -hair, -hair));
        }
    }
    painter.setClipping(false);
    drawFrame(painter, rect(), toQt(l.focused ? SystemColor::Highlight : SystemColor::Shadow));
}
