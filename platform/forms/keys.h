// Keys as the program knows them, and the order in which menu, buttons, form and control get them.
#pragma once

#include "control.h"

class QInputMethodEvent;
class QKeyEvent;

namespace Keys {

int code(const QKeyEvent &); // virtual key
int shift(Qt::KeyboardModifiers);
void handle(Form &, QKeyEvent &);
char16_t offer(Control &, char16_t); // Answers what the control's keyPress handlers leave of the character.
void finishRelease();                // one that may still turn out to be a held key's repeat
bool isReleasePending();
void forget(const QKeyEvent &release);       // a menu or a message box has got it
void handle(Control &, QInputMethodEvent &); // what was composed is typed, one key press for each character
bool isComposing();                          // in the system's input method
void finishComposing();                      // What is half composed stays where it is.
bool endsComposing(const QKeyEvent &);       // The key that the input method has let through acts on what is written.

}
