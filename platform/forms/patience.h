// Private to the platform. The window system answers later, or never, and a key does not say for which window it was
// meant. So long the program waits, in milliseconds, and so one sees what each wait is for: set it to 0 and try.
#pragma once

namespace Patience {

// A window that the program has brought forward gets the keys; a window manager may refuse. (A busy machine, and
// tests/program/firms_day: what is typed into a new window is lost.)
constexpr int calledWindow = 1000;
// Any window gets them. Else the user has turned to another program, and what was typed is dropped. (The same.)
constexpr int anyWindow = 2000;
constexpr int lookAgain = 5;
// Some window managers hand the keys on once more when the window before has closed. (Plasma: close a document with
// Escape and go on in the list.)
constexpr int afterthought = 300;

// Nobody reads a message and answers it faster than the first; who has typed into one without seeing it may hesitate
// before the Enter behind his word. (The tests of KeyQueue.)
constexpr int inWord = 250, beforeEnter = 700;
// The input method has said that it has taken a key, and not yet what becomes of it. (Fcitx 5: end a word with Enter
// and go on with Tab in one moment.)
constexpr int composition = 200;
// A held key is let go and pressed in one moment. (A busy machine: hold Space down on a button.)
constexpr int heldKey = 20;
// A click that brings a window forward also chooses a control there, and comes first. (Click into another cell of a
// document that lies behind.)
constexpr int clickInside = 50;

// The window system has said its last word on a window's place. (Maximise a window and make it smaller again.)
constexpr int settled = 200;

}
