#include "picture.h"

#include "drawing_check.h"
#include "painting.h"
#include "platform/core/application.h"
#include "platform/files/file.h"

#include <cmath>
#include <map>
#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QSvgRenderer>

struct Picture::Data {
    QImage pixels;
    std::shared_ptr<QSvgRenderer> lines; // A drawing is rendered anew for each size.
    QImage rendered;                     // This is its last rendering, or the same picture from a denser screen.

    QImage render(QSize size) const
    {
        QImage image(size, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QPainter painter(&image);
        lines->render(&painter, QRectF(QPointF(), size));
        return image;
    }
};

namespace {

constexpr int largestSide = 32767;
constexpr int megabytesOfScan = 1024; // An A3 sheet at 600 dpi takes 280 of them.
constexpr double mostDots = 80e6;     // It has 70 million.

QSize limited(QSizeF size)
{
    const double tooMany = size.width() * size.height() / mostDots;
    return (tooMany > 1 ? size / std::sqrt(tooMany) : size)
        .toSize()
        .expandedTo({1, 1})
        .boundedTo({largestSide, largestSide});
}

// Drawings measure themselves in units of their own, and are rendered anew for the size in which they are shown.
QSize ownSize(const QSvgRenderer &drawing)
{
    const QSize size = drawing.defaultSize(), most(2048, 2048);
    return size.boundedTo(most) == size ? size : size.scaled(most, Qt::KeepAspectRatio);
}

QImage resized(const QImage &image, QSize size)
{
    return image.scaled(limited(size), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

}

Picture::Picture(const QImage &image)
{
    if (image.isNull())
        return;
    QImage own = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    own.setDevicePixelRatio(1);
    const double dense = image.devicePixelRatioF();
    data = dense > 1 ? std::make_shared<Data>(Data{resized(own, (QSizeF(own.size()) / dense).toSize()), nullptr, own})
                     : std::make_shared<Data>(Data{own, nullptr, {}});
}

Picture Picture::decoded(const QByteArray &bytes, QSize size)
{
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    QImageReader::setAllocationLimit(megabytesOfScan);
    if (!reader.format().startsWith("svg")) {
        const QImage image = reader.read();
        return Picture(size.isEmpty() ? image : resized(image, size));
    }
    Data drawing{{}, isDrawable(bytes) ? std::make_shared<QSvgRenderer>(bytes) : nullptr, {}};
    if (!drawing.lines || !drawing.lines->isValid())
        return {};
    drawing.pixels = drawing.render(limited(size.isEmpty() ? ownSize(*drawing.lines) : size));
    Picture picture;
    picture.data = std::make_shared<Data>(std::move(drawing));
    return picture;
}

Picture Picture::load(const QString &path, At at)
{
    return step(
        [&] {
            const Picture picture = decoded(File::content(path), {});
            if (picture.isEmpty())
                fail(Err::BadPicture);
            return picture;
        },
        at);
}

Picture Picture::resource(const QString &name, QSize pixels)
{
    if (name.isEmpty())
        return {};
    needApplication();
    static std::map<std::tuple<QString, int, int>, Picture> known; // Every window asks for the same ones.
    const auto [found, isNew] = known.try_emplace({name, pixels.width(), pixels.height()});
    if (QFile file(name); isNew && file.open(QIODevice::ReadOnly))
        found->second = decoded(file.readAll(), pixels);
    return found->second;
}

Picture Picture::empty(QSize pixels, Color color)
{
    QImage image(limited(pixels), QImage::Format_ARGB32_Premultiplied);
    image.fill(toQt(color));
    return Picture(image);
}

QSize Picture::pixels() const
{
    return image().size();
}

const QImage &Picture::image() const
{
    static const QImage none;
    return data ? data->pixels : none;
}

QImage Picture::image(QSize devicePixels) const
{
    if (!data || devicePixels.isEmpty() || devicePixels == data->pixels.size())
        return image();
    if (!data->lines)
        return data->rendered.isNull() || devicePixels.width() < data->pixels.width() ? data->pixels : data->rendered;
    if (data->rendered.size() != devicePixels)
        data->rendered = data->render(limited(devicePixels));
    return data->rendered;
}

Color Picture::pixel(int x, int y) const
{
    return image().valid(x, y) ? fromQt(image().pixelColor(x, y)) : notSet;
}

Picture Picture::scaled(QSize pixels) const
{
    if (isEmpty() || pixels.isEmpty())
        return {};
    if (!data->lines)
        return Picture(resized(image(), pixels));
    Picture result;
    result.data = std::make_shared<Data>(Data{data->render(limited(pixels)), data->lines, {}});
    return result;
}

Picture Picture::turned(double degrees) const
{
    return Picture(image().transformed(QTransform().rotate(degrees), Qt::SmoothTransformation));
}

Picture Picture::mirrored(bool leftToRight, bool topToBottom) const
{
    return Picture(image().mirrored(leftToRight, topToBottom));
}

// Each channel v of 0 to 1 becomes v ^ (1 / factor): above 1 lighter, 0 and below black.
Picture Picture::gamma(double factor) const
{
    if (isEmpty())
        return {};
    quint8 table[256];
    for (int i = 0; i < 256; ++i)
        table[i] = factor > 0 ? quint8(std::lround(255 * std::pow(i / 255.0, 1 / factor))) : 0;
    QImage result = image().convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        const auto line = reinterpret_cast<QRgb *>(result.scanLine(y));
        for (int x = 0; x < result.width(); ++x)
            line[x] = qRgba(table[qRed(line[x])], table[qGreen(line[x])], table[qBlue(line[x])], qAlpha(line[x]));
    }
    return Picture(result);
}

QByteArray Picture::bmp() const
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    QImage opaque(pixels(), QImage::Format_RGB32);
    if (opaque.isNull())
        return {};
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, image());
    opaque.save(&buffer, "BMP");
    return bytes;
}

// Always written as a bitmap, whatever the name says.
void Picture::save(const QString &path, At at) const
{
    step(
        [&] {
            if (isEmpty())
                fail(Err::BadPicture);
            File::replace(path, bmp());
        },
        at);
}

void drawPicture(QPainter &painter, const QRectF &target, const Picture &picture, bool greyed)
{
    if (picture.isEmpty() || target.isEmpty())
        return;
    const QSizeF device = painter.deviceTransform().mapRect(target).size();
    QImage image = picture.image(QSize(qCeil(device.width()), qCeil(device.height())));
    painter.save();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (greyed) {
        const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
        image = image.convertToFormat(QImage::Format_Grayscale8).convertToFormat(QImage::Format_ARGB32);
        image.setAlphaChannel(alpha);
        painter.setOpacity(0.4);
    }
    painter.drawImage(target, image);
    painter.restore();
}

QIcon toIcon(const Picture &picture)
{
    QIcon icon;
    if (picture.isEmpty())
        return icon;
    const QSize size = picture.pixels();
    for (const double scale : {1.0, 1.25, 1.5, 2.0, 3.0}) {
        QPixmap pixmap = QPixmap::fromImage(picture.image(size * scale));
        pixmap.setDevicePixelRatio(pixmap.width() / double(size.width()));
        icon.addPixmap(pixmap);
        if (picture.image(size * 2).size() == size)
            break;
    }
    return icon;
}
