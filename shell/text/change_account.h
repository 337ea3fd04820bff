// What a command over many lines has done, and what it left. All of them tell it in the same way: what has changed
// stands in the status line, and a message box comes only if a line that was meant has stayed as it was.
//
//     ChangeAccount account;
//     account.lines = 9;
//     account.stays("フローリング", "明細書の合計");
//     account.sum("合計", before, after);
//     status(account.done());
//     if (account.leaves())
//         tell(account.left());
#pragma once

#include "platform/values/money.h"

#include <QStringList>

// Rows that the user should know of, each on a line of its own. A message box has room for the first few.
class ToldRows {
public:
    void add(const QString &name, const QString &figure);
    bool isEmpty() const { return count == 0; }
    QString below(const QString &sentence) const; // Its %1 becomes their number.

private:
    QStringList rows;
    int count = 0;
};

class ChangeAccount {
public:
    int lines = 0;                                     // have changed
    QString rest = "次の%1行の数字は、そのままです。"; // stands above those that have not

    void stays(const QString &line, const QString &why) { staying.add(line, why); }
    void sum(const QString &name, Money before, Money after); // It is told if it has changed.
    void remark(const QString &sentence) { remarks += sentence; }
    void advise(const QString &sentence) { advice = sentence; } // on what to do with the lines that stay
    bool hasRemark() const { return !remarks.isEmpty(); }

    QString done(const QString &sentence) const; // Its %1 becomes the number of lines.
    bool leaves() const { return !staying.isEmpty(); }
    QString left() const;

private:
    QString remarks;
    QStringList sums;
    ToldRows staying;
    QString advice;
};
