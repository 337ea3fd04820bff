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

    bool operator==(const PartCells &) const = default;
};

struct SideCells {
    QString name, form, unit, note;
    bool repeats = false; // The unit was entered by a ditto mark, which means the one above it.
    Value peace = Money(), price = Money();
    Money amount;
    std::vector<PartCells> parts; // part 1 first; may be shorter than the sheet's number of parts

    Value cell(DataColumn) const; // It is empty for a part that is not kept here.
    bool operator==(const SideCells &) const = default;
};

// These say what a sheet has to do with parts.
namespace PartMark {
inline constexpr QLatin1String Head{"B"}, Below{"b"};
}

// What a sheet says of itself beside its lines.
struct SheetAttributes {
    enum Printing { OwnSheet, Inline, CostsOnly }; // Files keep the number.

    int block = 0;            // Its first block in the file, or 0 when it is not stored.
    BySide<QString> decimals; // "/20" leaves those of quantities free, and gives prices two and amounts none.
    bool cut = false;         // Its sum is not carried to the line above.
    int print = OwnSheet;
    int upperUnit = 0;
    QString part;  // a PartMark, or nothing
    int parts = 0; // It was stored with so many.

    // A text that still says the same is written as it was found: older versions spelled it in more than one way.
    BySide<QString> spelling;

    bool isPartHead() const { return part == PartMark::Head; }
    bool saysSameAs(const SheetAttributes &) const;
};

int newIdentity();

struct SheetLine {
    BySide<SideCells> side;
    int son = -1;          // The sheet below, when it is in memory. Then it speaks for itself, and else
    SheetAttributes below; // this tells of it.
    int eon = 0;           // Only old files keep this, the number of lines below.
    int sNum = 0;          // The running number among the lines with a sheet below them.
    // It goes with the line wherever that goes. No sheet has two lines with the same one.
    int identity = newIdentity();
};
