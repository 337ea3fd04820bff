// The three places where something is typed, of which one at most is open, and the menus that work on their text.
#pragma once

#include "detail_panel.h"
#include "line_names_panel.h"
#include "name_editor.h"

namespace Prices {

class Editors {
    FieldMode textMode = FieldMode::Text; // as the menu has chosen it

public:
    Editors(PriceFrame &, PriceBook &, PriceView &);

    DetailPanel detail;
    NameEditor itemName;
    LineNamesPanel lineNames;

    void commit(); // stores and closes whichever is open

private:
    bool Protect(); // true: the focused box may not be changed, as the user has been told
    void copy();
    void cut();
    void paste();
    void retrace(History);
    void chooseMode(int index);

    PriceFrame &frame;
    PriceBook &book;
};

}
