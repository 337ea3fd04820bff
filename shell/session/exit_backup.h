// The backup at the program's end: all data files, or those that "Done.bat" names as changed.
#pragma once

#include "shell/core/result.h"
#include "shell/files/backup_target.h"

#include <functional>
#include <QString>

namespace basQuillon {

class ExitBackup {
public:
    ExitBackup();

    bool offered() const;
    bool asksAgain() const { return !setting.hasPriority; }
    bool playBackup(const std::function<void(const QString &)> &say); // false: not everything was copied
    QString failure() const; // Names the target, and the first file that did not get there.

private:
    enum class Copied { All, NotAll, NoMore }; // After NoMore the data or the target are out of reach.
    Copied doBackup(const QString &folder, const QString &pattern, const QString &to);
    bool copyAll();
    bool playJournal();
    bool runJournal(const QString &path);
    Result copy(const QString &from, const QString &to);
    BackupTarget setting = BackupTarget::asSet();
    QString target;
    QString firstFailed;
};

}
