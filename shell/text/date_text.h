// Typed and stored dates as "yyyy/mm/dd".
#pragma once

#include "platform/values/value.h"

namespace basQuillon {

QString dateTemplate(); // An empty date field begins so: this year, and blanks for month and day.

// What follows is for other editions.
QString Year2000(const QString &, const Value &base = now().date()); // base: gives a year that was not typed
QDate MonthEnd(int year, int month, int day);                        // day 31: the month's last
QDate NextDate(QDate base, int rule);               // 1 to 31 a day of the month, from 101 on month x 100 + day
QString EraDate(const QString &, bool era = false); // "2024年 5月 1日", "令和6年 5月 1日"
QString Ymd2Date(const QString &);                  // "20240501" gives "2024/05/01"

}
