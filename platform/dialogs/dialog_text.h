// What an error dialog says of an error, the program's own as well as that of a control.
#pragma once

#include "platform/core/errors.h"

QString dialogText(const Error &);
