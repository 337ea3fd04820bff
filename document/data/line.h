// One line of a sheet as it is stored.
#pragma once

#include "platform/values/value.h"

#include <array>
#include <compare>
#include <vector>

// Every line says what the customer is charged, and below that what it costs the firm.
enum class Side { Estimate, Cost };

inline constexpr std::array bothSides{Side::Estimate, Side::Cost};

constexpr Side other(Side side)
{
    return side == Side::Estimate ? Side::Cost : Side::Estimate;
}

template<class T> struct BySide {
    T estimate{}, cost{};

    T &operator[](Side side) { return side == Side::Estimate ? estimate : cost; }
    const T &operator[](Side side) const { return side == Side::Estimate ? estimate : cost; }
    bool operator==(const BySide &) const = default;
};

// One cell of a side. On a sheet with parts, each part has a quantity, a price, an amount and a note of its own.
struct DataColumn {
    enum class Kind { Name, Specification, Unit, Quantity, Price, Amount, Note, Attributes };

    // With "using enum" in their place, g++ 12 crashes on these names in a generic lambda.
    static constexpr Kind Name = Kind::Name;
    static constexpr Kind Specification = Kind::Specification;
    static constexpr Kind Unit = Kind::Unit;
    static constexpr Kind Quantity = Kind::Quantity;
    static constexpr Kind Price = Kind::Price;
    static constexpr Kind Amount = Kind::Amount;
    static constexpr Kind Note = Kind::Note;
    static constexpr Kind Attributes = Kind::Attributes;

    constexpr DataColumn(Kind ofKind = Name, int ofPart = 0)
        : kind(ofKind), part(ofKind >= Quantity && ofKind <= Note ? ofPart : 0)
    {}
    auto operator<=>(const DataColumn &) const = default;

    // Files and formulas number the columns from 0: the line's own eight, then four for each part.
    static constexpr int count(int parts) { return 8 + 4 * parts; }
    static constexpr DataColumn ofNumber(int number)
    {
        return number < count(0) ? DataColumn(Kind(number))
                                 : DataColumn(Kind(int(Quantity) + number % 4), number / 4 - 1);
    }
    constexpr int number() const { return part == 0 ? int(kind) : count(part - 1) + int(kind) - int(Quantity); }

    Kind kind;
    int part; // 0 is the line itself.
};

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

    Value cell(DataColumn) const; // It is empty for a part that is not kept here.
};

struct SheetLine {
    BySide<SideCells> side;
    int son = -1;           // The sheet below, when it is in memory.
    int eon = 0, block = 0; // Only old files keep these: the number of lines below, and their first sector.
    int sNum = 0;           // The running number among the lines with attributes.
};
