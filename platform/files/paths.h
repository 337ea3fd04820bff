// Private to the platform: where stored names lie on this machine. Every letter of a name that reaches
// the system passes here.
#pragma once

#include <functional>
#include <QByteArray>
#include <QString>
#include <QStringList>

namespace Paths {

inline std::function<void(const QString &full)> asked; // The tests look at what the program looks for.

struct Place {
    QByteArray real;                                               // What is missing would be made there.
    enum Missing { Nothing, Name, Folder, Target, Drive } missing; // Target: a link that leads nowhere
};

enum class Kind { File, Folder };

QString full(const QString &path); // "C:\EST\DATA" from any spelling; a forbidden name is Err::BadFile
Place place(const QString &path, Kind = Kind::File);
QByteArray expected(const QString &path); // in the place where its folder was last found, without looking; or nothing
QByteArray real(const QString &path, Kind = Kind::File); // missing drives and folders are errors
QString stored(const QByteArray &real);                  // what a file dialog answers, as the program knows it

// Call after making, renaming or removing a file, so that a large folder need not be listed anew for each one.
void noteChange(const QByteArray &real);

[[noreturn]] void failed(int systemError, Place::Missing = Place::Nothing);

QString current(QChar drive);
void enter(const QString &folder);
void setDrive(QChar drive);
QByteArray drives(); // the folder that holds them

// A replacement's own files: one that is being written, and a whole one that is to take its place on a server.
constexpr char unfinished[] = ".~", whole[] = ".!";
QByteArray beside(const QByteArray &real, const char *mark);

// Names in a folder, without those files, in byte order.
QList<QByteArray> names(const QByteArray &realFolder);

}
