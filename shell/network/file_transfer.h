// Files go wherever they are wanted: between folders, to an FTP server, or here from one or from the web.
#pragma once

#include "shell/core/result.h"

#include "platform/core/errors.h"

#include <functional>
#include <QStringList>

namespace basQuillon {

// After a failure the target is as it was. An upload makes the folders of its address.
Result FileTrans(const QString &source, const QString &target, const QString &user = {}, const QString &password = {});

QString GetUrlText(const QString &address, At = {});
QString TakeFile(const QString &title, const QString &filter = {},
                 const QString &folder = {}); // "" when the user cancels

// The control that shows how a download goes on. Answers when that has ended: true, the file is in the folder.
inline std::function<bool(const QString &address, const QString &folder, const QString &name)> downloader;

// What follows is for other editions.
QStringList FTPDir(const QString &address); // "ftp://host/folder/*.mit": the names; none when the server refuses
bool RemoteExists(const QString &address);  // true: no server, or it refuses us
// Runs a line that begins with "GET ", "PUT ", "MKDIR ", "CD " or "dir ". Answers 0 or the error's number.
// FTPCmd reports its errors, unless the server is just not there; FtpCommand reports none.
int FTPCmd(const QString &address, const QString &command, const QString &user = {}, const QString &password = {});
void FtpCommand(const QString &address, const QString &command);
inline QString InetResult; // This is what the server answered to the last such line, or "!ERROR!".

}
