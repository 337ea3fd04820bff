// What lines were worth where they came from, beside what they are worth where they are now. Whoever brings lines from
// elsewhere says so when the two differ:
//
//     ArrivedSums sums;
//     sums.addLine("足場", 222000, 222000);
//     sums.addSubtotal("小計", 222000, 342000);
//     if (!sums.areSame())
//         notices.tell(sums.text(), "貼り付け");
#pragma once

#include "shell/text/change_account.h"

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
