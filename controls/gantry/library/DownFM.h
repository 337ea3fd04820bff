// Names and contents of downloaded files. What fails here throws an Error.
#pragma once

#include <QString>

namespace gantry::DownFM {

// Makes the folder for temporary files, or empties it. Failures are passed over.
void prepareWorkingFolder();
QString workingFolder();

QString UrlFileName(const QString &url);
QString FileExtension(const QString &name); // One of more than four characters is none.
QString StripExtension(const QString &name);
QString ChangeExtension(const QString &name, const QString &extension);

// The name under which the file at this address is saved when the caller gives none.
QString nameForAddress(const QString &url);

// Numbers the name until it is free: "a.txt" becomes "a_(1).txt".
QString UniqueFilePath(const QString &folder, QString &name);

// Line ends become CR LF too. Answers the text that it has written.
QString EucToSjisFile(const QString &source, const QString &target);

}
