// What lines were worth where they came from, beside what they are worth where they are now. Whoever brings lines from
// elsewhere says so when the two differ:
//
//     ArrivedSums sums;
//     sums.addLine("足場", 222000, 222000);
//     sums.addSubtotal("小計", 222000, 342000);
//     if (!sums.areSame())
//         notices.tell(sums.text(), "貼り付け");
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

class ArrivedSums {
public:
    void addLine(const QString &name, Money there, Money here);
    void addSubtotal(const QString &name, Money there, Money here); // It counts in no total.

    bool areSame() const { return differing.isEmpty(); }
    QString text() const; // each line that differs, and both totals; empty if none does

private:
    ToldRows differing;
    Money totalThere, totalHere;
};
