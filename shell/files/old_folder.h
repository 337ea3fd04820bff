// The older documents of a kind may have been moved to a folder of their own, beside that of the others.
#pragma once

#include "shell/core/document_kind.h"

#include <QString>

inline QString oldFolderIn(const QString &dataFolder, DocumentKind kind)
{
    return dataFolder + (kind == DocumentKind::Estimate ? "OldEST\\" : "OldBIL\\");
}
