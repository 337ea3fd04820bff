// The units by which a document counts are words that each sets for itself. A line that goes from one document to
// another, or whose document takes another word, says the same as before in the words of the one it is in then.
#pragma once

#include "line.h"

struct UnitWords {
    QString lumpSum = "式"; // A line with this unit has the quantity 1. If it is empty, no line is a lump sum.
    QString ditto = "〃";   // With "", "=" or "＝" the unit itself is repeated. "〃" is always understood.

    bool hasDitto() const { return !ditto.isEmpty() && ditto != "=" && ditto != "＝"; }
    bool isDitto(const QString &unit) const { return unit == "〃" || (hasDitto() && unit == ditto); }
    bool isLumpSum(const QString &unit) const { return !unit.isEmpty() && unit == lumpSum; }
    static bool isPercent(const QString &unit) { return unit == "％" || unit == "%"; } // the same everywhere
    bool operator==(const UnitWords &) const = default;
};

inline const QString oldItemUnit = "式"; // An old file keeps no units of its breakdown. They are all this one.

void makeLumpSum(SideCells &); // It counts once, in each part too.

// Give it the lines of a sheet one after the other. A unit that would count in another way there is left out.
class UnitTranslation {
public:
    UnitTranslation(UnitWords ofSource, UnitWords ofTarget) : from(std::move(ofSource)), to(std::move(ofTarget)) {}

    void translate(BySide<SideCells> &line);

private:
    QString said(const QString &unit, bool countsOnce) const;

    const UnitWords from, to;
    QString meant, written; // the unit that a ditto mark stands for, in the words of each
};
