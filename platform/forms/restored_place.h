#pragma once

#include "control.h"

// Where a maximised or minimised form comes back to; else its place.
Place restoredPlace(const Form &);
