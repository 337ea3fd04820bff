// Calculates cells that hold "=…". Values stay known for the object's life, so a chain of references over a whole
// sheet costs one step a cell; who changes cells meanwhile starts anew.
#pragma once

#include "line.h"

#include <map>
#include <optional>
#include <vector>

class clsEstData;

class Formula {
public:
    explicit Formula(const clsEstData &of) : sheet(of) {}

    static bool refers(const Value &);      // It is a formula that reads another cell, a total or the cover.
    static bool readsTotals(const Value &); // It is a formula whose own amount can be part of what it reads.
    static bool readsCosts(const Value &);  // It is a formula that names the cost side.
    // In a sheet with parts it reads what all of them have together, and not only its own one.
    static bool countsAllParts(const Value &);

    Value value(int line, DataColumn, Side);  // other cells: as stored
    Money figure(int line, DataColumn, Side); // 0 when it is no number

private:
    struct Cell {
        int line;
        DataColumn column;
        Side side;
        auto operator<=>(const Cell &) const = default;
    };

    Value calculated(Cell);
    Value calculate(Cell, QString text); // It means nothing while something is needed.
    QString reference(Cell from, const QString &arguments);
    static bool isMadeFrom(const Cell &, const Cell &factor);
    void tellCircle();

    const clsEstData &sheet;
    std::map<Cell, std::optional<Value>> known; // nothing: waits for others; empty: part of a circle
    std::vector<Cell> needed;                   // These have to be known first.
    bool meetsCircle = false, told = false;
};
