// Every error ends here: a Japanese message, a line in the log, and the question how to go on.
#pragma once

#include "platform/core/errors.h"

namespace basQuillon {

Answer ReportError(const Error &, const Where &, int line);
void installErrorReporter();

}
