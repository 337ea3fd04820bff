// The way down into the sheet below a line, which is made if there is none, and the way out of a panel.
#pragma once

#include "editor/editing/command_runner.h"

class Descent : private EstimateParts {
public:
    explicit Descent(const EstimateParts &);

    // The sheet below a line of the sheet and part named; nothing when that is refused, as the user has been told.
    // A line beyond the last one is the one right behind it, and is added.
    struct Below {
        int sheet;
        int part;
    };
    std::optional<Below> below(int sheet, int part, int line);
    std::optional<Below> loadedBelow(int sheet, int part, int line); // It changes nothing and tells nothing.
    bool leadsBelow(const clsEstData &, int line) const; // Neither a refusal nor a question stands in the way.

    // Below the current line of the current panel. The breakdown keeps its panel whenever there is another.
    enum class Into { SamePanel, PanelOfItsOwn };
    void goDown(Into);

    void present(const Below &, int panel); // there, unless a panel shows it already

private:
    void mnuDown_Click();
    void mdiDetail_Close(int panel);
    void dropIfEmpty(int sheet);
    bool mayEnter(clsEstData &, int line);
};
