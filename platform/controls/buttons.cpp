#include "buttons.h"

#include "platform/forms/form.h"
#include "platform/forms/view.h"

#include <QStyle>

namespace {

class ButtonView : public Control::View {
public:
    explicit ButtonView(Button &b) : View(b), button(b) {}
    bool takesFocus() const override { return true; }
    bool clicksOn(const Key &key) const override { return key.code == Keys::Space || key.code == Keys::Enter; }

    void paint(QPainter &painter) override
    {
        QRectF box = drawFace(painter);
        if (const Picture picture = button.picture(); !picture.isEmpty()) {
            const QString text = Caption(button.caption()).text;
            const double textHeight = text.isEmpty() ? 0 : emPixels(button.font()) * 1.2;
            QRectF place({}, picture.pixels());
            place.moveCenter(box.center());
            if (place.height() + textHeight > box.height() &&
                place.width() + textWidth(text, button.font()) + 4 < box.width()) {
                place.moveLeft(box.left() + 2); // no room below it, but beside it
                box.setLeft(place.right() + 2);
            }
            else {
                place.moveTop(box.top() + std::max(0.0, (box.height() - place.height() - textHeight) / 2));
                box.setTop(std::min(place.bottom(), box.bottom() - textHeight));
            }
            drawPicture(painter, onPixels(painter, place), picture, !widget->isEnabled());
        }
        drawCaption(painter, box, button.caption(), Align::Center, Wrap::AtEdge);
        if (button.hasFocus())
            drawFocus(painter, widget->rect().adjusted(3, 3, -3, -3));
    }

protected:
    virtual QRectF drawFace(QPainter &painter) // returns the room for picture and caption
    {
        QStyleOptionButton option;
        initStyle(option);
        if (button.form().defaultButton == &button)
            option.features |= QStyleOptionButton::DefaultButton;
        widget->style()->drawControl(QStyle::CE_PushButtonBevel, &option, &painter, widget);
        return QRectF(widget->rect()).adjusted(4, 3, -4, -3);
    }

    void drawKey(QPainter &painter, const QRectF &box, const QColor &color) const
    {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(toQt(SystemColor::Shadow));
        painter.setBrush(color);
        painter.drawRoundedRect(box.adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
    }

    Button &button;
};

// Stands on its bevel, and is pressed down by its height.
class RaisedView final : public ButtonView {
public:
    explicit RaisedView(Button3D &b) : ButtonView(b), raised(b) {}

private:
    QRectF drawFace(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const double high = std::clamp(raised.bevel() - 1, 0, 4);
        const QRectF top = down ? box.adjusted(0, high, 0, 0) : box.adjusted(0, 0, 0, -high);
        if (!down)
            drawKey(painter, box, toQt(SystemColor::Shadow));
        drawKey(painter, top, toQt(raised.backColor()));
        return top.adjusted(4, 2, -4, -2);
    }

    Button3D &raised;
};

// Enter is left to the default button of the panel that it has opened.
class RibbonView final : public ButtonView {
public:
    explicit RibbonView(RibbonButton &b) : ButtonView(b), ribbon(b) {}
    bool clicksOn(const Key &key) const override { return key.code == Keys::Space; }
    void click() override { ribbon.setPressed(!ribbon.pressed()); }

private:
    QRectF drawFace(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const bool in = ribbon.pressed() || down;
        drawKey(painter, box, toQt(in ? SystemColor::Window : ribbon.backColor()));
        if (in)
            painter.fillRect(box.adjusted(2, box.height() - 4, -2, -2), toQt(SystemColor::Highlight));
        return box.adjusted(2, 2, -2, -2);
    }

    RibbonButton &ribbon;
};

Extra bold(Extra extra)
{
    extra.font.bold = true;
    return extra;
}

}

Button::Button(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), shownPicture(this, Picture::resource(extra.picture))
{
    if (extra.isDefault)
        form().defaultButton = this;
    if (extra.isCancel)
        form().cancelButton = this;
}

std::unique_ptr<Control::View> Button::makeView()
{
    return std::make_unique<ButtonView>(*this);
}

Button3D::Button3D(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Button(in, name, place, caption, bold(extra)), pixelsHigh(this, 3)
{}

std::unique_ptr<Control::View> Button3D::makeView()
{
    return std::make_unique<RaisedView>(*this);
}

RibbonButton::RibbonButton(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Button(in, name, place, caption, extra), isPressed(this, extra.value != 0)
{}

std::unique_ptr<Control::View> RibbonButton::makeView()
{
    return std::make_unique<RibbonView>(*this);
}

void RibbonButton::setPressed(bool pressed)
{
    if (set(*isPressed, pressed))
        on.click.raise(*this);
}
