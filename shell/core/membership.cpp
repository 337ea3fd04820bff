#include "membership.h"

Membership members;
