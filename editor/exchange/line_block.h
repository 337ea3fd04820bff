// Lines with all the sheets below them, apart from any document. Whatever brings lines from elsewhere makes a block
// first and then puts it in, so a source that turns out to be damaged has changed nothing:
//
//     LineBlock block;
//     block.lines.emplace_back().side.estimate.name = "型枠";
//     block.put(document, sheet, line);
#pragma once

#include "document/data/line_rack.h"
#include "document/data/unit_words.h"

#include <functional>
#include <memory>

// Whoever puts a block in may follow the work. After a no the line keeps its figures in place of its sheet.
using MayGoBelow = std::function<bool(const clsEstData &, int line)>;
struct PutWatcher {
    MayGoBelow mayGoBelow;
    std::function<void()> lostPartHead = [] {}; // One cannot lie below another.
    // Something does not come in as it was.
    std::function<void(const QString &what, const QString &why)> leaves = [](const QString &, const QString &) {};
    bool leavesCosts = false; // Only the estimate side comes in.
};

struct LineBlock {
    static constexpr int mostLevels = 100; // No document is that deep, and the stack has an end.

    struct Line {
        void setCell(DataColumn, Side, const Value &);

        BySide<SideCells> side;           // Amounts are only what the source said.
        std::optional<SideCells> atHome;  // The estimate side as it was typed, for the sheet that gets its line back.
        std::optional<Money> sum;         // A subtotal showed it, and lines that it sums up came with it.
        std::unique_ptr<LineBlock> below; // The lines of a part head share that of the first.
    };

    // There is no block when a sheet below the lines cannot be read.
    static std::optional<LineBlock> take(clsEstimate &, int sheet, int first, int count);

    // The lines come in above that one, all or none. A line whose sheet cannot lie there keeps its figures instead, and
    // a part head takes only texts: its parts have their figures in the sheet below.
    LineRack::Result put(clsEstimate &, int sheet, int line, const PutWatcher & = {}) const;
    void fill(clsEstimate &, int sheet) const; // The sheet is empty, and nobody is asked.

    int count() const { return int(lines.size()); }
    bool hasSheets() const;
    bool areWholeHead() const; // all parts of it, with their quantities
    bool readsOthers() const;  // A formula names a line of its sheet that has not been taken.
    bool readsCosts() const;   // A formula of the estimate side names the cost side.
    // Such formulas of the estimate side become what they come to, but for the sheet that gets its lines back. The
    // block has been taken from that line on.
    using IsMeant = std::function<bool(DataColumn::Kind, const Value &)>;
    void calculate(const clsEstData &, int first, const IsMeant &);
    void say(const UnitWords &); // Units change into these words.

    SheetAttributes attributes; // Without decimals the sheet takes those of its document.
    int parts = 0;
    int onlyPart = 0;       // Unless it is 0, only what this one has of the lines comes in.
    UnitWords words;        // Units are said in these, also in the sheets below.
    bool isEnglish = false; // The names of the cost side are the English ones, and not what the firm notes there.
    int costsOf = 0;        // Their costs are those of such a document, by the code of its Right::Kind.
    std::vector<Line> lines;
    LineReferences::Origin origin; // of these lines, unless they come from a file
    QStringList partNames;         // what the parts are called that the lines have figures for
    PartColumns columns;           // If they are parts, they have this below the head that they come from.
};

SideCells withoutFigures(const SideCells &cost, bool isEnglish); // The marks of the line stay, and its English texts.

// Gives the cells the price by which their quantity comes to the amount. The unit is the one that is meant.
void priceByAmount(SideCells &, Money amount, const QString &unit, const UnitWords &);
