// Virtual keys that the input method and its editor look at.
#pragma once

namespace Keys {

enum Code {
    Leaving = -2, // no key: the field is being left
    Back = 8,
    Tab = 9,
    Enter = 13,
    CapsLock = 20,
    Kana = 21,
    Kanji = 25,
    Henkan = 28,
    Muhenkan = 29,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Insert = 45,
    Delete = 46,
    KeypadFirst = 95,
    KeypadLast = 111,
    F1 = 112,
    F10 = 121,
    Eisu = 240,
    Zenkaku = 244
};

}

template<class... Code> bool isOneOf(int code, Code... codes)
{
    return ((code == int(codes)) || ...);
}
