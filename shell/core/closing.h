// A window says here when the shell is to close it, so that the shell need not know any window by name.
// One that says nothing, as most dialogs do, goes with CloseAllLedgers and last of all at the end of the program.
#pragma once

#include <memory>
#include <QList>

class Form;

// At the end of the program the windows close in this order.
enum class Closes {
    // These two work on the data of one member in one folder, and also close before either changes.
    WithDocuments, // An estimate or a bill. It may refuse, and it still needs its list to save.
    WithLists,     // A list, a ledger or the price list.

    WithSettings, // The settings window, which stays when all ledgers are closed.
    WithHelpers,  // Search, preview, status box, opening and closing screen: they go while the member is signed in.
    WithProgram,  // The main menu, which stays when all ledgers are closed.
};

struct ClosingWindow {
    virtual ~ClosingWindow() = default;
    virtual Closes closes() const = 0;
    virtual void saveNow() {} // The program may be ended before this window has had its turn to close.
    // The program ends without its data server. Whoever asked that one now might wait for ever.
    virtual void keepHere() {}
};

// A list offers the windows that it has opened. They are closed before it.
struct HoldsWindows {
    virtual ~HoldsWindows() = default;
    virtual QList<std::shared_ptr<Form>> heldWindows() const = 0;
};
