// The folders in which estimates, bills and ledgers lie, and the files that each begins with.
#pragma once

#include "shell/core/folders.h"
#include "shell/files/file_names.h"

#include <QStringList>

class Form;

namespace basQuillon {

void MakeProgramFolder();                // a fresh machine starts with its starter files
QString EstDataDir(const QString &path); // makes a data folder; answers what failed, or nothing
void useDataFolder(const QString &path, int layout = Folders::ByKind);
QString dataExist(const QString &path); // the drive's letter when the file is there
int NewObject(const QString &folder);   // brings the ledger files; 0, or the code of the one that is nowhere
enum class IfMissing { Tell, KeepQuiet };
int DataInit(const QString &folder, const QString &file, const QString &section, QStringList &values,
             IfMissing = IfMissing::Tell);

QString AskPath(Form &owner, const QString &path, const QString &label, const QString &caption = {});
int MdiVersionMessage();

// What follows is for other editions.
QString setDataFile(const QString &prefix, int number, const QString &extension);
void checkDrive();

}
