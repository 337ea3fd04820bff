// The cell editor and the cover's, as one: whichever of them is in use.
//
// An editor opens only when its box gets the focus. After a commit the focus rests on the panel itself, so neither a
// message box nor a change of the sheet can open one behind a command's back.
#pragma once

#include "cell_editor.h"
#include "cover_editor.h"

class Editors {
public:
    Editors(EstimateWindow &, DetailPanels &, CellEditor &, CoverEditor &);

    // Stores what was typed and closes the editor. False: the text was refused, or the document is busy; the editor
    // stays open with it. Without an open editor nothing happens.
    [[nodiscard]] bool commit() { return cells.commit() && fields.commit(); }
    void storeSoFar(); // The editor stays open, and the typing goes on.
    void drop();       // closes it and stores nothing
    void resume();     // in the current panel: on the cell aimed at, else the cursor's; not while lines are selected

    void followFocus(); // The panel that has got it becomes the current one.
    bool isTyping() const { return cells.isOpen() || fields.isOpen(); }
    bool isInstead() const { return cells.isInstead(); } // an editor is open
    void paste(const QString &);

    struct Stroke { // It came before the box in which it counts had the focus.
        Key key;
        char16_t character;
    };
    void type(const Stroke &);
    void typeAnew(const QList<Stroke> &); // in place of all that stands there

    // The input modes of columns and fields follow the member from one document to the next.
    void loadModes();
    void saveModes() const;

    class Pause { // For its scope no change of the focus makes a panel current or opens an editor.
    public:
        explicit Pause(Editors &paused) : editors(paused) { ++editors.pauses; }
        ~Pause() { --editors.pauses; }
        Pause(const Pause &) = delete;

    private:
        Editors &editors;
    };

private:
    EstimateWindow &window;
    DetailPanels &panels;
    CellEditor &cells;
    CoverEditor &fields;
    int pauses = 0;
};
