#pragma once

#include "print_format.h"

namespace basEstimate {

QString formatText(const PrintFormat &); // Its name and its sections, as they stand in the file.

}
