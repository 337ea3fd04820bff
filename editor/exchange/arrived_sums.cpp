#include "arrived_sums.h"

#include "shell/text/plain_number.h"

using basQuillon::toldAmount;

void ArrivedSums::addLine(const QString &name, Money there, Money here)
{
    totalThere += there;
    totalHere += here;
    addSubtotal(name, there, here);
}

void ArrivedSums::addSubtotal(const QString &name, Money there, Money here)
{
    if (there != here)
        differing.add(name, toldAmount(there) + " → " + toldAmount(here));
}

QString ArrivedSums::text() const
{
    QString text = differing.below("%1行の金額が、元の金額と違います。");
    if (totalThere != totalHere)
        text += QString("\r元の合計　%1\r入った行の合計　%2").arg(toldAmount(totalThere), toldAmount(totalHere));
    return text;
}
