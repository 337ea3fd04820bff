#include "style.h"

#include "form_view.h"

QSize Style::sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &contents,
                              const QWidget *widget) const
{
    QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    if (type == CT_MenuBarItem)
        size.setHeight(menuBarHeight);
    if (type == CT_MenuItem && size.height() > 10) // A lower item is a separator.
        size += QSize(12, 6);                      // Qt counts the "&" when it asks whether the text fits
    return size;
}

int Style::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *data) const
{
    if (hint == SH_UnderlineShortcut || hint == SH_MenuBar_AltKeyNavigation)
        return true;
    if (hint == SH_LineEdit_PasswordCharacter)
        return '*';
    return QProxyStyle::styleHint(hint, option, widget, data);
}
