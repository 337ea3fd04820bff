// The backup at the program's end: all data files, or those that "Done.bat" names as changed.
#pragma once

#include <functional>
#include <QString>

namespace basQuillon {

class ExitBackup {
public:
    ExitBackup(); // as it was set up: its marks are "*" asks once more, "@" without prices

    bool offered() const;
    bool asksAgain() const { return unhurried; }
    bool playBackup(const std::function<void(const QString &)> &say); // false: not everything was copied
    enum { targetGone = -2 };
    int doBackup(const QString &folder, const QString &pattern, const QString &to) const; // 0; -1: a copy failed

private:
    bool copyAll() const;
    bool playJournal() const;
    bool runJournal(const QString &path) const;
    QString target;
    bool unhurried = false, withPrices = true;
};

}
