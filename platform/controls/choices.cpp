#include "buttons.h"
#include "platform/forms/view.h"

#include <algorithm>
#include <QKeyEvent>
#include <QStyle>

namespace {

constexpr int markSize = 13, gap = 4; // pixels

class ChoiceView : public Control::View {
public:
    using View::View;
    bool takesFocus() const override { return true; }
    bool clicksOn(const Key &key) const override { return key.code == ' '; }

protected:
    void draw(QPainter &painter, QStyle::PrimitiveElement indicator, QStyle::State state) const
    {
        const QRect box = widget->rect();
        painter.fillRect(box, toQt(control->backColor()));
        QStyleOptionButton option;
        initStyle(option);
        option.palette = palette();
        option.palette.setCurrentColorGroup(widget->isEnabled() ? QPalette::Active : QPalette::Disabled);
        option.state |= state;
        const double caption = textWidth(Caption(control->caption()).text, control->font());
        // Beside large letters it grows, as far as they leave room.
        const int size =
            std::max(int(std::min(0.8 * emPixels(control->font()), box.width() - gap - caption)), markSize);
        option.rect = QRect(0, (box.height() - size) / 2, size, size);
        widget->style()->drawPrimitive(indicator, &option, &painter, widget);
        const QRectF text = QRectF(box).adjusted(size + gap, 0, 0, 0);
        drawCaption(painter, text, control->caption(), Align::Left, Wrap::AtEdge);
        if (control->hasFocus())
            drawFocus(painter, QRectF(text.left() - 2, 0, std::min(caption + 4, text.width() + 2), box.height()));
    }
};

class CheckView final : public ChoiceView {
public:
    explicit CheckView(CheckBox &b) : ChoiceView(b), box(b) {}
    void click() override { box.setValue(box.state() == CheckBox::State::Off); }

    void paint(QPainter &painter) override
    {
        constexpr QStyle::StateFlag states[] = {QStyle::State_Off, QStyle::State_On, QStyle::State_NoChange};
        draw(painter, QStyle::PE_IndicatorCheckBox, states[int(box.state())]);
    }

private:
    CheckBox &box;
};

class OptionView final : public ChoiceView {
public:
    explicit OptionView(OptionButton &b) : ChoiceView(b), option(b) {}
    void click() override { option.setValue(true); }
    bool tabStop() const override
    {
        return option.value() || std::ranges::none_of(option.group(), &OptionButton::value);
    }

    void paint(QPainter &painter) override
    {
        draw(painter, QStyle::PE_IndicatorRadioButton, option.value() ? QStyle::State_On : QStyle::State_Off);
    }

    void key(QKeyEvent &event) override
    {
        const bool back = event.key() == Qt::Key_Up || event.key() == Qt::Key_Left;
        if (!back && event.key() != Qt::Key_Down && event.key() != Qt::Key_Right)
            return;
        if (OptionButton *other = option.neighbour(back ? -1 : 1)) {
            other->setFocus();
            other->setValue(true);
        }
    }

private:
    OptionButton &option;
};

}

CheckBox::CheckBox(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra),
      tick(this, State(std::clamp(extra.value, int(State::Off), int(State::Grey))))
{}

std::unique_ptr<Control::View> CheckBox::makeView()
{
    return std::make_unique<CheckView>(*this);
}

void CheckBox::setState(State state)
{
    if (state < State::Off || state > State::Grey)
        fail(Err::BadValue);
    if (set(*tick, state))
        on.click.raise(*this);
}

OptionButton::OptionButton(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), isChosen(this, extra.value != 0)
{}

std::unique_ptr<Control::View> OptionButton::makeView()
{
    return std::make_unique<OptionView>(*this);
}

std::vector<OptionButton *> OptionButton::group() const
{
    std::vector<OptionButton *> all;
    for (Control *c : container()->contained())
        if (const auto option = dynamic_cast<OptionButton *>(c); option && option->page() == page())
            all.push_back(option);
    return all;
}

OptionButton *OptionButton::neighbour(int step) const
{
    std::vector<OptionButton *> all = group();
    std::erase_if(all, [this](const OptionButton *o) { return o != this && !(o->visible() && o->enabled()); });
    std::ranges::sort(all, {}, &Control::tabIndex);
    const auto at = std::ranges::find(all, this) - all.begin() + step;
    return at >= 0 && at < std::ssize(all) ? all[size_t(at)] : nullptr;
}

void OptionButton::setValue(bool chosen)
{
    if (*isChosen == chosen)
        return;
    for (OptionButton *other : group())
        if (chosen)
            other->set(*other->isChosen, false);
    set(*isChosen, chosen);
    if (chosen)
        on.click.raise(*this);
}
