// What the system's input method has made of a reading. The control itself only gets it as key presses.
#pragma once

#include <functional>
#include <QString>

class Control;

struct ImeResult {
    QString text;
    QString reading; // This is the composition as it last stood without kanji.
};

// Is told before the text is typed into the control.
inline std::function<void(Control &, const ImeResult &)> imeListener;
// So many characters of the text are still to follow the key press that is being handled.
inline qsizetype composedToCome = 0;
