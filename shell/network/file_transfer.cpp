#include "file_transfer.h"

#include "shell/core/folders.h"
#include "shell/core/services.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"
#include "shell/text/text_parts.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/network/transfer.h"
#include "platform/values/sjis.h"

#include <QScopeGuard>

namespace basQuillon {

namespace {

bool startsWith(const QString &text, const char *start)
{
    return text.startsWith(QString::fromLatin1(start), Qt::CaseInsensitive);
}

bool isAddress(const QString &path)
{
    return startsWith(path, "ftp") || startsWith(path, "http") || startsWith(path, "www.");
}

QString slashed(QString path)
{
    return path.replace('\\', '/');
}

// Over FTP a path begins in the folder that the account opens with.
QString pathOn(const QString &address)
{
    const QString path = UrlPath(address);
    return startsWith(address, "ftp") ? path.mid(1) : path;
}

bool succeeded(Transfer &server)
{
    server.wait();
    return server.error() == 0;
}

Result copyLocal(const QString &source, const QString &target)
{
    constexpr int line = 130;
    const int error = tried([&] { File::copy(source, target); });
    if (error)
        ErrorSave("basQuillon", "FileTrans:" + source + ">>" + target, error, line, "");
    return error ? Result::Failed : Result::Done;
}

Result upload(const QString &source, const QString &address, const QString &user, const QString &password)
{
    const QStringList path = UrlPath(address).split('/', Qt::SkipEmptyParts);
    if (path.isEmpty() || address.endsWith('/'))
        return Result::Failed;
    Transfer server(UrlHost(address), user, password);
    server.put(source, path.join('/'));
    return succeeded(server) ? Result::Done : Result::Failed;
}

// Only the local file's name may have blanks in it.
void start(Transfer &server, const QString &command)
{
    const QString verb = command.section(' ', 0, 0).toUpper(), rest = command.section(' ', 1);
    const auto remote = [](const QString &name) { return name.startsWith('/') ? name.mid(1) : name; };
    if (verb == "GET")
        server.get(remote(rest.section(' ', 0, 0)), rest.section(' ', 1));
    else if (verb == "PUT")
        server.put(rest.section(' ', 0, -2), remote(rest.section(' ', -1)));
    else if (verb == "MKDIR")
        server.makeFolder(remote(rest));
    else if (verb == "CD")
        server.enter(remote(rest));
    else if (verb == "DIR")
        server.list(remote(rest));
    else
        fail(Err::BadCall);
}

int runCommand(const QString &address, const QString &command, const QString &user, const QString &password)
{
    constexpr int seconds = 20;
    InetResult = "!ERROR!";
    return tried([&] {
        Transfer server(address, user.isEmpty() ? services.FtpUser : user,
                        user.isEmpty() ? services.FtpPassword : password);
        start(server, command);
        if (!server.wait(seconds)) {
            server.cancel();
            fail(Err::StillBusy);
        }
        if (server.error())
            fail(server.error());
        InetResult = Sjis::decode(server.answer());
    });
}

QString freeName(const QString &folder, const QString &name)
{
    for (int i = 1;; ++i)
        if (const QString candidate = QString("%1.%2").arg(name).arg(i); !File::exists(folder + candidate))
            return candidate;
}

Result download(const QString &address, const QString &target, const QString &user, const QString &password)
{
    if (!UrlPathPos(address))
        return Result::Failed;
    if (!downloader || (startsWith(address, "ftp") && !user.isEmpty())) {
        Transfer server(UrlHost(address), user, password);
        server.get(pathOn(address), target);
        return succeeded(server) ? Result::Done : Result::Failed;
    }
    const QString folder = FolderPart(target), name = freeName(folder, FilePart(target));
    const auto clean = qScopeGuard([&] { tried([&] { File::remove(folder + name); }); });
    if (!downloader(address, folder, name))
        return Result::Failed;
    File::copy(folder + name, target);
    return Result::Done;
}

}

Result FileTrans(const QString &source, const QString &target, const QString &user, const QString &password)
try {
    // The message names the file. Whichever step is ignored, that file has not arrived.
    const OnError report{[&](const Error &error, int line) {
        const bool again =
            reportError && reportError({error.number, source}, {"basQuillon", "FileTrans"}, line) == Answer::Retry;
        return again ? Answer::Retry : Answer::Leave;
    }};
    const bool ownAccount =
        user.isEmpty() && (isAddress(target) || startsWith(source, "ftp")); // it is no business of web servers
    const QString account = ownAccount ? services.FtpUser : user, code = ownAccount ? services.FtpPassword : password;
    return isAddress(source)   ? download(slashed(source), target, account, code)
           : isAddress(target) ? upload(source, slashed(target), account, code)
                               : copyLocal(source, target);
}
catch (const Leave &) {
    return Result::Failed;
}

QStringList FTPDir(const QString &address)
{
    const QString path = slashed(address);
    if (!UrlPathPos(path))
        return {};
    const QString inside = pathOn(path), pattern = inside.section('/', -1).toLower();
    Transfer server(UrlHost(path), services.FtpUser, services.FtpPassword);
    QStringList names;
    tried([&] {
        server.list(inside.chopped(pattern.size()));
        if (!succeeded(server))
            return;
        for (const QString &line : Sjis::decode(server.answer()).split('\n', Qt::SkipEmptyParts))
            if (const QString name = line.trimmed(); pattern.isEmpty() || like(name.toLower(), pattern))
                names << name;
    });
    return names;
}

int FTPCmd(const QString &address, const QString &command, const QString &user, const QString &password)
{
    for (;;) {
        const int error = runCommand(address, command, user, password);
        const bool isSilent =
            !error || error == Err::StillBusy || error == Err::NoConnection || error == Err::BadAddress;
        if (isSilent || !reportError || reportError(Error(error), {"frmMenu", "FTPCmd"}, __LINE__) != Answer::Retry)
            return error;
    }
}

void FtpCommand(const QString &address, const QString &command)
{
    runCommand(address, command, {}, {});
}

// The file itself may well be missing: a backup is about to make it. Servers refuse the question for folders.
bool RemoteExists(const QString &address)
{
    if (services.FtpUser.isEmpty() || services.FtpPassword.isEmpty() || !startsWith(address, "ftp"))
        return false;
    const QString path = slashed(address);
    Transfer server(UrlHost(path), services.FtpUser, services.FtpPassword);
    const int refused = tried([&] {
        server.size(UrlPath(path));
        server.wait();
    });
    return refused || (server.error() && !("\n" + server.header()).contains("\n230"));
}

QString GetUrlText(const QString &address, At at)
{
    return step(
        [&] {
            Transfer server(UrlHost(address));
            server.text(UrlPath(address));
            constexpr int longest = 30; // seconds, however much a server finds to say
            if (!server.wait(longest))
                fail(Err::NoAnswer);
            if (server.error())
                fail(server.error());
            return Sjis::decode(server.answer());
        },
        at);
}

QString TakeFile(const QString &title, const QString &filter, const QString &folder)
{
    if (!folder.isEmpty())
        folders.TakeFolder = folder;
    else if (folders.TakeFolder.isEmpty())
        folders.TakeFolder = folders.ProgPath;
    const QString choices = filter.isEmpty() ? "全て|*.*" : filter.contains('|') ? filter : " |" + filter;
    return askOpenFile({.title = title, .filter = choices, .folder = folders.TakeFolder}).value_or(QString());
}

}
