// Private to the platform: the patterns of dates, "yyyy/mm/dd" and "ggge年m月d日", among those that format() takes.
#pragma once

#include <QDateTime>
#include <QString>

bool isDatePattern(QStringView pattern);
QString formatDate(const QDateTime &, QStringView pattern);
