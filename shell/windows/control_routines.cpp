#include "control_routines.h"

#include "shell/text/text_parts.h"

#include "platform/components/component.h"
#include "platform/controls/lists.h"
#include "platform/controls/outline.h"
#include "platform/controls/ranges.h"
#include "platform/forms/screen.h"
#include "platform/system/screen_saver.h"
#include "platform/values/value.h"

#include <cmath>

#include <QScopedValueRollback>

namespace basQuillon {

namespace {

void scroll(Grid &grid, int steps, int limit)
{
    const bool moves = steps > 0 ? limit == 0 || grid.bottomRow() + steps < limit : grid.topRow() + steps > 0;
    if (moves)
        grid.setTopRow(grid.topRow() + steps);
}

template<class List> void scrollList(List &list, int steps)
{
    if (list.topIndex() + steps >= 0)
        list.setTopIndex(list.topIndex() + steps);
}

void scroll(ComponentControl &panel, int steps, bool across)
{
    const QString bar = across ? "HScroll" : "VScroll";
    const int to = panel.get<int>(bar + "Value") + steps;
    if (to >= panel.get<int>(bar + "Min") && to <= panel.get<int>(bar + "Max"))
        panel.put(bar + "Value", to);
}

void fill(QString &target, const QString &source)
{
    if (withoutEnd(target).isEmpty() || (isDate(source) && !isDate(target)))
        target = source;
}

}

void WheelScroll(Control &control, const Wheel &wheel, int limit)
{
    if (!control.visible())
        return;
    const int steps = int(std::lround(-wheel.delta / 120.0));
    if (auto *bar = dynamic_cast<ScrollBar *>(&control))
        bar->setValue(std::clamp(bar->value() + steps, bar->min(), std::max(bar->min(), bar->max())));
    else if (auto *grid = dynamic_cast<Grid *>(&control))
        scroll(*grid, steps, limit);
    else if (auto *list = dynamic_cast<ListBox *>(&control))
        scrollList(*list, steps);
    else if (auto *tree = dynamic_cast<Outline *>(&control))
        scrollList(*tree, steps);
    else if (auto *panel = dynamic_cast<ComponentControl *>(&control); panel && panel->progId() == "MDI.MDIchild")
        scroll(*panel, steps, limit != 0);
}

void PlaceCellEditor(Grid &grid, Control &editor)
{
    const OnError skip{Answer::Next};
    if (!grid.isVisible(grid.row(), grid.col()))
        return editor.setVisible(false);
    const bool isInside = editor.container() == &grid;
    editor.move(Twips(grid.cellLeft()) + (isInside ? 0 : grid.left()),
                Twips(grid.cellTop()) + (isInside ? 0 : grid.top()));
    editor.setVisible(true);
    editor.setFocus();
}

void CopyIfBlank(TextBox &first, TextBox &second, Keep keep)
{
    QString one = first.text(), other = second.text();
    CopyIfBlank(one, other, keep);
    if (one != first.text())
        first.setText(one);
    if (other != second.text())
        second.setText(other);
}

void CopyIfBlank(QString &first, QString &second, Keep keep)
{
    if (keep != KeepFirst)
        fill(first, second);
    if (keep != KeepSecond)
        fill(second, first);
}

int OptionIndex(Array<OptionButton> &options)
{
    for (const OptionButton &option : options.each())
        if (option.value())
            return option.index();
    return -1;
}

bool TabKeyDown(bool &shift)
{
    shift = Keyboard::down(Keys::ShiftKey);
    return Keyboard::down(Keys::Tab);
}

bool KeyToggled(int virtualKey)
{
    return Keyboard::toggled(virtualKey);
}

bool ScreenSaverActive(std::optional<bool> set)
{
    if (set)
        ScreenSaver::setActive(*set);
    return ScreenSaver::active();
}

void SetBorderStyle(Form &form, Border border)
{
    const Place before = form.place();
    form.setBorder(border);
    form.place(before);
}

void DrawBox(Surface &surface, double left, double top, double right, double bottom)
{
    const QScopedValueRollback hollow(surface.fillStyle, FillStyle::None);
    surface.box(left, top, right, bottom);
}

}
