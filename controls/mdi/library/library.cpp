#include "child.h"
#include "polygon.h"

#include <cstring>

extern "C" Component *makeComponent(const char *name, ComponentControl &extender)
{
    if (std::strcmp(name, "MDIchild") == 0)
        return new mdi::MDIchild(extender);
    if (std::strcmp(name, "Polygon") == 0)
        return new mdi::Polygon(extender);
    return nullptr;
}
