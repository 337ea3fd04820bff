// What the list window is doing. Which commands are enabled, their check marks, the standing text of the status bar,
// what Escape means and whether the window may close all follow from this.
#pragma once

#include "list_frame.h"

#include "lists/runs/list_rows.h"
#include "lists/runs/progress.h"
#include "shell/members/needed_right.h"

class ListActivity {
public:
    ListActivity(ListFrame &, const ListRows &);

    // These last from one command to the next.
    enum Mode { Browsing, Picking, Swapping };
    Mode mode() const { return present; }
    void setMode(Mode, const QString &prompt = {});
    void MenuEnable();
    QString standingNote; // The status bar says so for as long as nothing else stands there.

    // One command runs at a time: a second one, as from a double click, is dropped.
    void run(const std::function<void()> &command);
    // None: no right is needed, or the command asks for those of its steps.
    void offer(MenuItem &, const std::optional<NeededRight> &, const std::function<void()> &command);
    std::function<void()> onNextEnter; // Any other key, a click or a command ends the offer.
    bool isBusy() const { return busy; }
    void requestStop() { stopRequested = true; }
    void closeAfterwards() { closeRequested = busy; }

    // A long run. Its check mark, texts and bar go on every way out.
    class Run {
    public:
        explicit Run(ListActivity &, MenuItem *checked = nullptr);
        ~Run();
        Q_DISABLE_COPY_MOVE(Run)

        void tell(const QString &); // The status bar shows meanwhile, whatever its menu item says.
        void showBar(int done, int all);
        bool showBox(const QString &text, const QString &title = {}); // False: its stop button was pressed.

        // Painting takes far longer than the work on one document, so the function is called only now and then.
        ListProgress progress(const ListProgress &show);

    private:
        ListActivity &activity;
        MenuItem *const item;
        bool hasBox = false;
    };

private:
    void showStandingText();

    ListFrame &frame;
    const ListRows &rows;
    Mode present = Browsing;
    QString modePrompt;
    QString runText;
    bool busy = false;
    bool stopRequested = false;
    bool closeRequested = false;
};
