#pragma once

#include "platform/core/for_scope.h"

// For its scope many items come to an outline. The first change behind it counts once what shows of them.
struct OutlineFilling : ForScope<OutlineFilling> {};
