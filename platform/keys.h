// Keys as the program knows them, and the order in which menu, buttons, form and control get them.
#pragma once

#include "control.h"

class QKeyEvent;

namespace Keys {

int code(const QKeyEvent &);                // virtual key
int shift(Qt::KeyboardModifiers);
void handle(Form &, QKeyEvent &);

}
