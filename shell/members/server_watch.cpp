#include "server_watch.h"

#include "absent_server.h"
#include "member_file.h"
#include "moved_server.h"
#include "office_day.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/inquiry.h"
#include "platform/system/system.h"

#include <QDataStream>
#include <QScopeGuard>

static Inquiry inquiry;
static double askedAt = 0;

const QString basBrisk::serverIsAway = "データサーバが応答しません。入力は続けられます";

void basBrisk::askServer()
{
    if (inquiry.isOpen())
        return;
    askedAt = monotonic();
    inquiry.ask([] {
        const MemberFile file = readMemberFile();
        const std::optional<qint64> ahead = readServerClock();
        QByteArray news;
        QDataStream(&news, QDataStream::WriteOnly)
            << file.error << file.exists << file.text << file.timesKnown << ahead.has_value() << ahead.value_or(0)
            << !movedTo(folders.NetPath).isEmpty();
        return news;
    });
}

basBrisk::ServerNews basBrisk::hearServer()
{
    constexpr double patience = 15; // A far server takes some seconds.
    const std::optional<QByteArray> news = inquiry.answer();
    if (inquiry.isOpen())
        return {true, monotonic() - askedAt < patience ? "" : serverIsAway};
    if (!news || news->isEmpty())
        return {false, ""};
    MemberFile file;
    bool hasClock = false, hasMoved = false;
    qint64 ahead = 0;
    QDataStream(*news) >> file.error >> file.exists >> file.text >> file.timesKnown >> hasClock >> ahead >> hasMoved;
    if (file.isAway())
        return {false, serverIsAway};
    ChergeReload(file);
    if (hasClock)
        followServerClock(ahead);
    return {false, hasMoved ? "データサーバは移動しました。クイロンを終了して、始め直してください" : ""};
}

bool basBrisk::knowsMembers()
{
    const bool answers = !members.NetWork || Folder::answers(folders.NetPath);
    return (answers && ChergeReload()) || members.ChergeMax > 0;
}

bool basBrisk::isServerMissing()
{
    constexpr int seconds = 2;
    return members.NetWork && !folders.NetPath.isEmpty() && !Folder::answers(folders.NetPath, seconds);
}

void basBrisk::tellServerMissing(Telling telling)
{
    constexpr double pause = 60; // seconds
    static double toldAt = -pause;
    const auto noted = qScopeGuard([] { toldAt = monotonic(); });
    if (telling == Telling::Always || monotonic() - toldAt > pause)
        msgBox("データサーバ「" + folders.NetPath + "」が応答しません。\r" + shareAdvice +
                   "\r開いている書類の入力は続けられます。",
               Msg::Exclamation, "データサーバ", 41360);
}

static bool answersSoon(Inquiry &look, const QString &file)
{
    constexpr int patience = 1000; // ms
    if (!members.NetWork)
        return true;
    if (look.isOpen() && !look.answer()) // The last question still waits, and its answer will tell of that moment only.
        return false;
    look.ask([&] {
        File::binary(file, File::Read);
        return QByteArray();
    });
    return look.answer(patience).has_value();
}

bool basBrisk::isServerThere()
{
    static Inquiry look;
    return answersSoon(look, folders.NetPath + "Win.dt");
}

bool basBrisk::arePricesThere()
{
    static Inquiry look;
    return answersSoon(look, folders.PricePath + "Price.dt");
}
