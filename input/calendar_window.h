// For other editions: what the input method asks of the window that NewCalendar makes.
#pragma once

#include <QString>

class Control;

struct CalendarWindow {
    virtual ~CalendarWindow() = default;
    Control *Ctrl = nullptr; // This is the field whose date is wanted.
    bool Does = false;       // The user has chosen a date.
    QString thisMonth;       // This is that date, as the field shall show it.
};
