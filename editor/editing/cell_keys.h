// What a key does in the open cell, before and after the input method has seen it.
#pragma once

#include "editors.h"

class CellKeys {
public:
    CellKeys(EstimateWindow &, Notices &, Protection &, DetailPanels &, CellEditor &, Editors &);

    GridPlace placeAfter(const Cell &from, const Key &); // where a key that moves leads

private:
    void txtDetail_KeyDown(Key &);
    void txtDetail_KeyPress(char16_t &);
    void txtDetail_KeyUp(const Key &);
    void type(char16_t);

    bool refusesChange(const QString &caption);
    bool movesBeforeInputMethod(const Key &) const;
    bool hasWay(const Cell &from, const Key &) const;
    void move(const Key &);
    GridPlace target(const Cell &from, const Key &);
    bool endsUnitName(const Key &);
    void proposeUnit();
    bool passesQuantityOfOne(const Key &);
    void tellWayOut(const Key &);
    void tellHere(const QString &); // until the next line begins
    enum class Place { First, Behind };
    bool takesUnitLetter(char16_t letter, Place);
    bool takesOperator(char16_t);
    void repeatFigure();
    void takeUnitBack();

    EstimateWindow &window;
    Notices &notices;
    Protection &protection;
    DetailPanels &panels;
    CellEditor &cells;
    Editors &editors;
    bool owesTilde = false;         // Shift+0 went down, and no character has come of it.
    bool hasRefusedUnit = false;    // by the last key
    bool hasMadeLumpSum = false;    // "=" has, in the open cell.
    QString beforeRate;             // The figure that the last key has multiplied or divided.
    std::optional<int> namedLine;   // A letter has set its unit, and more of the name may follow.
    std::optional<int> countedLine; // There 1 was typed behind 式.
};
