#include "input_seam.h"

static InputMethod none;
InputMethod *inputMethod = &none;

void InputMethod::serve(Control &control, const Field &field)
{
    control.on.gotFocus = [this, &control, field] { GotFocus(control, field); };
    control.on.lostFocus = [this] { LostFocus(); };
    control.on.keyDown = [this](Key &key) { Down(key); };
    control.on.keyPress = [this](char16_t &character) { Press(character); };
    control.on.click = [this] { MouseClick(); };
}
