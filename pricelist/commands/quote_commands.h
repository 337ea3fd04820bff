// Prices on their way to the estimate, marked or dragged, and the estimate's lines on their way into the list.
#pragma once

#include "session.h"

#include "pricelist/prices/registering.h"

namespace Prices {

class QuoteCommands {
public:
    QuoteCommands(Desk &, LevelCommands &, Session &);

    void udTake();
    void udRemove();
    void beginDrag(RowRange);
    QList<QuoteLine> DragBuffer() const { return dragged; }
    QString itemName(int item) const { return book.index().items.all().value(item - 1).name.text(); }

private:
    void quote();
    void quoteAll();
    void registerLines();
    void registerAllLines();
    void raisePrices();

    bool hasSheet() const; // Its lack is told.
    bool showsOldPrices(); // Then they have been read anew, and the user is told.
    void sayCount();
    void handOver(const QList<QuoteLine> &, const QString &item);
    bool mayRegister(const QString &refusalOfMarks) const;
    Outcome registerWith(Outcome (*)(PriceBook &, const Registration &), bool upToLimit = false);

    Desk &desk;
    PriceBook &book;
    LevelCommands &levels;
    Session &session;
    QList<QuoteLine> dragged;
};

}
