// Rows of cells as spreadsheets exchange them: Tabs between the cells, and CR LF behind each row.
#pragma once

#include <QStringList>

namespace TableText {

inline bool isTable(const QString &text)
{
    return text.contains(u'\t');
}

QString row(const QStringList &cells);
QList<QStringList> rows(const QString &text); // No cell has a blank at its end, or a line end within.
qsizetype filledRows(const QString &text);    // It does not read their cells.

}
