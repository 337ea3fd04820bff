// From the current sheet to those of its neighbouring items, up to its parent, and back to where the user was.
#pragma once

#include "descent.h"

class Stepping : private EstimateParts {
public:
    Stepping(const EstimateParts &, Descent &);

    void goItemSheet(); // the breakdown

private:
    enum class Item { First, Previous, Next, Last };
    void goItem(Item);
    void goUp();
    void goBack();
    void showInPanel(int panel);
    void mnuReload_Click();
    void reload(Conversion);

    Descent &descent;
};
