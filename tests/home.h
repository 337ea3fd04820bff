// An empty home folder for one test.
#pragma once

#include <QTemporaryDir>

class Home {
public:
    Home() { qputenv("BRISK_HOME", folder.path().toUtf8()); }
    ~Home() { qputenv("BRISK_HOME", before); }
    QString path() const { return folder.path(); }

private:
    QTemporaryDir folder;
    QByteArray before = qgetenv("BRISK_HOME");
};
