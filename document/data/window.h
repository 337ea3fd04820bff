// What a document asks of the window that shows it, one interface for each part of the window that answers.
// Every answer has a default, so tests and background work need no window.
#pragma once

#include <QString>

struct Messages {
    enum Icon { Critical = 16, Question = 32, Exclamation = 48, Information = 64 };

    virtual ~Messages() = default;
    virtual void tell(const QString & /*text*/, const QString & /*caption*/, Icon = Exclamation) {}
    virtual bool confirm(const QString & /*text*/, const QString & /*caption*/, Icon = Question) { return false; }
    // For what cannot be undone: Enter answers no.
    virtual bool confirmLoss(const QString &text, const QString &caption)
    {
        return confirm(text, caption, Exclamation);
    }
    // The user can go on or cancel; true means that he goes on.
    virtual bool warn(const QString &text, const QString &caption) { return confirm(text, caption, Exclamation); }
    virtual void status(const QString & /*text*/) {} // It also lets the user press Esc.
    // An empty text takes these two away again.
    virtual void progress(const QString & /*text*/) {}  // It stands in the status line, and no event gets in.
    virtual void askToWait(const QString & /*text*/) {} // It stands in a box without buttons.
};

struct Guard {
    enum Change { Insert, Append, Delete, Revive };

    virtual ~Guard() = default;
    virtual bool allows(Change) { return true; } // rights and write protection; shows its own message
};

struct CoverView {
    virtual ~CoverView() = default;
    virtual void fieldChanged(int /*field*/) {} // An edit of it was undone.
    virtual void dateArrived() {}               // A save has found the date of issue that another station had set.
    virtual void taxAdjust() {}                 // the total changed
};

struct Panels {
    virtual ~Panels() = default;
    virtual void lineChanged(int /*sheet*/, int /*line*/) {}
    virtual void sheetChanged(int /*sheet*/) {}
    virtual void appended(int /*sheet*/) {} // The sheet has one more line, and nothing else has changed.
    virtual void closed(int /*panel*/) {}   // Its sheet has left the document.
    // Comes for every sheet that leaves, shown or not. Its index may soon be that of another.
    virtual void left(int /*sheet*/) {}
    virtual void show(const struct UndoPlace &) {} // brings it into view
};

struct TreeRows {
    virtual ~TreeRows() = default;
    virtual void inserted(int /*item*/, int /*count*/) {}
    virtual void removed(int /*item*/, int /*count*/) {}
    virtual void changed(int /*item*/) {}
    virtual void selected(int /*item*/) {}
};

// Where sheets lie that are not in memory.
struct SheetStore {
    virtual ~SheetStore() = default;
    virtual bool read(class clsEstData & /*sheet*/) { return false; } // what lies at its block; false: try again later
};

// Never null: without a window the defaults answer.
template<class Part> class Asked {
public:
    Part *operator->() const { return part; }
    void operator=(Part *answering) { part = answering ? answering : &silent(); }

private:
    static Part &silent()
    {
        static Part none;
        return none;
    }
    Part *part = &silent();
};
