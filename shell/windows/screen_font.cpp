#include "screen_font.h"

#include "status_bar.h"
#include "shell/core/look.h"

#include "platform/controls.h"
#include "platform/forms/screen.h"
#include "platform/forms/user_font.h"

#include <algorithm>

namespace basQuillon {

namespace {

struct Ratio {
    double x, y;
};

bool is(const Control &control, const char *name)
{
    return control.name().compare(QString::fromLatin1(name), Qt::CaseInsensitive) == 0;
}

bool isInside(const Control &control, const char *name)
{
    for (const Control *c = control.container(); c; c = c->container())
        if (is(*c, name))
            return true;
    return false;
}

bool isStandard(const Font &font)
{
    return font.name == "System" || (font.name == "ＭＳ Ｐゴシック" && font.size == 9);
}

Font enlarged(Font font, const Font &windowFont)
{
    if (isStandard(font)) {
        font.name = look.ScreenFont.name;
        font.size = windowFont.size;
    }
    else {
        font.size *= windowFont.size / look.ScreenFont.size;
    }
    return font;
}

Twips scaledLeft(Twips left, double ratio)
{
    constexpr double parked = 75000; // Controls that are not to be seen stand so far to the left.
    return Twips(left >= 0 ? left * ratio : ratio * (left + parked) - parked);
}

Twips scaledWidth(const Control &control, double ratio)
{
    constexpr double mark = 252; // the box or circle before the text keeps its size
    const bool hasMark = dynamic_cast<const CheckBox *>(&control) || dynamic_cast<const OptionButton *>(&control);
    return Twips(hasMark ? mark + ratio * std::max(0.0, control.width() - mark) : control.width() * ratio);
}

void scale(Grid &grid, const Font &font, double ratio)
{
    grid.setFont(font);
    for (int col = 0; col < grid.cols(); ++col)
        grid.setColWidth(col, grid.colWidth(col) * ratio);
    grid.setRowHeights(1.2 * font.height());
}

void scale(Control &control, const Font &designed, const Font &windowFont, Ratio ratio)
{
    if (auto *line = dynamic_cast<Line *>(&control))
        return line->setPoints(Twips(line->x1() * ratio.x), Twips(line->y1() * ratio.y), Twips(line->x2() * ratio.x),
                               Twips(line->y2() * ratio.y));
    if (auto *grid = dynamic_cast<Grid *>(&control))
        scale(*grid, windowFont, ratio.x);
    else if (const Font font = enlarged(designed, windowFont); control.font() != font)
        control.setFont(font);
    const bool isClient = is(control, "pctClient");
    control.place({scaledLeft(control.left(), ratio.x), control.top() * (isClient ? 1 : ratio.y),
                   scaledWidth(control, ratio.x), control.height() * ratio.y});
    if (auto *tabs = dynamic_cast<TabControl *>(&control))
        tabs->setTabHeight(Twips(1.3 * tabs->font().height()));
}

Ratio growth(const Font &before, const Font &after)
{
    return {after.width("あ") / before.width("あ"), after.height() / before.height()};
}

// A dialog has no scroll bars: what large letters push off the screen could not be reached.
bool fitsOnScreen(const Form &form, Ratio ratio)
{
    constexpr Twips spare = 150; // Some title bars are higher than others.
    const QSizeF inner = form.innerSize();
    const Place screen = Screen::around(form);
    return form.width() + inner.width() * (ratio.x - 1) <= screen.width &&
           form.height() + inner.height() * (ratio.y - 1) <= screen.height - spare;
}

bool hasPlace(const Control &control)
{
    return !dynamic_cast<const MenuItem *>(&control) && !dynamic_cast<const Timer *>(&control);
}

}

void ApplyUserFont(Form &form)
{
    const OnError skip{Answer::Next};
    const Font before = form.font();
    Font after = before;
    if (isStandard(before))
        after.name = look.ScreenFont.name;
    after.size = look.ScreenFont.size * look.ScreenScale;
    constexpr double step = 0.5, smallest = 8;
    while (form.border() != Border::Sizable && after.size > smallest && !fitsOnScreen(form, growth(before, after)))
        after.size -= step;
    if (after == before || form.border() == Border::None) // Without a frame it is drawn around pictures of one size.
        return;
    std::vector<std::pair<Control *, Font>> designed;
    for (Control *c : form.controls())
        if (hasPlace(*c) && !isInside(*c, "toolBox") && !isInside(*c, "pctStatus"))
            designed.emplace_back(c, c->font());

    const Ratio ratio = growth(before, after);
    const Place place = form.place();
    const QSizeF inner = form.innerSize();
    form.setFont(after);
    if (form.backColor() == SystemColor::Face)
        form.setBackColor(look.FormBackColor);
    form.setInnerSize(Twips(inner.width() * ratio.x), Twips(inner.height() * ratio.y));
    for (const auto &[control, font] : designed) {
        if (is(*control, "toolBox"))
            control->setFont(font); // Its buttons have sizes of their own.
        else if (!is(*control, "pctStatus"))
            scale(*control, font, after, ratio);
    }
    if (auto *bar = form.find<StatusBar>("pctStatus"))
        StatusResize(*bar);
    const Place screen = Screen::around(form);
    form.move(std::max(place.left - (form.width() - place.width) / 2, screen.left),
              std::max(place.top - (form.height() - place.height) / 2, screen.top));
}

void installUserFont()
{
    userFont = [] { return Font{.name = look.ScreenFont.name, .size = look.ScreenFont.size * look.ScreenScale}; };
    fitToUserFont = [](Form &form) {
        const QSizeF before = form.innerSize();
        ApplyUserFont(form);
        if (form.innerSize() != before)
            form.bringOntoScreen();
    };
}

}
