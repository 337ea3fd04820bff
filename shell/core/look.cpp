#include "look.h"

Look look;
