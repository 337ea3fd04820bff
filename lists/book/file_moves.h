// The files that one change of a list renames or makes. Unless the change is kept, all goes back as it was.
#pragma once

#include <QByteArray>
#include <QStringList>

class FileMoves {
public:
    FileMoves() = default;
    FileMoves(const FileMoves &) = delete;
    ~FileMoves();

    void rename(const QString &from, const QString &to);
    void putAside(const QString &file, const QString &aside); // An older file of that name is lost.
    void copy(const QString &from, const QString &to);
    void write(const QString &file, const QByteArray &content);

    QStringList keep(); // It answers the files that are new under their names.

private:
    struct Step {
        QString from; // It is empty for a file that was written.
        QString to;
    };
    QList<Step> steps;
};
