// Finding, numbering and taking apart: the small text routines. Positions count from 1.
#pragma once

#include "platform/values/value.h"

#include <QList>
#include <QStringList>

namespace basQuillon {

int FindText(const QString &text, const QString &sought);                       // 0 when it is not there, or is ""
QString ReplacePairs(QString text, const QList<std::pair<QString, QString>> &); // the first occurrence of each
QString DelBlank(QString);
QString CutBrackets(QString);             // Takes out what stands in "[...]".
QString withoutEnd(QString);              // Takes the blanks from its end.
QStringList firstOf(const QStringList &); // as many as a message has room for, and how many more there are
bool isDigit(QChar);                      // "1" and not "１"
bool holdsDigit(const QString &);         // either of them

QString ColName(int number); // 27 is "AA"
int ColNum(const QString &name, At = {});
int TextNum(const QString &); // "M12" gives 12
QString HexPad(int digits, qint64 value);

// Fields of a line. As many are filled as `fields` has room for; the result is their number.
enum SplitMode { SplitBlanks, SplitCommas, SplitWidths };
int CsvSplit(const QString &line, int mode, const QList<int> &widths, QStringList &fields);

// "ftp://host/path"
int UrlPathPos(const QString &address);
QString UrlHost(const QString &address);
QString UrlPath(const QString &address);

// What follows is for other editions.
int InStrCase(const QString &text, const QString &sought, int start = 1, bool exact = false);
QString ReplaceChar(QString text, const QString &sought, const QString &replacement); // keeps its length
QString DelSpace(QString); // Unlike DelBlank it takes out tabs too.
QString DropQuotes(QString);
int LeadNumber(const QString &);
QString NextSerial(const QString &, int step = 1); // "A-9" gives "A-10"
QStringList CommaList(const QString &);            // Its fields are trimmed and have no quotes.
QString NextField(const QString &text);            // one after the other; "" starts anew
QString SecondField(const QString &);
QString FieldText(QString, int mode, const QString &extra); // Mode 1 adds the extra text behind it, 2 before it.
int NextNumber(const QString &text, int &position);         // The position becomes 0 when there are no more.
int CountSeparators(const QString &, const QString &separator = ","); // one at the end does not count
QString StripEscapes(const QString &line);                            // "" for a printer's control line

constexpr qint16 LoWord(int value)
{
    return qint16(value);
}
constexpr qint16 HiWord(int value)
{
    return qint16(value / 65536);
}
constexpr int HiByte(qint16 value)
{
    return quint16(value) >> 8;
}
constexpr int MakeLong(qint16 high, qint16 low)
{
    return int(quint32(high) << 16 | quint16(low));
}

template<class T> bool IsArraySized(const QList<T> &list)
{
    return !list.isEmpty();
}
template<class T> bool IsArrayEmpty(const QList<T> &list)
{
    return list.isEmpty();
}
// All texts for old records pass here.
inline QString TextThru(const QString &text)
{
    return text;
}
inline Value TextVariant(const QString &text)
{
    return text;
}
inline Value NullIfEmpty(const QString &text)
{
    return text.isEmpty() ? Value() : Value(text);
}

inline void NoOp() {}
inline void exSwap() {} // It only had to size tables, and ours grow by themselves.

}
