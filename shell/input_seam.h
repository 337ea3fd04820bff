// What the shell's windows ask of the program's input method, which stands above the shell.
#pragma once

#include "platform/control.h"

#include <functional>
#include <memory>

class InputMethod {                         // one for each window with text entry
public:
    virtual ~InputMethod() = default;
    virtual void GotFocus(Control &) {}
    virtual bool LostFocus(Control &) { return false; }                         // true: the text was changed
    virtual void KeyDown(Control &, Key &) {}
    virtual void KeyUp(Control &, Key &) {}
    virtual void KeyPress(Control &, char16_t &) {}
    virtual void setKana(int) {}            // 0 hiragana, 1 katakana, 2 half width, from the indicator cells
};
extern std::function<std::unique_ptr<InputMethod>()> newInputMethod;
extern std::function<void()> DicLoad, DicSave;
