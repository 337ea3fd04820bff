#include "window_place.h"

#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include "platform/forms/form.h"
#include "platform/forms/menu.h"
#include "platform/forms/restored_place.h"
#include "platform/forms/screen.h"

namespace basQuillon {

namespace {

enum Index { State, Left, Top, Width, Height, Bars, Own };
enum BarBits { ToolBar = 1, StatusBar = 2, NoTexts = 4, Large = 8 };

bool isChecked(Form &form, const char *name)
{
    const MenuItem *item = form.find<MenuItem>(name);
    return item && item->checked();
}

void check(Form &form, const char *name, bool on)
{
    if (MenuItem *item = form.find<MenuItem>(name))
        item->setChecked(on);
}

void setBars(Form &form, int bits)
{
    for (const auto &[name, bit] : {std::pair{"mnuToolBox", ToolBar}, {"mnuStatus", StatusBar}})
        if (MenuItem *item = form.find<MenuItem>(name); item && item->enabled())
            item->setChecked(bits & bit);
    const int size = bits & (NoTexts | Large);
    check(form, "mnuToolBoxSmall", size != NoTexts && size != Large);
    check(form, "mnuToolBoxNotext", size == NoTexts);
    check(form, "mnuToolBoxLarge", size == Large);
    if (MenuItem *texts = form.find<MenuItem>("mnuToolBoxText"))
        texts->setVisible(true);
}

void setPlace(Form &form, const QString &section, const QStringList &values)
{
    const auto twips = [&](Index index) { return Twips(leadingNumber(values[index])); };
    if (!isNumeric(values[Left]))
        return;
    const bool sizable = form.border() == Border::Sizable || form.border() == Border::SizableTool;
    if (sizable || SectionName(section) == "[メニュー]")
        form.place({twips(Left), twips(Top), twips(Width), twips(Height)});
    else
        form.move(twips(Left), twips(Top));
}

void keepOnScreen(Form &form)
{
    constexpr Twips grip = 100; // So much of a window must be left to take hold of.
    if (form.windowState() != WindowState::Normal)
        return;
    const Place screen = Screen::around(form);
    if (form.left() >= screen.left + screen.width - grip || form.left() + form.width() < screen.left + grip)
        form.setLeft(screen.left);
    if (form.top() >= screen.top + screen.height - grip || form.top() < screen.top)
        form.setTop(screen.top);
    form.bringOntoScreen(); // Its place may be from a larger one.
}

}

QStringList FormLoad(Form &form, const QString &section)
{
    const OnError skip{Answer::Next};
    QStringList values;
    ExWork(section, values);
    values = withoutEmptyEnd(values);
    WindowState state = form.windowState();
    if (values.size() > Bars) {
        setBars(form, int(leadingNumber(values[Bars])));
        form.setWindowState(WindowState::Normal); // The place is the one that restoring the window gives.
        setPlace(form, section, values);
        state = WindowState(std::clamp(int(leadingNumber(values[State])), 0, 2));
    }
    keepOnScreen(form);
    form.setWindowState(state);
    return values.mid(Own);
}

void FormSave(Form &form, const QString &section, const QStringList &ownValues)
{
    const OnError skip{Answer::Next};
    const SavingTogether together;
    QStringList values(Own);
    const Place place = restoredPlace(form);
    const Twips numbers[] = {place.left, place.top, place.width, place.height};
    for (int i = 0; i < 4; ++i)
        values[Left + i] = QString::number(qRound(numbers[i]));
    values[State] = QString::number(int(form.windowState()));
    const int size = isChecked(form, "mnuToolBoxNotext") ? NoTexts : isChecked(form, "mnuToolBoxLarge") ? Large : 0;
    values[Bars] =
        QString::number(isChecked(form, "mnuToolBox") * ToolBar + isChecked(form, "mnuStatus") * StatusBar + size);
    exSave(MemberFileName(), section, values + ownValues);
    forgetSections();
}

}
