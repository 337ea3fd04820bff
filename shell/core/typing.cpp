#include "typing.h"

Typing typing;
