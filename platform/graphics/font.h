// A font keeps the name and size it was given, though a stand-in is drawn.
#pragma once

#include <QString>
#include <QStringList>

struct Font {
    QString name;    // "" = the container's
    double size = 9; // points; also the height of a line and the width of a full-width character
    bool bold = false, italic = false, underline = false, strikeout = false;
    double wide = 1, tall = 1, angle = 0; // stretch; degrees anticlockwise

    bool operator==(const Font &) const = default;
    double width(const QString &) const; // twips, the same at every screen scale
    double height() const;
    static QStringList names();
};
