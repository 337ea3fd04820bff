// A picture is a value. An empty one is allowed everywhere.
#pragma once

#include "color.h"
#include "platform/core/errors.h"

#include <memory>
#include <QByteArray>
#include <QSize>
#include <QString>

class QImage;

class Picture {
public:
    Picture() = default;
    static Picture load(const QString &path, At = {});               // bmp, jpg, gif, png, svg
    static Picture resource(const QString &name, QSize pixels = {}); // ":/icons/printer.svg"; stays sharp at every size
    static Picture empty(QSize pixels, Color = White);

    bool isEmpty() const { return !data; }
    QSize pixels() const;
    Color pixel(int x, int y) const;
    Picture scaled(QSize pixels) const;
    Picture turned(double degrees) const; // clockwise
    Picture mirrored(bool leftToRight, bool topToBottom) const;
    Picture gamma(double factor) const;
    void save(const QString &path, At = {}) const;
    QByteArray bmp() const;

    const QImage &image() const; // the platform's own view of it
    QImage image(QSize devicePixels) const;
    explicit Picture(const QImage &);

private:
    struct Data;
    static Picture decoded(const QByteArray &, QSize);
    std::shared_ptr<Data> data;
};
