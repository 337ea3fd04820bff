#include "buttons.h"

#include "form.h"
#include "view.h"

#include <QStyle>

namespace {

class ButtonView final : public Control::View {
public:
    explicit ButtonView(Button &b) : View(b), button(b) {}
    bool takesFocus() const override { return true; }
    bool clicksOn(const Key &key) const override { return key.code == ' ' || key.code == 13; }

    void paint(QPainter &painter) override
    {
        QStyleOptionButton option;
        initStyle(option);
        if (button.form().defaultButton == &button)
            option.features |= QStyleOptionButton::DefaultButton;
        widget->style()->drawControl(QStyle::CE_PushButtonBevel, &option, &painter, widget);
        QRectF box = QRectF(widget->rect()).adjusted(4, 3, -4, -3);
        if (const Picture picture = button.picture(); !picture.isEmpty()) {
            const QSizeF size = picture.pixels();
            const double textHeight = button.caption().isEmpty() ? 0 : emPixels(button.font()) * 1.3;
            const double top = box.top() + std::max(0.0, (box.height() - size.height() - textHeight) / 2);
            drawPicture(painter, {QPointF(std::round(box.center().x() - size.width() / 2), std::round(top)), size}, picture, !widget->isEnabled());
            box.setTop(top + size.height());
        }
        drawCaption(painter, box, button.caption(), Align::Center, true);
        if (button.hasFocus()) {
            QStyleOptionFocusRect focus;
            focus.QStyleOption::operator=(option);
            focus.rect = widget->rect().adjusted(3, 3, -3, -3);
            widget->style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, widget);
        }
    }

private:
    Button &button;
};

}

Button::Button(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), look(this, {extra.picture.isEmpty() ? Picture() : Picture::resource(extra.picture)})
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

void Button::press()
{
    on.click.raise(*this);
}

Picture Button::picture() const { return look->picture; }

void Button::setPicture(const Picture &picture)
{
    look->picture = picture;
    changed();
}
