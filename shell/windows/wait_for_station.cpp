#include "wait_for_station.h"

#include "status_bar.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/form.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"
#include "shell/core/membership.h"

#include <thread>

namespace {

constexpr int triesBeforeAsking = 15;

void tell(const QString &text)
{
    if (Form *window = Form::active())
        basQuillon::StatusMessage(*window, text);
}

// Keys and clicks keep waiting: the command that is under way must not meet a second one.
void waitASecond()
{
    for (const double end = monotonic() + 1; monotonic() < end;) {
        breathe();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
}

}

WaitForStation::WaitForStation(QString whatIsWrong, QString caption)
    : problem(std::move(whatIsWrong)), title(std::move(caption))
{}

Answer WaitForStation::operator()(int error) const
{
    if (error != Err::Locked)
        return Answer::Report;
    if (!members.NetWork)
        return Answer::Leave;
    if (tries == triesBeforeAsking) {
        tries = 0;
        abandoned = userGivesUp();
        return abandoned ? Answer::Leave : Answer::Retry;
    }
    tell(tries++ % 2 == 0 ? "●お待ちください○" : "○お待ちください●");
    waitASecond();
    tell("");
    return Answer::Retry;
}

bool WaitForStation::wasAbandoned() const
{
    return abandoned;
}

bool WaitForStation::userGivesUp() const
{
    return askYesNo(problem + "\r 中止しますか", Msg::Question + Msg::SecondDefault, title);
}
