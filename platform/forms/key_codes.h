// The numbers in the events of keys and of the mouse. They stay plain numbers, because settings files store them.
#pragma once

namespace Keys {

// A letter or a digit of the main block has the code of its capital character: 'A', '7'.
// clang-format off
enum Code {
    Leaving   = -2, // No key was pressed: the field is being left.
    None      = 0,  // A handler swallows a key by setting its code to this.
    Back      = 8,
    Tab       = 9,
    Clear     = 12,
    Enter     = 13,
    ShiftKey  = 16, CtrlKey, AltKey,
    Pause     = 19,
    CapsLock  = 20,
    Kana      = 21,
    Kanji     = 25,
    Escape    = 27,
    Henkan    = 28,
    Muhenkan  = 29,
    Space     = 32,
    PageUp    = 33, PageDown, End, Home,
    Left      = 37, Up, Right, Down,
    Print     = 44,
    Insert    = 45,
    Delete    = 46,
    Help      = 47,
    LeftSuper = 91, RightSuper, ContextMenu,
    Keypad0   = 96, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    Multiply  = 106, Add, Separator, Subtract, Decimal, Divide,
    F1        = 112, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, F13, F14, F15, F16,
    NumLock   = 144, ScrollLock,
    Colon     = 186, Semicolon, Comma, Minus, Period, Slash, AtSign,
    LeftBracket = 219, Yen, RightBracket, Caret,
    Ro        = 226, // This is the key beside the right Shift of a Japanese keyboard.
    Unknown   = 231, // The key has no code of its own, but types a character.
    Eisu      = 240,
    Zenkaku   = 244,

    KeypadFirst = 95,
    KeypadLast  = Divide,
};
// clang-format on

// These are the bits of Key::shift and Mouse::shift.
constexpr int Shift = 1, Ctrl = 2, Alt = 4;

}

// These are the bits of Mouse::button.
namespace MouseButton {
constexpr int Left = 1, Right = 2, Middle = 4;
}

template<class... Code> bool isOneOf(int code, Code... codes)
{
    return ((code == int(codes)) || ...);
}
