#include "Delivery.h"

#include "shell/config/ready_printer.h"
#include "shell/core/membership.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/print/print_job.h"
#include "platform/system/system.h"

#include <QScopeGuard>

namespace {

// In seconds. A preview that is ready sooner than the delay comes without the strip flashing up before it.
constexpr double stripDelay = 0.3;
constexpr double betweenLooks = 0.05;

}

Delivery::Delivery(Output to, Subject of)
    : output(to), subject(of), nextLook(monotonic() + (to == Output::Preview ? stripDelay : 0))
{}

Delivery::~Delivery()
{
    if (stripShown)
        closeWindow();
}

void Delivery::closeWindow()
{
    stripShown = false;
    Preview.unload();
}

bool Delivery::progress(const QString &caption, const QString &text)
{
    return monotonic() < nextLook ? !stopped : goesOn(caption, text);
}

bool Delivery::goesOn(const QString &caption, const QString &text)
{
    if (stopped)
        return false;
    members.IdleCount = 0;
    if (!std::exchange(stripShown, true)) {
        Preview.setCaption(caption.isEmpty() ? "印刷" : caption);
        Preview.showStrip(subject);
    }
    stopped = !Preview.goesOn(text);
    nextLook = monotonic() + betweenLooks;
    if (stopped)
        closeWindow();
    return !stopped;
}

Delivery::Outcome Delivery::deliver(const Printout &printout)
try {
    const OnError report;
    const auto closing = qScopeGuard([this] { closeWindow(); });
    if (stopped || printout.pages.isEmpty())
        return Outcome::Stopped;
    return output == Output::Preview ? preview(printout) : print(printout);
}
catch (const Leave &) {
    return Outcome::Failed;
}

Delivery::Outcome Delivery::preview(const Printout &printout)
{
    closeWindow();
    if (printout.printer.smallerPaper())
        msgBox("この用紙は使えません", Msg::Critical, "印刷");
    if (!printout.caption.isEmpty())
        Preview.setCaption(printout.heading());
    return Preview.turnPages(printout.pages, subject) ? Outcome::Shown : Outcome::Stopped;
}

Delivery::Outcome Delivery::print(const Printout &printout)
{
    const auto ready = basQuillon::readyPrinter(printout.printer);
    const Outcome outcome = ready ? send(printout, ready->printer) : Outcome::Failed;
    if (outcome == Outcome::Printed) {
        OutputRecord line = printout.logLine;
        if (ready->waits)
            line.state = "プリンタ待ち";
        basQuillon::RegistOut(OutputKind::Print, line);
    }
    if (subject == Subject::List && !stopped)
        Preview.sayEnd(outcome == Outcome::Printed ? "終了しました。" : "中断しました");
    return outcome;
}

Delivery::Outcome Delivery::send(const Printout &printout, const Printer &printer)
{
    const auto tally = [&](qsizetype done) { return QString("印刷中：%1/%2").arg(done).arg(printout.pages.size()); };
    PrintJob job(printer, printout.jobName());
    for (qsizetype i = 0; i < printout.pages.size(); ++i) {
        if (!progress(printout.heading(), tally(i + 1)))
            return Outcome::Stopped;
        job.add(printout.pages[i]);
    }
    // A press on 中断 since the last look must still count.
    if (!goesOn(printout.heading(), tally(printout.pages.size())))
        return Outcome::Stopped;
    Preview.hide();

    bool failed = false;
    const OnError rule{[&](int error) {
                           failed = true;
                           if (error != Err::PrinterFault)
                               return Answer::Report;
                           const int answer = msgBox("プリンタを確認してください\r" + basQuillon::tellObstacle(printer),
                                                     Msg::RetryCancel + Msg::Exclamation, printout.caption + "印刷");
                           return answer == Msg::retryPressed ? Answer::Retry : Answer::Next;
                       },
                       Where("Delivery", "deliver")};
    const BusyPointer busy;
    if (job.finish())
        return Outcome::Printed;
    return failed ? Outcome::Failed : Outcome::Stopped;
}
