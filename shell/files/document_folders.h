// The documents of a kind have a folder of their own, and the older ones may have been moved to another beside it. What
// was deleted or replaced stays wherever its document lay on that day.
#pragma once

#include "shell/core/document_kind.h"

#include <QStringList>

DocumentKind kindOf(const QString &title); // "MI7" is an estimate.
QString oldFolderIn(const QString &dataFolder, DocumentKind);
QStringList documentFolders(DocumentKind);         // Of two files with one name the later counts.
QStringList documentFiles(const QString &pattern); // What is named like "MI7.*", as paths, in whichever of them.
int freeNumber(const QString &prefix); // No list and no file has it, nor one above it: for "Mi" as in "Mi7".
