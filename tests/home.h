// An empty home folder for one test.
#pragma once

#include <QDirIterator>
#include <QMap>
#include <QTemporaryDir>

class Home {
public:
    Home() { qputenv("BRISK_HOME", folder.path().toUtf8()); }
    ~Home() { qputenv("BRISK_HOME", before); }
    QString path() const { return folder.path(); }
    QMap<QString, QByteArray> files() const
    {
        QMap<QString, QByteArray> all;
        for (QDirIterator file(path(), QDir::Files, QDirIterator::Subdirectories); file.hasNext();) {
            QFile each(file.next());
            if (each.open(QFile::ReadOnly))
                all[QDir(path()).relativeFilePath(each.fileName())] = each.readAll();
        }
        return all;
    }

private:
    QTemporaryDir folder;
    QByteArray before = qgetenv("BRISK_HOME");
};
