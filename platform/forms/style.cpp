#include "style.h"

#include "form_view.h"
#include "platform/graphics/painting.h"

#include <QStyleOption>

namespace {

// Qt's own dialogs get buttons and list rows as high as those of the forms.
constexpr int buttonHeight = 26;
constexpr int rowHeight = 18;

constexpr int shortestTrack = 8; // A list of one line has room for the arrows only.

}

QSize Style::sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &contents,
                              const QWidget *widget) const
{
    QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    if (type == CT_MenuBarItem)
        size.setHeight(menuBarHeight);
    if (type == CT_MenuItem && size.height() > 10) // A lower item is a separator.
        size += QSize(12, 6);                      // Qt counts the "&" when it asks whether the text fits
    if (type == CT_PushButton)
        size.setHeight(std::max(size.height(), buttonHeight));
    if (type == CT_ItemViewItem)
        size.setHeight(std::max(size.height(), rowHeight));
    return size;
}

// At one and a half times the size, Fusion's frame around a list loses two of its edges.
void Style::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                          const QWidget *widget) const
{
    if (element == PE_Frame)
        drawFrame(*painter, option->rect, toQt(SystemColor::Shadow));
    else
        QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void Style::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                               const QWidget *widget) const
{
    if (const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option); bar && control == CC_ScrollBar)
        drawScrollBar(*bar, *painter, widget);
    else
        QProxyStyle::drawComplexControl(control, option, painter, widget);
}

// Fusion marks a menu's head only while the menu is open, but it has the keys before that.
void Style::drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                        const QWidget *widget) const
{
    const auto *head = qstyleoption_cast<const QStyleOptionMenuItem *>(option);
    if (element != CE_MenuBarItem || !head || !widget || !widget->hasFocus())
        return QProxyStyle::drawControl(element, option, painter, widget);
    QStyleOptionMenuItem marked = *head;
    marked.state.setFlag(State_Sunken, marked.state.testFlag(State_Selected));
    QProxyStyle::drawControl(element, &marked, painter, widget);
}

// Fusion's thumb is white, and beside a white sheet it is taken for the empty track.
void Style::drawScrollBar(const QStyleOptionSlider &bar, QPainter &painter, const QWidget *widget) const
{
    using namespace SystemColor;
    const auto placeOf = [&](SubControl part) { return QRectF(subControlRect(CC_ScrollBar, &bar, part, widget)); };
    const auto isUnderPointer = [&](SubControl part) { return bar.activeSubControls.testFlag(part); };
    const bool canScroll = bar.state.testFlag(State_Enabled) && bar.minimum < bar.maximum;
    const bool lies = bar.orientation == Qt::Horizontal;

    painter.fillRect(bar.rect, toQt(Face));
    for (const auto &[part, tip] : {std::pair{SC_ScrollBarSubLine, lies ? Qt::LeftArrow : Qt::UpArrow},
                                    {SC_ScrollBarAddLine, lies ? Qt::RightArrow : Qt::DownArrow}}) {
        const Color color = !canScroll ? Shadow : isUnderPointer(part) ? Text : GreyText;
        drawTriangle(painter, placeOf(part).center(), tip, 4, 2, toQt(color));
    }
    const QRectF track = placeOf(SC_ScrollBarGroove);
    if (!canScroll || (lies ? track.width() : track.height()) < shortestTrack)
        return;
    const QMarginsF air = lies ? QMarginsF(0, 3, 0, 3) : QMarginsF(3, 0, 3, 0);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(toQt(isUnderPointer(SC_ScrollBarSlider) ? GreyText : Shadow));
    painter.drawRoundedRect(onPixels(painter, placeOf(SC_ScrollBarSlider) - air), 4, 4);
    painter.restore();
}

int Style::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *data) const
{
    if (hint == SH_UnderlineShortcut || hint == SH_MenuBar_AltKeyNavigation)
        return true;
    if (hint == SH_LineEdit_PasswordCharacter)
        return '*';
    if (hint == SH_Widget_ShareActivation) // A window outside the task bar would seem to have the keys with any other.
        return false;
    return QProxyStyle::styleHint(hint, option, widget, data);
}
