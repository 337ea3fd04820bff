// Components come from libraries that lie beside the platform's own and are loaded on first use.
#pragma once

#include <QString>

class Component;
class ComponentControl;

using ComponentMaker = Component *(*)(const char *name, ComponentControl &extender);

// It is null when the library is missing, or does not fit this program.
ComponentMaker makerOf(const QString &library);
