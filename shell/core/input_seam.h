// What the shell's windows ask of the program's own input method and its dictionary, which stand above the shell.
#pragma once

#include "field_mode.h"

#include "platform/forms/control.h"

#include <functional>
#include <QDate>

// Attached to the control that has the focus; its window hands over keys, clicks and focus events.
class InputMethod {
public:
    struct Field {
        FieldMode mode = FieldMode::Text;
        bool readOnly = false;
        int max = 0;     // It holds so many characters; with 0 there is no limit.
        int MinYomi = 0; // The shortest reading that converts by itself; with 0 it is typing.ExwInp.
        QStringList choices = {};
        QDate from = {}, until = {}; // A day that is typed without its year lies between them.
    };
    enum class Kana { Hiragana, Katakana, HalfWidth };
    static constexpr int noDate = 12;

    virtual ~InputMethod() = default;

    int Leng = 0; // The text was so long when the last key went down.
    virtual void GotFocus(Control &, const Field &) {}
    // True: the text was changed. `ret` becomes noDate when a date field is left with something else in it.
    virtual bool LostFocus(int * /*ret*/ = nullptr) { return false; }
    virtual void Down(Key &) {}
    virtual void Press(char16_t &, char16_t * /*ret*/ = nullptr) {} // ret: the character that came of the key
    virtual void MouseClick() {}
    virtual void setKana(Kana) {} // The pending reading is written so.

    void serve(Control &, const Field &); // Wires a control whose window has no handlers of its own for it.
};
extern InputMethod *inputMethod; // The whole program has one, and it is never null.

inline std::function<bool()> DicLoad = [] { return false; }; // False: the dictionary is empty.
inline std::function<void()> DicSave = [] {};
