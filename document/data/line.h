// One line of a sheet as it is stored.
#pragma once

#include "platform/values/value.h"

#include <vector>

struct PartCells {
    Value peace = Money(), price = Money(); // a number, or a text such as a formula
    Money amount;
    QString note;
};

struct SideCells {
    QString name, form, unit, note, style;
    Value peace = Money(), price = Money();
    Money amount;
    std::vector<PartCells> parts; // part 1 first; may be shorter than the sheet's number of parts
};

struct SheetLine {
    SideCells side[2];      // estimate, cost
    int son = -1;           // sheet below, when it is in memory
    int eon = 0, block = 0; // old files only: its number of lines and first sector
    int sNum = 0;           // running number among the lines with attributes
};
