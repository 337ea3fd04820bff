// The system's input box.
#pragma once

#include "shell/core/field_mode.h"

#include <QString>

namespace basQuillon {

// Cancelled: answers the value as it was, and the value becomes "Cancel".
QString AskInput(const QString &prompt, const QString &title, QString &value, FieldMode flag = FieldMode::Text,
                 int helpTopic = 0);

}
