#include "ready_printer.h"

#include "printers.h"
#include "shell/core/services.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"

#include <cmath>

namespace basQuillon {

namespace {

const QString title = "印刷";

std::optional<PrintObstacle> obstacleOf(const Printer &printer)
{
    const BusyPointer busy;
    return printer.obstacle();
}

QString text(const Printer &printer, PrintObstacle obstacle)
{
    const QString name = "プリンタ「" + printer.deviceName() + "」";
    switch (obstacle) {
    case PrintObstacle::Missing: return name + "につながりません。プリンタとネットワークを確かめてください";
    case PrintObstacle::Refusing: return name + "は印刷を受け付けていません";
    case PrintObstacle::Stopped: return name + "は止まっています。動きだすと印刷されます";
    case PrintObstacle::Off: return name + "につながりません。電源が入ると印刷されます";
    case PrintObstacle::NoPaper: return name + "に用紙がありません。用紙を入れると印刷されます";
    }
    return {};
}

bool keepsJobs(PrintObstacle obstacle)
{
    return obstacle != PrintObstacle::Missing && obstacle != PrintObstacle::Refusing;
}

QString nameOf(QSizeF paper)
{
    for (const char *word : {"A2", "A3", "A4", "A5", "B4", "B5", "葉書"})
        if (const QSizeF apart = paperSize(word) - paper; std::hypot(apart.width(), apart.height()) < 1)
            return word;
    return QString("%1×%2mm").arg(qRound(paper.width())).arg(qRound(paper.height()));
}

}

std::optional<ReadyPrinter> readyPrinter(const Printer &wanted)
{
    ReadyPrinter ready{wanted};
    while (const auto obstacle = obstacleOf(wanted)) {
        const QString told = text(wanted, *obstacle);
        ready.waits = keepsJobs(*obstacle);
        if (ready.waits ? !askYesNo(told + "\r今、送っておきますか", Msg::Exclamation, title)
                        : msgBox(told, Msg::RetryCancel + Msg::Exclamation, title) != Msg::retryPressed)
            return {};
        if (ready.waits)
            break;
    }
    if (const std::optional<QSizeF> smaller = wanted.smallerPaper()) {
        const QString question = QString("プリンタ「%1」では %2 の用紙は使えません。%3 に縮小して印刷しますか")
                                     .arg(wanted.deviceName(), nameOf(wanted.paper), nameOf(*smaller));
        if (!askYesNo(question, Msg::Question, title))
            return {};
        ready.printer.paper = *smaller;
    }
    return ready;
}

bool canReach(const QString &printer)
{
    const QString wanted = printer == configuredPrinter ? services.PrinterName : printer;
    if (wanted.isEmpty() || Printer::find(wanted)) // checkPrinter speaks to whoever has chosen none.
        return true;
    msgBox(text({.name = wanted}, PrintObstacle::Missing) + "\r別のプリンタは「ﾌﾟﾘﾝﾀ設定」で選べます", Msg::Exclamation,
           title);
    return false;
}

QString tellObstacle(const Printer &printer)
{
    const auto obstacle = obstacleOf(printer);
    return obstacle ? text(printer, *obstacle) : "プリンタ「" + printer.deviceName() + "」は印刷を受け取りませんでした";
}

}
