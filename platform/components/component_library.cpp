#include "component_library.h"

#include <dlfcn.h>
#include <QFileInfo>
#include <QHash>
#include <QLibrary>

ComponentMaker makerOf(const QString &library)
{
    static QHash<QString, ComponentMaker> known;
    const auto found = known.constFind(library);
    if (found != known.cend())
        return *found;
    Dl_info self;
    ::dladdr(reinterpret_cast<const void *>(&makerOf), &self);
    QLibrary file(QFileInfo(QString::fromUtf8(self.dli_fname)).absolutePath() + "/lib" + library + ".so");
    file.setLoadHints(QLibrary::PreventUnloadHint | QLibrary::ResolveAllSymbolsHint);
    return *known.insert(library, reinterpret_cast<ComponentMaker>(file.resolve("makeComponent")));
}
