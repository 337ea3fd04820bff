// How the platform's widgets draw: the palette, and texts whose measures are the same on screen and paper.
#pragma once

#include "color.h"
#include "font.h"
#include "picture.h"

#include <QColor>
#include <QFont>
#include <QIcon>
#include <QPainter>
#include <QPalette>

constexpr double twipsPerPixel = 15;

const QPalette &palette(); // the one palette; color.cpp
QColor toQt(Color);
Color fromQt(const QColor &);

QFont toQt(const Font &); // Only Qt's own widgets need it.
QString withYen(QString); // "\" as "¥" and the user-defined 3 as "³", one character for one

struct Caption { // "&F" underlines the F and gives Alt+F, "&&" is one "&"
    QString text;
    qsizetype letter = -1;
    explicit Caption(const QString &);
    bool isCalledBy(QChar key) const { return letter >= 0 && text[letter].toUpper() == key.toUpper(); }
};

// Texts in pixels of 1/96 inch, or in whatever unit the em is given in. Each glyph stands exactly where width() says.
double textWidth(QStringView, const Font &, double em = 0);
QStringList brokenLines(const QString &, const Font &, double width);
void drawText(QPainter &, QPointF topLeft, const QString &, const Font &, const QColor &, double em = 0);
constexpr double textBaseline = 0.86; // It lies this share of the em below the line's top.
double emPixels(const Font &);

QRectF onPixels(const QPainter &, const QRectF &); // moved to whole device pixels: crisp at every screen scale
void drawFrame(QPainter &, const QRectF &, const QColor &, double width = 1);
void drawEdges(QPainter &, const QRectF &, const QColor &topLeft, const QColor &bottomRight, double width = 1);
void drawTriangle(QPainter &, QPointF centre, Qt::ArrowType tip, double halfBase, double halfHeight, const QColor &);
void drawPicture(QPainter &, const QRectF &target, const Picture &, bool greyed = false);
QIcon toIcon(const Picture &);
