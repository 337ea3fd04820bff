#include "wait_for_station.h"

#include "frmStatus.h"
#include "status_box.h"

#include "platform/forms/form.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"
#include "shell/core/membership.h"
#include "shell/windows/status_bar.h"

#include <thread>

namespace {

constexpr int triesBeforeAsking = 15;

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

WaitForStation::~WaitForStation()
{
    closeBox();
}

// In the status bar, or in a box where the window shows none.
void WaitForStation::tell(const QString &text) const
{
    Form *window = Form::active();
    const auto *bar = window ? window->find<StatusBar>("pctStatus") : nullptr;
    if (bar && bar->visible())
        return basQuillon::StatusMessage(*window, text);
    if (text.isEmpty() || (!hasBox && the<frmStatus>().isLoaded())) // The box shows how far some other work is.
        return;
    basQuillon::StatusBox(text, Box::NoButtons, title);
    hasBox = true;
}

void WaitForStation::closeBox() const
{
    if (std::exchange(hasBox, false))
        basQuillon::StatusBox("", Box::Close);
}

Answer WaitForStation::operator()(int error) const
{
    if (error != Err::Locked)
        return Answer::Report;
    if (!members.NetWork || LastMoments::areOver())
        return Answer::Leave;
    if (tries == triesBeforeAsking) {
        tries = 0;
        closeBox();
        abandoned = askYesNo(problem + "\r 中止しますか", Msg::Question + Msg::SecondDefault, title);
        return abandoned ? Answer::Leave : Answer::Retry;
    }
    tell(tries++ % 2 == 0 ? "●お待ちください○" : "○お待ちください●");
    waitASecond();
    tell("");
    return Answer::Retry;
}
