// The settings and the present state of the program's own input method, which turns readings into kanji.
#pragma once

#include "platform/forms/key_codes.h"
#include "platform/graphics/color.h"

#include <array>
#include <QString>

class Control;

struct FuncKey {
    int code, shift;
    QString label;
};

struct Typing {
    bool ComInput = true;   // Without this, only the system's input method is offered.
    bool InputFep = true;   // The program's own method is the one in use now.
    bool InputAuto = true;  // Readings are converted while they are typed.
    bool InputRoma = true;  // Kana are typed as Latin letters.
    bool InputEisu = false; // Letters and digits go in as they are.
    bool InsertMode = true;
    bool SpaceX = false; // The space bar converts.
    int ExwInp = 3;      // A reading of at least this length converts by itself.
    Color InputColor = 0x8800;
    Control *InputControl = nullptr; // The method is attached to this control.
    bool InputBusy = false;
    bool InputReset = false; // The next field that gets the focus keeps the method that is chosen now.
    // clang-format off
    std::array<FuncKey, 8> FuncKeys{{
        {Keys::F6, Keys::Ctrl,  "^F6"},
        {Keys::F6, Keys::Shift, "+F6"},
        {Keys::F6, 0,           " F6"},
        {Keys::F8, 0,           " F8"},
        {Keys::F9, 0,           " F9"},
        {Keys::F2, 0,           " F2"},
        {Keys::F3, 0,           " F3"},
        {Keys::F4, 0,           " F4"},
    }};
    // clang-format on
};
inline Typing typing;
