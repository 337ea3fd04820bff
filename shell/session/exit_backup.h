// The backup at the program's end: whatever is not in the target as it is here.
#pragma once

#include "shell/files/backup_target.h"
#include "shell/network/backup_store.h"

#include <functional>
#include <memory>
#include <QString>

class Form;

namespace basQuillon {

class ExitBackup {
public:
    ExitBackup();

    bool offered() const;
    bool asksAgain() const { return !setting.hasPriority; }
    // False: not everything was copied. The form's buttons go on working, so that one of them can cancel.
    bool playBackup(const std::function<void(const QString &)> &say, Form *form = nullptr);
    void cancel();
    bool isCancelled() const { return cancelled; }
    QString failure() const;             // Names the target, the first file that did not get there, and why.
    QString lacking(int most = 4) const; // Says what no backup has yet, and names so many. It is "" when all is there.

private:
    bool copyMissing(const std::function<void(const QString &)> &say, Form *);

    BackupTarget setting = BackupTarget::asSet();
    std::shared_ptr<BackupStore> store;
    QString firstFailed;
    QString away; // These could not be reached: 単価表.
    QString reason;
    bool cancelled = false;
};

}
