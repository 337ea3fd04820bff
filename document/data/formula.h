// Calculates cells that hold "=…". Values stay known for the object's life, so a chain of references over a whole
// sheet costs one step a cell; who changes cells meanwhile starts anew.
#pragma once

#include "line.h"

#include <map>
#include <optional>
#include <span>
#include <vector>

class clsEstData;

class Formula {
public:
    explicit Formula(const clsEstData &of) : sheet(of) {}

    // What formulas call to read something. A further one is a row in formula.cpp.
    struct Call;
    struct Function {
        enum Reads { OtherCells, OwnSheet, WholeDocument }; // Its own amount can be part of the last two.
        static constexpr int ownSide = -1;

        const char *name;
        Reads reads;
        int side; // This argument chooses the side. They count from 0.
        QString (Formula::*value)(const Call &);
    };
    static std::span<const Function> functions();

    static bool refers(const Value &);      // It is a formula that reads another cell, a total or the cover.
    static bool readsTotals(const Value &); // It is a formula whose own amount can be part of what it reads.
    static bool readsCosts(const Value &);  // It is a formula that names the cost side.
    // In a sheet with parts it reads what all of them have together, and not only its own one.
    static bool countsAllParts(const Value &);
    // The first thing in a formula that none can calculate. Values may still be missing.
    static QString unreadable(const Value &);
    // It is a formula that reads costs, or may hold one with its mark-up: "=1191*1.3".
    static bool mayTellCost(const Value &);

    Value value(int line, DataColumn, Side);  // What is no formula comes as it is stored.
    Money figure(int line, DataColumn, Side); // The same as a number; a text counts as 0.

private:
    struct Cell {
        int line;
        DataColumn column;
        Side side;
        auto operator<=>(const Cell &) const = default;
    };

    Value calculated(Cell);
    Value calculate(Cell, QString text); // It means nothing while something is needed.
    QString documentTotal(const Call &);
    QString coverField(const Call &);
    QString sheetTotal(const Call &);
    QString reference(const Call &);
    static bool isMadeFrom(const Cell &, const Cell &factor);
    void tellCircle();

    const clsEstData &sheet;
    // A cell that still waits for others has no value yet. One that is part of a circle has an empty one.
    std::map<Cell, std::optional<Value>> known;
    std::vector<Cell> needed; // These have to be known first.
    bool meetsCircle = false, told = false;
};
