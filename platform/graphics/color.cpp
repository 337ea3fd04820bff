#include "painting.h"

namespace {

constexpr Color face = rgb(0xF2, 0xF3, 0xF5), ink = rgb(0x1F, 0x29, 0x33), lines = rgb(0xC9, 0xCF, 0xD6),
                grey = rgb(0x62, 0x6B, 0x76);

// By the last two digits of a system colour.
constexpr Color systemColors[] = {
    face,
    face, // scroll bar, desktop
    rgb(0x2F, 0x5D, 0x8A),
    rgb(0x64, 0x70, 0x7D), // active and inactive title
    White,
    White,
    lines,
    ink,
    ink,   // menu, window, window frame, menu text, window text
    White, // active title's text
    lines,
    lines,
    rgb(0xDD, 0xE1, 0xE6), // active and inactive border, work space
    rgb(0x2F, 0x6D, 0xB5),
    White, // selection and its text
    face,
    rgb(0xA3, 0xAC, 0xB7),
    grey,
    ink, // button face, shadow, grey text, button text
    face,
    White,
    rgb(0x6B, 0x76, 0x83),
    rgb(0xE4, 0xE7, 0xEB), // inactive title's text, highlight, dark shadow, light
    ink,
    rgb(0xFF, 0xFB, 0xE6), // tool tip's text and ground
};

}

Color plain(Color c)
{
    if (c < 0x80000000)
        return c & 0xFFFFFF;
    const Color number = c & 0xFF;
    return number < std::size(systemColors) ? systemColors[number] : ink;
}

QColor toQt(Color c)
{
    c = plain(c);
    return QColor(c & 0xFF, c >> 8 & 0xFF, c >> 16 & 0xFF);
}

Color fromQt(const QColor &c)
{
    return rgb(c.red(), c.green(), c.blue());
}

const QPalette &palette()
{
    static const QPalette colors = [] {
        using namespace SystemColor;
        QPalette p(toQt(Text), toQt(Face), toQt(ButtonHighlight), toQt(Shadow), toQt(lines), toQt(WindowText),
                   Qt::white, toQt(Window), toQt(Face));
        p.setColor(QPalette::AlternateBase, toQt(Face));
        p.setColor(QPalette::Highlight, toQt(Highlight));
        p.setColor(QPalette::HighlightedText, toQt(HighlightText));
        p.setColor(QPalette::ToolTipBase, toQt(0x80000018));
        p.setColor(QPalette::ToolTipText, toQt(0x80000017));
        p.setColor(QPalette::PlaceholderText, toQt(GreyText));
        p.setColor(QPalette::Link, toQt(Highlight));
        for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
            p.setColor(QPalette::Disabled, role, toQt(GreyText));
        p.setColor(QPalette::Disabled, QPalette::Base, toQt(Face));
        p.setColor(QPalette::Disabled, QPalette::Highlight, toQt(Shadow));
        return p;
    }();
    return colors;
}
