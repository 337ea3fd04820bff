#include "folders.h"

Folders folders;
