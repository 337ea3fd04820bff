#include "system.h"

#include "copied_text.h"
#include "second_copy.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <QCoreApplication>
#include <QCryptographicHash>
#include <QFileInfo>
#include <QProcess>
#include <QSocketNotifier>
#include <QStandardPaths>
#include <QUrl>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

std::function<double()> monotonic = [] {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
};

QString App::version()
{
    return QString("%1.%2.%3").arg(major).arg(minor).arg(revision);
}

QDateTime App::fileDate()
{
    return QFileInfo(QCoreApplication::applicationFilePath()).lastModified();
}

QString App::commandLine()
{
    return QCoreApplication::arguments().mid(1).join(u' ');
}

static int holder = -1;

// The first copy holds a name that the system takes back at its end, however it ends.
bool App::runsTwice()
{
    static const bool taken = [] {
        const QByteArray home = QFileInfo(QString::fromUtf8(Paths::drives())).canonicalFilePath().toUtf8();
        const QByteArray key = QCryptographicHash::hash(home, QCryptographicHash::Sha1).toHex();
        const QByteArray mark = '\0' + QByteArray("brisk-") + QByteArray::number(::getuid()) + '-' + key;
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        std::ranges::copy(mark, address.sun_path);
        const auto *const name = reinterpret_cast<const sockaddr *>(&address);
        const auto length = socklen_t(offsetof(sockaddr_un, sun_path) + mark.size());
        holder = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        const bool isFirst = ::bind(holder, name, length) == 0;
        isFirst ? ::listen(holder, 1) : ::connect(holder, name, length);
        return !isFirst;
    }();
    return taken;
}

void onSecondCopy(const std::function<void()> &answer)
{
    if (App::runsTwice())
        return;
    auto *const listener = new QSocketNotifier(holder, QSocketNotifier::Read, qApp);
    QObject::connect(listener, &QSocketNotifier::activated, qApp, [answer] {
        ::close(::accept(holder, nullptr, nullptr));
        answer();
    });
}

void App::end()
{
    CopiedText::handOver();
    std::_Exit(0);
}

void run(const QString &program, const QStringList &arguments, At at)
{
    resumable(at, [&] {
        const bool stored = program.contains(u'\\') || program.contains(u':') || program.contains(u'/');
        const QString file = stored ? QString::fromUtf8(Paths::real(program)) : QStandardPaths::findExecutable(program);
        if (!QFileInfo(file).isFile())
            fail(Err::NoFile);
        if (!QProcess::startDetached(file, arguments))
            fail(Err::NoAccess);
    });
}

// Desktops name it so to the programs that they start.
bool hasInputMethod()
{
    const QString method = qEnvironmentVariable("QT_IM_MODULE");
    return method.startsWith("ibus") || method.startsWith("fcitx");
}

void openAddress(const QString &address, At at)
{
    static const QStringList documents{"bmp", "csv", "doc", "docx", "dwg",  "dxf", "gif", "htm", "html", "jpeg",
                                       "jpg", "jwc", "jww", "log",  "ods",  "odt", "pdf", "png", "ppt",  "pptx",
                                       "rtf", "sfc", "svg", "tif",  "tiff", "txt", "xdw", "xls", "xlsx"};
    resumable(at, [&] {
        const QString spelled = address.trimmed();
        QUrl url(spelled.startsWith("www.", Qt::CaseInsensitive) ? "http://" + spelled : spelled);
        if (url.scheme() != "http" && url.scheme() != "https") {
            const QFileInfo file(QFileInfo(QString::fromUtf8(Paths::real(spelled))).canonicalFilePath());
            if (!file.exists())
                fail(Err::NoFile);
            if (!file.isFile() || !documents.contains(file.suffix().toLower()))
                fail(Err::BadCall);
            url = QUrl::fromLocalFile(file.filePath());
        }
        const OnError inner{Answer::Throw};
        run("xdg-open", {QString::fromUtf8(url.toEncoded())});
    });
}
