#include "command_runner.h"

#include "platform/forms/screen.h"

CommandRunner::CommandRunner(EstimateWindow &window, Notices &messages, Protection &guard, DetailPanels &details,
                             Editors &boxes)
    : form(window), cEst(window.cEst), notices(messages), protection(guard), panels(details), editors(boxes)
{}

bool CommandRunner::mayRun(const Command &command)
{
    if (!form.isLoaded()) // The member's time ran out while a question was up.
        return false;
    const auto hold = cEst.WaitForSaving(command.use);
    if (!hold) {
        if (!command.whenBusy.text.isEmpty())
            notices.refuse(command.whenBusy.text, command.whenBusy.caption);
        return false;
    }
    if (editors.commit() && !(command.changes && protection.Protect()) &&
        !(command.right && protection.refuses(*command.right))) {
        if (panels.isOnSheet())
            panels.sheet().Bpos(panels.view().Bpos); // Whatever names no part means the one that is shown.
        return true;
    }
    editors.resume();
    return false;
}

void CommandRunner::run(const Command &command, const std::function<void()> &work)
{
    if (command.changes)
        notices.endLastWord();
    if (!mayRun(command))
        return;
    asked.reset();
    ChangeAccount done;
    {
        const auto hold = cEst.WaitForSaving(command.use);
        const Editors::Pause pause(editors);
        try {
            const OnError report{Answer::Report, Where(command.object, command.name)};
            const BusyPointer busy;
            cEst.history.endStep();
            work();
            cEst.followReferences();
            if (asked)
                done = asked->told(cEst, cEst.history.changes(), seen());
        }
        catch (const Leave &) {
        }
        cEst.history.endStep();
        protection.takeStampsOff();
        cEst.flags.Esc = false;
        panels.follow();
    }
    editors.resume();
    if (const auto account = std::exchange(asked, std::nullopt))
        notices.tell(done, account->deed, account->caption);
}

// In a sheet with parts he sees one of them, or all side by side.
FigureAccount::Seen CommandRunner::seen() const
{
    const bool seesOne = panels.isOnSheet() && panels.view().Bdsp == PartDisplay::Standard;
    return {.part = seesOne ? panels.view().Bpos : 0, .costs = protection.mayShowCosts()};
}

FigureAccount &CommandRunner::account(const QString &caption)
{
    FigureAccount &account = asked ? *asked : asked.emplace();
    account.caption = caption;
    return account;
}

void CommandRunner::runAfter(const Command &command, const std::function<bool()> &dialog,
                             const std::function<void()> &work)
{
    if (!mayRun(command))
        return;
    bool wanted = false;
    try {
        const OnError report{Answer::Report, Where(command.object, command.name)};
        const Editors::Pause pause(editors);
        wanted = dialog();
    }
    catch (const Leave &) {
    }
    if (wanted)
        return run(command, work);
    cEst.followReferences(); // The dialog may have done the work itself.
    cEst.history.endStep();
    editors.resume();
}

void CommandRunner::showDialog(const Command &command, const std::function<void()> &dialog)
{
    const auto leavingNoWork = [&] {
        dialog();
        return false;
    };
    runAfter(command, leavingNoWork, {});
}
