// Brings files back from the backup, where they lie side by side, each into its own folder.
// A current file is only ever replaced by a whole one. The first category that fails ends the run.
#pragma once

#include "shell/core/result.h"
#include "shell/files/backup_target.h"

#include <QStringList>

class Restore {
public:
    static QStringList categories();

    // Lists the backup that is set up.
    Restore();
    Result everything() const;
    // Without a number, all files of these categories come back.
    Result only(const QStringList &chosen, const QString &number) const;

private:
    struct FileSet;
    struct Category;
    static QList<Category> table();

    bool isReady() const;
    QStringList matching(const FileSet &, const QString &number) const;
    bool lacks(const Category &, const QString &number) const;
    Result bring(const Category &, const QString &number) const;
    Result uncoverPair(const QString &cover, const QString &folder) const;
    bool mayReplaceLedger(const QString &category, const QString &name) const;
    Result bringFile(const QString &name, const QString &folder) const;

    BackupTarget backup = BackupTarget::asSet();
    QStringList names;
};
