// A message for a window's status bar that can wait a moment, so that it does not flicker while the pointer passes.
#pragma once

#include <QString>

class Form;

namespace basQuillon {

enum class CommentTime { Now, Soon };

// Without a window it is the message that was given last.
void StatusComment(CommentTime, Form * = nullptr, const QString &text = {});

}
