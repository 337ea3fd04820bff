// Settings files: sections under a heading in brackets, one value a line. All settings but the base ones live in them.
#pragma once

#include "file_names.h"

#include "platform/files/file.h"

#include <functional>
#include <QByteArray>
#include <QStringList>

namespace basQuillon {

// These answer the last index that was read, -1 for a missing section. Values come as texts, as numbers (what the line
// begins with), or as the bytes that stand there. A list that has elements keeps its size and takes no more values.
template<class T> int Exload(const QString &path, const QString &section, QList<T> &values, bool fromCache = false);
template<class T> int Exload(File &, const QString &section, QList<T> &values);
template<class T> int ExWork(const QString &section, QList<T> &values); // the member's file, else "Name.dt"
int InputMode(const QString &section, QList<int> &values);
void forgetSections(); // Call it after writing a file that is read from the cache.

// No values: the section goes. Stations that write one file at the same time lose nothing.
void exSave(const QString &path, const QString &section, const QStringList &values);
void exSave(const OfficeFile &, const QString &, const QStringList &) = delete; // Use exSaveEdited or exChange.
// The work changes the values that stand there, and no other station writes meanwhile. What it does not mean stays.
using SectionWork = std::function<void(QStringList &)>;
void exChange(const QString &path, const QString &section, const SectionWork &);
void exChange(const OfficeFile &, const QString &section, const SectionWork &); // The user hears if it is not stored.
inline std::function<void(const QString &path, const QString &section, const SectionWork &)> changing; // for tests
// For what a user has seen and edited: only the values that differ from those are written.
void exSaveEdited(const QString &path, const QString &section, const QStringList &seen, const QStringList &edited);
void exSaveEdited(const OfficeFile &, const QString &section, const QStringList &seen, const QStringList &edited);
void WorkSave(const QString &section, const QStringList &values); // It goes into the member's file.

// For its scope, a file that the user has given up in the error dialog is still tried, but not reported again for each
// further section.
class [[nodiscard]] SavingTogether {
public:
    SavingTogether();
    ~SavingTogether();
    SavingTogether(const SavingTogether &) = delete;
};

void beginSettings(const QString &path); // an empty file, where there is none
void ShapeUp(const QString &path);       // takes doubled sections and empty lines out of a file that has grown
bool AskRepair(QByteArray &);            // true: the user had damaged sections taken out
QString SectionName(const QString &);    // "ENVIRON", "［ENVIRON］": "[ENVIRON]"
QList<QByteArray> ParseSection(const QByteArray &, const QString &name);

QStringList withoutEmptyEnd(QStringList values); // empty lines at a section's end are no values

QString SplitField(const QString &text, int &position, const QString &separator = ",");

// These two are for other editions.
int iniGet(const QString &path, const QString &heading, QStringList &values); // one line: "a","b"
void iniPut(const QString &path, const QString &heading, const QStringList &values);

// ------------------------------------------------------------------------------------------------

QList<QByteArray> sectionLines(const QString &path, const QString &section, bool fromCache);
QList<QByteArray> sectionLines(File &, const QString &section);

inline void readValue(const QByteArray &line, QByteArray &value)
{
    value = line;
}
void readValue(const QByteArray &line, QString &value);
void readValue(const QByteArray &line, Value &value);
void readValue(const QByteArray &line, double &value);
void readValue(const QByteArray &line, int &value);

template<class T> int readValues(const QList<QByteArray> &lines, QList<T> &values)
{
    if (values.isEmpty())
        values.resize(lines.size());
    const qsizetype count = std::min(lines.size(), values.size());
    for (qsizetype i = 0; i < count; ++i)
        readValue(lines[i], values[i]);
    return int(count) - 1;
}

template<class T> int Exload(const QString &path, const QString &section, QList<T> &values, bool fromCache)
{
    return readValues(sectionLines(path, section, fromCache), values);
}

template<class T> int Exload(File &file, const QString &section, QList<T> &values)
{
    return readValues(sectionLines(file, section), values);
}

template<class T> int ExWork(const QString &section, QList<T> &values)
{
    const int last = Exload(MemberFileName(), section, values);
    if (last >= 0)
        return last;
    values.clear();
    return Exload(NameFileName(), section, values);
}

}
