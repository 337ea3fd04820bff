#include "clipboard_owner.h"
#include "copied_text.h"
#include "system.h"
#include "platform/core/application.h"
#include "platform/values/foreign_text.h"
#include "platform/values/line_ends.h"

#include <cstring>
#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QMimeData>
#include <sys/mman.h>
#include <unistd.h>

namespace {

QClipboard &clipboard()
{
    needApplication();
    return *QGuiApplication::clipboard();
}

// Answers whether something can be had from the clipboard now.
bool answersWithin(ClipboardOwner::Milliseconds limit)
{
    static ClipboardOwner owner;
    static const auto watch = QObject::connect(&clipboard(), &QClipboard::dataChanged, [] { owner.forget(); });
    const bool isOther = QGuiApplication::platformName() == "xcb" && !clipboard().ownsClipboard();
    return !isOther || owner.answersWithin(limit);
}

}

bool Clipboard::hasText()
{
    static bool known = false, has = false; // asked at every key, while asking the owner may take long
    static const auto watch = QObject::connect(&clipboard(), &QClipboard::dataChanged, [] { known = false; });
    if (!known && !answersWithin(ClipboardOwner::brief))
        return true; // Whoever pastes will wait for it.
    if (!std::exchange(known, true)) {
        const QMimeData *data = clipboard().mimeData();
        has = data && data->hasText();
    }
    return has;
}

static const QString markType = "application/x-brisk-mark", ownType = "application/x-brisk-text";

QString Clipboard::text()
{
    if (!answersWithin(ClipboardOwner::patience))
        return {};
    const QMimeData *const data = clipboard().mimeData();
    const bool isOwn = data && data->hasFormat(ownType);
    return withOwnLineEnds(ForeignText::taken(isOwn ? QString::fromUtf8(data->data(ownType)) : clipboard().text()));
}

void Clipboard::paste(const std::function<void(const QString &)> &into)
{
    if (const QString given = text(); !given.isEmpty())
        into(given);
}

void Clipboard::setText(const QString &text, const QByteArray &mark)
{
    if (text.isEmpty())
        return;
    auto *const data = new QMimeData;
    data->setText(ForeignText::given(text).replace("\r\n", "\n").replace(u'\r', u'\n'));
    data->setData(ownType, text.toUtf8());
    if (!mark.isEmpty())
        data->setData(markType, mark);
    clipboard().setMimeData(data);
}

QByteArray Clipboard::mark()
{
    const QMimeData *const data = answersWithin(ClipboardOwner::patience) ? clipboard().mimeData() : nullptr;
    return data ? data->data(markType) : QByteArray();
}

// Who keeps a text for an ended program learns of a new owner, but not that there is none.
void Clipboard::clear()
{
    clipboard().setMimeData(new QMimeData);
}

namespace {

constexpr char keeper[] = "--keep-copied-text";

}

void CopiedText::handOver()
{
    if (!qGuiApp || QGuiApplication::platformName() != "xcb" || !clipboard().ownsClipboard() || !Clipboard::hasText())
        return;
    const QByteArray text = clipboard().text().toUtf8(), mark = Clipboard::mark();
    const int file = ::memfd_create("copied text", MFD_CLOEXEC);
    if (::write(file, text.constData(), size_t(text.size())) != text.size() || ::lseek(file, 0, SEEK_SET) != 0 ||
        ::fork() != 0)
        return;
    ::setsid();
    ::dup2(file, STDIN_FILENO);
    ::execl("/proc/self/exe", "brisk", keeper, mark.constData(), nullptr);
    ::_exit(1);
}

bool CopiedText::keeps(int argc, char **argv)
{
    if (argc != 3 || std::strcmp(argv[1], keeper) != 0)
        return false;
    QFile input;
    if (!input.open(STDIN_FILENO, QIODevice::ReadOnly))
        return true;
    QGuiApplication application(argc, argv);
    Clipboard::setText(QString::fromUtf8(input.readAll()), argv[2]);
    QObject::connect(&clipboard(), &QClipboard::dataChanged, [] {
        if (!clipboard().ownsClipboard())
            QGuiApplication::quit();
    });
    application.exec();
    return true;
}
