// Stores the text that was typed into a cell, with all that follows from it for the line.
#pragma once

#include "cell.h"

#include "document/data/window.h"

class CellEntry {
public:
    CellEntry(clsEstimate &, int panel, const Cell &);

    enum Outcome {
        Stored,
        StoredBelow,   // Prices of the sheets below the line have changed.
        Dropped,       // The text means nothing here.
        StoredTooLong, // The user has been asked to shorten it, but may leave it.
        TooLong        // Nothing was stored, and the user has to shorten it.
    };
    Outcome store(const QString &text);
    // The cost's quantity was the same, and has not followed.
    bool leavesCostQuantity() const { return hasLeftCostQuantity; }
    void calculateAgain(); // The cells that a formula refers to may have changed.
    // The line may be no lump sum: its amount is the quantity then, and this its price.
    bool mayBePrice(const QString &) const;
    void splitLumpSum(const QString &price);

private:
    Outcome storeCell(const QString &);
    Outcome storeName(const QString &);
    Outcome storeText(const QString &);
    Outcome storeUnit(const QString &);
    Outcome storeFigure(const QString &);
    Outcome storeProfitRate(const QString &);
    void completeCostQuantity(const Value &before);
    void turnHiddenCosts(Money before);
    Money amount(Side) const;
    bool fitsOldRecord(const QString &text) const;
    void refuse(const QString &text, Messages::Icon = Messages::Critical) const;

    clsEstimate &document;
    const int panel;
    const Cell cell;
    clsEstData &sheet;
    bool hasLeftCostQuantity = false;
};

// What "=" stands for in a cell: the same value of the line above, or while costs are shown that of the other side.
// A line that lacks the unit for it gets one.
Value equal(clsEstData &, const clsEstMdi &, int line, DataColumn, Side);
