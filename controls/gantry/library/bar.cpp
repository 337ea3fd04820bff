#include "bar.h"

#include "platform/values/value.h"

#include <cmath>

namespace gantry {

QString Progress::percentText() const
{
    return format(ratio() * 100, "##0.0") + '%';
}

QString Progress::remainingTimeText() const
{
    constexpr qint64 secondsInDay = 24 * 3600;
    const qint64 left = std::llround(std::max(0.0, (1 - ratio()) / ratio() * seconds)) % secondsInDay;
    const QTime time = QTime(0, 0).addSecs(int(left));
    return "  残り " + time.toString(left >= 3600 ? "H時間mm分ss秒" : left >= 60 ? "m分ss秒" : "s秒");
}

QString Progress::sizeText() const
{
    constexpr qint64 kilobyte = 1024;
    constexpr qint64 megabyte = 1024 * kilobyte;
    const auto figures = [this](qint64 unit, const QString &pattern) {
        return "  " + format(double(received) / double(unit), pattern) + '/' +
               format(double(total) / double(unit), pattern);
    };
    if (total >= megabyte)
        return figures(megabyte, "###0.000") + "MB";
    return total >= kilobyte ? figures(kilobyte, "###0.000") + "KB" : figures(1, "###0.0") + 'B';
}

Bar::Bar(In in) : PictureBox(in, "surface", {}, "", {.border = 0, .back = SystemColor::ButtonHighlight}) {}

void Bar::fit(Twips outerWidth, Twips outerHeight)
{
    constexpr int twipsPerPixel = 15;
    columns = qRound(outerWidth) / twipsPerPixel;
    rows = qRound(outerHeight) / twipsPerPixel;
    place({0, 0, outerWidth, outerHeight});
    setScale(Scale::Pixels);
    drawFrame();
}

void Bar::drawFrame()
{
    const auto edge = [this](int inset, Color upperLeft, Color lowerRight) {
        const int right = columns - 1 - inset;
        const int bottom = rows - 1 - inset;
        box(inset, inset, right, bottom, lowerRight);
        line(inset, inset, right, inset, upperLeft);
        line(inset, inset, inset, bottom, upperLeft);
    };
    drawMode = DrawMode::Copy;
    fillStyle = FillStyle::None;
    edge(0, SystemColor::Shadow, SystemColor::ButtonHighlight);
    edge(1, SystemColor::GreyText, SystemColor::Face);
}

// Both parts are laid over the text by inversion, so that it can be read on either.
void Bar::drawProgress(float ratio, const QString &text)
{
    setForeColor(fillColor);
    box(0, 0, columns, rows, backColor(), Paint::Filled);
    currentX = columns / 2.0 - textWidth(text) / 2 - 2;
    currentY = (rows - textHeight(text)) / 2 - 1;
    print(text);
    drawMode = DrawMode::NotXor;
    const double filled = double(columns) * ratio;
    box(0, 0, filled, rows, fillColor, Paint::Filled);
    box(filled, 0, columns, rows, backColor(), Paint::Filled);
    drawFrame();
}

}
