// Files by their stored names: "C:\EST\DATA\est\file.mit", "\\server\share\...", in any letter case.
// A file is replaced whole or not at all: output(), replace() and copy() write beside the target first.
#pragma once

#include "platform/values/value.h"

#include <memory>
#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <QStringList>

class File { // Copies are the same open file.
public:
    // "Alone" lets nobody else write. Change is alone too, and the file must exist.
    enum Use { Read, ReadAlone, Write, WriteAlone, Change };
    enum Zone { zone }; // In print() it goes to the next zone of 14 columns.

    File() = default;
    // Positions count from 1. Write creates the file, Read never does.
    static File binary(const QString &path, Use = Write, At = {});
    static File input(const QString &path, At = {});
    // What is written takes the target's place on close(). If the file is dropped before, nothing changes.
    static File output(const QString &path, At = {});

    explicit operator bool() const; // It is true while the file is open.
    void close(At = {});            // It closes every copy, so a callee can give up the caller's file.
    QString path() const;
    qint64 size(At = {}) const;
    qint64 position() const;
    void seek(qint64 position, At = {});

    QByteArray get(qint64 position, int length, At = {}); // Past the end it reads zeros.
    void put(qint64 position, QByteArrayView, At = {});
    // Replaces a file that is open alone, whole or not at all, and goes on holding the new one: nobody gets in between.
    void renew(QByteArrayView, At = {});
    template<class R> R get(qint64 position, At at = {});
    template<class R>
    requires(std::is_trivially_copyable_v<R> &&
             !std::is_convertible_v<R, QByteArrayView>) void put(qint64 position, const R &record, At at = {});

    bool atEnd() const;
    QString line(At = {}); // Reads the rest of the line; past the end it is Err::PastEnd.
    QByteArray rawLine(At = {});
    QByteArray rawField(At = {});
    template<class... T> void read(T &...fields);       // A field ends at a comma or with the line.
    template<class... T> void print(const T &...items); // A number is printed as " 5 ".
    void printLine(const QString &text, At = {});

    static bool exists(const QString &path);
    static qint64 size(const QString &path, At = {});
    static QDateTime date(const QString &path, At = {});
    static QByteArray content(const QString &path, At = {});
    static void replace(const QString &path, QByteArrayView, At = {});
    static void remove(const QString &path, At = {});
    static void copy(const QString &from, const QString &to, At = {}); // The date comes along.
    static void rename(const QString &from, const QString &to, At = {});
    static void setPrivate(const QString &path, At = {});     // Only owner and group get in, also after it is replaced.
    static bool othersCanWrite(const QString &path, At = {}); // The owner does not count. It answers for folders too.
    static bool readOnly(const QString &path, At = {});
    static void setReadOnly(const QString &path, bool, At = {});
    // Lines stay whole, whichever station writes.
    static void appendLine(const QString &path, const QString &text, At = {});

private:
    struct Open;
    explicit File(Open);
    Open &opened() const; // For a closed file it is Err::BadFile.
    template<class T> void readField(T &);
    QString textField();
    double numberField();
    qint64 wholeField(qint64 least, qint64 most); // A number beyond the limits is Err::Overflow.
    static void addItem(QString &line, const Value &);
    static void addItem(QString &line, Zone);
    static void addItem(QString &line, std::same_as<bool> auto flag) { line += flag ? "True" : "False"; }

    std::shared_ptr<Open> open;
};

namespace Folder {

// Answers the names of files in byte order; "*" and "?" are wildcards.
QStringList list(const QString &pattern, At = {});
QStringList folders(const QString &pattern, At = {});
QString root(const QString &path);                      // "C:" or "\\server\share"
QString find(const QString &file, const QString &from); // Answers the full path, or nothing.
bool exists(const QString &path);
bool same(const QString &a, const QString &b); // One existing folder may go by two drives or names.
void make(const QString &path, At = {});       // It makes one level only; if that exists, it is Err::NoAccess.
void makeAll(const QString &path, At = {});
void remove(const QString &path, At = {}); // The folder must be empty.
void enter(const QString &path, At = {});
QString current(QChar drive = {}, At = {}); // "C:\EST"
void setDrive(QChar drive, At = {});
QList<QChar> drives();
bool answers(const QString &path, int seconds = 5); // A dead server never hangs the program.
QString temporary();                                // The path ends with "\".
QString program();                                  // The program folder is "C:\EST\".
// The folder as the computer itself names it if nothing can be written there, else nothing.
QString refused(const QString &path);

}

#include "file_impl.h"
