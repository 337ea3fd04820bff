// From nothing to the main menu.
#pragma once

#include "platform/graphics/color.h"

#include <QString>

namespace basQuillon {

void Main();

struct Greeting {
    QString text;
    Color color;
};
Greeting greetingAt(int hour);

}
