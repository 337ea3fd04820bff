// The system's input box.
#pragma once

#include <QString>

namespace Entry {                                             // what may be typed
constexpr int Plain = -1, Text = 1, Number = 3, Password = 4; // Text: with the program's own input method
}

namespace basQuillon {

// Cancelled: answers the value as it was, and the value becomes "Cancel".
QString AskInput(const QString &prompt, const QString &title, QString &value, int flag = Entry::Text,
                 int helpTopic = 0);

}
