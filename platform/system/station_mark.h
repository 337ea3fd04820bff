// Several programs fill one folder: whatever each leaves there under a name of its own carries a mark.
#pragma once

#include <functional>
#include <QString>
#include <QStringList>

QString newMark();                  // Nobody else has it.
QString markOf(const QByteArray &); // The same text always has the same one.
// Earlier versions took this one for each program folder. Copies of a disk have the same.
QString formerMark(const QString &programFolder);
extern std::function<QStringList()> networkCards; // the addresses of this computer's own; tests replace it
