// Choosing the date of a field from a calendar, where the edition has one.
#include "clsKeyin.h"

#include "calendar_window.h"

#include "shell/core/build.h"
#include "shell/core/typing.h"

#include "platform/forms/screen.h"

// Below the field, or above it where the screen ends.
static void placeAt(Form &calendar, const Control &field)
{
    const Form &host = field.form();
    const Twips edge = (host.width() - Twips(host.innerSize().width())) / 2;
    Twips left = host.left() + edge;
    Twips top = host.top() + host.height() - Twips(host.innerSize().height()) - edge;
    for (const Control *part = &field; part && part != &host; part = part->container()) {
        left += part->left();
        top += part->top();
    }
    const Place screen = Screen::around(host);
    const bool fitsBelow = top + field.height() + calendar.height() <= screen.top + screen.height;
    calendar.move(left, fitsBelow ? top + field.height() : top - calendar.height());
    calendar.bringOntoScreen();
}

QString clsKeyin::MonthDisp()
{
    const std::shared_ptr<Form> window = basBrisk::NewCalendar();
    auto *calendar = as<CalendarWindow>(window.get());
    if (!calendar)
        return {};
    Suspended = true;
    fepBefore = typing.InputFep;
    calendar->Ctrl = control;
    placeAt(*window, *control);
    window->showModal();
    const QString date = calendar->thisMonth;
    if (calendar->Does)
        edit([&] {
            mark(Choice);
            typed = Composition({date, 0, int(date.size())});
        });
    window->unload();
    if (TextBox *b = box())
        tried([&] { b->setFocus(); });
    Suspended = false;
    return date;
}
