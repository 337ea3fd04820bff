#include "downloader.h"

#include <cstring>

extern "C" Component *makeComponent(const char *name, ComponentControl &extender)
{
    return std::strcmp(name, "DownF") == 0 ? new gantry::DownF(extender) : nullptr;
}
