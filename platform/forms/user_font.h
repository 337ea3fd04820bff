// The font that the user has chosen for the screen. The program names it, and stretches its own windows by it.
#pragma once

#include "platform/graphics/font.h"

#include <functional>
#include <QSize>

class Form;
class QDialog;

inline std::function<Font()> userFont;
inline std::function<void(Form &)> fitToUserFont; // It gets each form that has loaded.

Font dialogFont();
Font menuFont();                           // It follows as far as the menu bar is high enough.
void fitDialog(QDialog &, QSize designed); // Qt's own dialogs, designed for 10 points
