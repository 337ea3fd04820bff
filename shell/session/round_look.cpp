#include "round_look.h"

#include <cmath>
#include <numbers>

namespace {

struct Ball {
    const char *caption;
    int red, green, blue;
};
// clang-format off
constexpr Ball balls[] = {
    {"物件",  47, 104,  67},
    {"見積", 180,  92,  39},
    {"工事", 111,  57, 147},
    {"顧客",  48, 101, 169},
    {"請求", 188,  24,  24},
};
// clang-format on
constexpr int light = 0xF0;
constexpr Color greyBall = 0xC0C0C0;
constexpr Color greyCaption = 0x4C4C4C;
constexpr QPointF drawn(-1, 3); // A ball is seen so far from where it counts.

QPointF direction(QPointF from, QPointF to)
{
    const QPointF way = to - from;
    return way / std::hypot(way.x(), way.y());
}

void fitText(PictureBox &box, const QString &text, double width)
{
    Font font{.name = "ＭＳ Ｐゴシック", .size = 10};
    box.setFont(font);
    font.size = std::max(4.0, std::floor(10 * width / box.textWidth(text)));
    box.setFont(font);
}

void print(PictureBox &box, const QString &text, QPointF at, Color color)
{
    box.currentX = at.x();
    box.currentY = at.y();
    box.drawColor = color;
    box.print(text, Surface::LineEnd::Without);
}

QPointF shadowAt(int hour)
{
    return hour < 6 || hour > 18 ? QPointF(0, -1)
           : hour < 9            ? QPointF(2, 0)
           : hour < 11           ? QPointF(1, 1)
           : hour < 14           ? QPointF(0, 2)
           : hour < 16           ? QPointF(-1, 1)
                                 : QPointF(-2, 0);
}

}

RoundLook::RoundLook(double w, double h) : width(w)
{
    constexpr double degree = std::numbers::pi / 180;
    const double ring = 0.34 * w;
    radius = 0.45 * ring;
    const auto at = [&](double side, double angle, double down) {
        return QPointF(w / 2 + side * ring * std::cos(angle * degree), h / 2 + down * ring * std::sin(angle * degree));
    };
    const QPointF centres[] = {{w / 2, radius}, at(-1, 18, -1), at(-1, 54, 1), at(1, 54, 1), at(1, 18, -1)};
    for (int i = 0; i < 5; ++i)
        places[i] = {centres[i] - QPointF(radius, radius), centres[i] + QPointF(radius, radius)};
    places[Plate] = {QPointF(w / 2 - w / 5, h / 2 - h / 55), QPointF(w / 2 + w / 5, h / 2 + h / 10)};
    places[Square] = {w / 10, h / 20, w / 6, h / 6};
}

QList<Form::Cut> RoundLook::MakeRegion() const
{
    QList<Form::Cut> shape;
    for (int i = 0; i < 5; ++i) {
        const QPointF from = centre(i) + drawn, to = centre((i + 1) % 5) + drawn, along = direction(from, to) * radius;
        const QPointF across = QPointF(along.y(), -along.x()) / radius * width * 0.034;
        Form::Cut ball;
        for (double angle = 0; angle < 360; angle += 360.0 / 41) {
            const double a = angle * std::numbers::pi / 180;
            ball.corners.append(from - QPointF(std::sin(a), std::cos(a)) * radius);
        }
        shape.append(ball);
        shape.append({{from + along + across, from + along - across, to - along - across, to - along + across}});
    }
    for (const Part part : {Plate, Square}) {
        const QRectF &r = places[part];
        shape.append({{r.topLeft(), r.topRight(), r.bottomRight(), r.bottomLeft()}});
    }
    return shape;
}

int RoundLook::hit(double x, double y) const
{
    for (int i = int(places.size()) - 1; i >= 0; --i)
        if (const QRectF &r = places[i]; x > r.left() && x < r.right() && y > r.top() && y < r.bottom())
            return i;
    return -1;
}

void RoundLook::DrawClient(PictureBox &box, int hour, const std::array<bool, 5> &enabled) const
{
    box.setScale(Scale::Pixels);
    box.clear();
    for (int i = 0; i < 5; ++i)
        DrawButton(box, i, hour, enabled[i]);
    const QRectF &square = places[Square];
    box.draw(Picture::resource(":/pictures/square.svg"), square.left(), square.top(), square.width(), square.height());
    box.drawColor = Black;
}

void RoundLook::DrawButton(PictureBox &box, int i, int hour, bool enabled) const
{
    const QString caption = balls[i].caption;
    const QPointF at = centre(i) + drawn;
    if (enabled) {
        shade(box, i, hour);
    }
    else {
        box.fillStyle = FillStyle::Solid;
        box.fillColor = greyBall;
        box.circle(at.x(), at.y(), radius, Black);
    }
    fitText(box, caption, 1.5 * radius);
    const QPointF corner = at - QPointF(box.textWidth(caption), box.textHeight(caption)) / 2;
    if (enabled)
        print(box, caption, corner + shadowAt(hour), Black);
    print(box, caption, corner, enabled ? White : greyCaption);
    band(box, centre(i), centre((i + 1) % 5));
}

// Lit from where the sun stands.
void RoundLook::shade(PictureBox &box, int i, int hour) const
{
    const Ball &ball = balls[i];
    const QPointF at = centre(i);
    QPointF light_(0, -0.7 * radius);
    if (hour >= 6 && hour <= 18) {
        const double angle = (hour * 20 - 150) * std::numbers::pi / 180;
        light_ = {radius * std::cos(angle), radius * std::sin(angle) - 0.5 * radius};
        light_ *= std::min(1.0, radius / std::hypot(light_.x(), light_.y())); // it stays on the ball
    }
    box.fillStyle = FillStyle::Solid;
    const auto disc = [&](QPointF centre, double r, Color color) {
        box.fillColor = color;
        box.circle(centre.x(), centre.y(), r, color);
    };
    disc(at + drawn, radius, rgb(ball.red, ball.green, ball.blue));
    for (double r = radius + 1; r >= 1; --r) {
        const double out = std::min(1.0, r / radius);
        const auto channel = [&](int value) { return int(light + (value - light) * out); };
        disc(at + drawn - light_ * (1 - r / (radius + 1)), r,
             rgb(channel(ball.red), channel(ball.green), channel(ball.blue)));
    }
}

void RoundLook::band(PictureBox &box, QPointF from, QPointF to) const
{
    const double half = width / 40;
    const QPointF along = direction(from, to), across(along.y(), -along.x());
    const QPointF start = from + along * radius + drawn, end = to - along * radius + drawn;
    box.drawWidth = 3;
    for (double m = 0; m <= 1.5 * half; m += 0.5) {
        const int grey = qRound((1 - m / half / 1.5) * 240);
        for (const QPointF side : {across * m, -across * m})
            box.line(start.x() + side.x(), start.y() + side.y(), end.x() + side.x(), end.y() + side.y(),
                     rgb(grey, grey, grey));
    }
    box.drawWidth = 1;
}
