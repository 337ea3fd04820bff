// A sheet as the text that its chain of blocks holds.
#pragma once

#include <QByteArray>
#include <QList>

class BlockFile;
class clsEstData;

namespace SheetText {

bool read(clsEstData &, QByteArrayView text); // false: part of it is lost
int filledLines(const clsEstData &);          // Empty lines at the end are not stored.
QByteArray write(const clsEstData &, int lines);
QByteArray clean(const QString &cell); // fit to stand between delimiters
bool isWhole(QByteArrayView text);
QList<int> links(QByteArrayView text);                  // first blocks of the sheets below
QList<int> sheets(const BlockFile &, QList<int> links); // and of all that lie below those
bool areWhole(const BlockFile &, QList<int> links);     // those sheets, and all that lie below
QList<int> sheets(const BlockFile &);                   // all of them, but for the breakdown
bool claim(BlockFile &);                                // False: its chains run into each other.
BlockFile withoutRemains(BlockFile);                    // Of deleted sheets nothing is left.

}
