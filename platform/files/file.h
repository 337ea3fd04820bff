// Files by their stored names: "C:\EST\DATA\est\file.mit", "\\server\share\...", in any letter case.
// A file is replaced whole or not at all: output(), replace() and copy() write beside the target first.
#pragma once

#include "platform/values/value.h"

#include <memory>
#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <QStringList>

class File { // copies are the same open file
public:
    enum Use {
        Read,
        ReadAlone,
        Write,
        WriteAlone,
        Change
    };                  // Alone: nobody else may write; Change: alone, and the file must exist
    enum Zone { zone }; // print(): go to the next 14-column zone

    File() = default;
    static File binary(const QString &path, Use = Write,
                       At = {}); // positions count from 1; Write creates, Read never does
    static File records(const QString &path, int length, Use = Write, At = {});
    static File input(const QString &path, At = {});
    static File output(const QString &path,
                       At = {}); // takes the target's place on close(); dropped before, nothing changes
    static File append(const QString &path, At = {});

    explicit operator bool() const; // still open?
    void close(At = {});            // for every copy: a callee can give up the caller's file
    QString path() const;
    qint64 size(At = {}) const;
    qint64 position() const;
    void seek(qint64 position, At = {});

    QByteArray get(qint64 position, int length, At = {}); // zeros past the end
    void put(qint64 position, QByteArrayView, At = {});
    QByteArray record(int number, At = {}); // records: from 1
    void setRecord(int number, QByteArrayView, At = {});
    // Replaces a file that is open alone, whole or not at all, and goes on holding the new one: nobody gets in between.
    void renew(QByteArrayView, At = {});
    template<class R> R get(qint64 position, At at = {});
    template<class R>
    requires(std::is_trivially_copyable_v<R> &&
             !std::is_convertible_v<R, QByteArrayView>) void put(qint64 position, const R &record, At at = {});

    bool atEnd() const;
    QString line(At = {}); // the rest of the line; past the end Err::PastEnd
    QByteArray rawLine(At = {});
    QByteArray rawField(At = {});
    template<class... T> void read(T &...fields);        // up to comma or line end
    template<class... T> void print(const T &...items);  // numbers as " 5 "
    template<class... T> void write(const T &...fields); // "text",5
    void printLine(const QString &text, At = {});

    static bool exists(const QString &path);
    static qint64 size(const QString &path, At = {});
    static QDateTime date(const QString &path, At = {});
    static QByteArray content(const QString &path, At = {});
    static void replace(const QString &path, QByteArrayView, At = {});
    static void remove(const QString &path, At = {});
    static void copy(const QString &from, const QString &to, At = {}); // the date comes along
    static void rename(const QString &from, const QString &to, At = {});
    static void setPrivate(const QString &path, At = {});     // for its owner and group only; replacing keeps it
    static bool othersCanWrite(const QString &path, At = {}); // others than its owner; folders too
    static bool readOnly(const QString &path, At = {});
    static void setReadOnly(const QString &path, bool, At = {});
    static void appendLine(const QString &path, const QString &text, At = {}); // whole lines, whichever station writes

private:
    struct Open;
    explicit File(Open);
    Open &opened() const; // closed: Err::BadFile
    template<class T> void readField(T &);
    QString textField();
    double numberField();
    qint64 wholeField(qint64 least, qint64 most); // beyond them Err::Overflow
    static void addItem(QString &line, const Value &);
    static void addItem(QString &line, Zone);
    static void addItem(QString &line, std::same_as<bool> auto flag) { line += flag ? "True" : "False"; }
    static QString quoted(const Value &);

    std::shared_ptr<Open> open;
};

namespace Folder {

QStringList list(const QString &pattern, At = {}); // names of files, "*" and "?", in byte order
QStringList folders(const QString &pattern, At = {});
QString find(const QString &file, const QString &from); // full path below a folder, or ""
bool exists(const QString &path);
bool same(const QString &a, const QString &b); // one existing folder, though under two drives or names
void make(const QString &path, At = {});       // one step; Err::NoAccess when it exists
void makeAll(const QString &path, At = {});
void remove(const QString &path, At = {}); // must be empty
void enter(const QString &path, At = {});
QString current(QChar drive = {}, At = {}); // "C:\EST"
void setDrive(QChar drive, At = {});
QList<QChar> drives();
bool answers(const QString &path, int seconds = 5); // A dead server never hangs the program.
QString temporary();                                // ends with "\"
QString program();                                  // the program folder "C:\EST\"

}

#include "file_impl.h"
