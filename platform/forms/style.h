// The look that all windows share: Fusion, a little roomier where Japanese text needs it.
#pragma once

#include <QProxyStyle>

class QStyleOptionSlider;

class Style final : public QProxyStyle {
public:
    Style() : QProxyStyle("Fusion") {}

private:
    QSize sizeFromContents(ContentsType, const QStyleOption *, const QSize &contents, const QWidget *) const override;
    void drawPrimitive(PrimitiveElement, const QStyleOption *, QPainter *, const QWidget *) const override;
    void drawComplexControl(ComplexControl, const QStyleOptionComplex *, QPainter *, const QWidget *) const override;
    void drawControl(ControlElement, const QStyleOption *, QPainter *, const QWidget *) const override;
    void drawScrollBar(const QStyleOptionSlider &, QPainter &, const QWidget *) const;
    int styleHint(StyleHint, const QStyleOption *, const QWidget *, QStyleHintReturn *) const override;
};
