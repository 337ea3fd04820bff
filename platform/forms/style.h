// The look that all windows share: Fusion, a little roomier where Japanese text needs it.
#pragma once

#include <QProxyStyle>

class Style final : public QProxyStyle {
public:
    Style() : QProxyStyle("Fusion") {}

private:
    QSize sizeFromContents(ContentsType, const QStyleOption *, const QSize &contents, const QWidget *) const override;
    int styleHint(StyleHint, const QStyleOption *, const QWidget *, QStyleHintReturn *) const override;
};
