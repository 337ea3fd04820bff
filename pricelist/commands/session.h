// The time from the estimate's call until the window hides again.
#pragma once

#include "level_commands.h"

#include "document/peers/price_list_window.h"

namespace Prices {

class Session {
public:
    Session(Desk &, LevelCommands &);

    void open(const Ref<Form> &father);
    void follow(const Ref<Form> &father);
    void comeBack(); // The user has been in other windows.
    bool unUse() const { return !inUse; }

    // These are the work of a command. False: something could not be saved, and the window stays on its rows.
    enum class Closing { Usual, Forced };
    bool Form_Close(Closing = Closing::Usual);
    bool leave(Closing = Closing::Usual); // also hides the window and shows the estimate

private:
    void Form_Set();
    void PriceChange();
    void serve(const Ref<Form> &father);
    void tellDay();
    void choosePriceLine(int line);

    Desk &desk;
    PriceBook &book;
    LevelCommands &levels;
    bool inUse = false;
    std::optional<QString> followed; // the title of the sheet for which the list was opened last
    bool closingFailed = false;      // the last time that it was tried
    bool knowsDay = false;
};

}
