// The one way in which a command of the document window runs: the open editor commits, write protection and the
// member's right are asked, and the work is done under the editing lock. Afterwards totals and tree follow, and the
// editor opens again.
//
//     runner.run({.name = "mnuIns_Click", .changes = true, .right = …}, [&] { … });
//
// A dialog's buttons are events of their own, which the lock would refuse: runAfter shows it without the lock.
#pragma once

#include "editors.h"

#include "editor/rules/figure_account.h"
#include "editor/window/estimate_parts.h"

#include <functional>

struct Command {
    // Without a default the compiler asks for them.
    struct Writes {
        Writes(bool answer) : yes(answer) {}
        operator bool() const { return yes; }
        bool yes;
    };
    struct Needs : std::optional<NeededRight> {
        using optional::optional;
        Needs() = delete;
    };

    const char *name; // as the error dialog calls it
    const char *object = "frmEstimate";
    Writes changes; // the document
    Needs right;    // None: no right is needed, or the command asks for those of its steps.
    EditingLock::Use use = EditingLock::Typing;
    struct {
        QString text;
        QString caption;
    } whenBusy = {}; // without a text nothing is said
};

class CommandRunner {
public:
    CommandRunner(EstimateWindow &, Notices &, Protection &, DetailPanels &, Editors &);

    [[nodiscard]] bool mayRun(const Command &); // After a yes the editor is closed, until run or Editors::resume.
    void run(const Command &, const std::function<void()> &work);
    // The dialog comes between the two, and answers whether the work is wanted.
    void runAfter(const Command &, const std::function<bool()> &dialog, const std::function<void()> &work);
    void showDialog(const Command &, const std::function<void()> &dialog); // one that does the work itself

    // A command over many lines asks for it, and hands in what it leaves. What has changed by its end is told then.
    FigureAccount &account(const QString &caption);

private:
    FigureAccount::Seen seen() const;

    Form &form;
    clsEstimate &cEst;
    Notices &notices;
    Protection &protection;
    DetailPanels &panels;
    Editors &editors;
    std::optional<FigureAccount> asked;
};
