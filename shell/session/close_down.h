// The end of the program, and of all its documents.
#pragma once

#include "platform/forms/form.h"

namespace basQuillon {

// What a list window offers: the windows that it opened and that must close before it.
struct HoldsWindows {
    virtual ~HoldsWindows() = default;
    virtual QList<std::shared_ptr<Form>> heldWindows() const = 0;
};

int CloseAllLedgers(const QString &title); // asks first; -1: declined
bool CloseListWindows();                   // and their documents; false: one stays open
void CloseDown();                          // saves the settings and unloads everything; then the program ends

}
