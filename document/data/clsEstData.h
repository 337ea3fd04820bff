// One sheet: the breakdown (level 0) or a detail sheet below one of its lines. Lines count from 1; each has two sides.
//
// A sheet holds only what is its own. What it tells of the levels above (path, titles, totals) it reads from there.
// The lines of a part head name parts of the work, such as floors. They all lead to one sheet, and that sheet and
// those below it have a quantity, a price, an amount and a note for each part.
//
// Of the members that come in pairs, one to read and one to store, some are complete only for other editions.
#pragma once

#include "line.h"
#include "line_kind.h"
#include "running_sum.h"
#include "unit_words.h"

#include <algorithm>
#include <functional>
#include <map>
#include <utility>

class clsEstimate;

class clsEstData {
public:
    static constexpr int lastLine = 32767;

    explicit clsEstData(clsEstimate *document = nullptr, int index = 0) : father(document), id(index) {}

    clsEstimate *father;  // Without a document, stores change nothing above the sheet.
    int id;               // The document knows the sheet by this index.
    int Mother = -1;      // The sheet above, or -1.
    int Bnum = 0;         // The number of parts.
    int Btop = 0;         // The level of the part head that names them.
    bool dirty = false;   // The sheet has changed since it was written.
    bool unCalc = false;  // While the sheet is read or written, stores are plain and nothing is carried upward.
    bool missing = false; // A sheet that could not be read counts, writes and takes nothing until it has been.
    bool isStray = false; // It was found with the mark of parts where none are, and nobody has been asked about it yet.

    // Cells. The shorter of each pair reads, the longer stores by the editing rules. A name that begins with "e"
    // calculates formulas. Quantity (peace), price, amount and note are those of the current part, if there is one.
    Value Data(int line, DataColumn, Side) const;
    void Data(int line, DataColumn, Side, const Value &);
    Value eData(int line, DataColumn, Side) const;
    QString Name(int line, Side side) const { return has(line) ? at(line, side).name : QString(); }
    QString Form(int line, Side side) const { return has(line) ? at(line, side).form : QString(); }
    QString Unit(int line, Side) const; // as the cell shows it: a ditto mark may stand for it
    void Name(int line, Side side, const QString &text) { Data(line, DataColumn::Name, side, text); }
    void Form(int line, Side side, const QString &text) { Data(line, DataColumn::Specification, side, text); }
    void Unit(int line, Side side, const QString &text) { Data(line, DataColumn::Unit, side, text); }
    QString fUnit(int line, Side side) const { return has(line) ? at(line, side).unit : QString(); }
    QString SetSameUnit(int line, Side) const; // A new line takes this unit.
    void completeUnit(int line, Side);         // So does one that has none.
    Value peace(int line, Side side) const { return Data(line, ofCurrentPart(DataColumn::Quantity), side); }
    Value price(int line, Side side) const { return Data(line, ofCurrentPart(DataColumn::Price), side); }
    void peace(int line, Side side, const Value &it) { Data(line, ofCurrentPart(DataColumn::Quantity), side, it); }
    void price(int line, Side side, const Value &it) { Data(line, ofCurrentPart(DataColumn::Price), side, it); }
    Value ePEACE(int line, Side side) const { return eData(line, ofCurrentPart(DataColumn::Quantity), side); }
    Value ePRICE(int line, Side side) const { return eData(line, ofCurrentPart(DataColumn::Price), side); }
    Value eNOTE(int line, Side side) const { return eData(line, ofCurrentPart(DataColumn::Note), side); }
    Money LTotal(int line, Side side) const { return Data(line, ofCurrentPart(DataColumn::Amount), side).money(); }
    QString Note(int line, Side side) const { return Data(line, ofCurrentPart(DataColumn::Note), side).text(); }
    QString Style(int line, Side) const;
    void Note(int line, Side, const QString &);
    void Style(int line, Side side, const QString &text) { Data(line, DataColumn::Attributes, side, text); }
    // A subtotal line shows this sum.
    Money MidleAmount(int line, Side side) const { return MidleAmount(line, side, Bpos()); }
    Money MidleAmount(int line, Side side, int part) const { return sumAbove(line, kind(line).sumLevel, side, part); }
    Money sumAbove(int line, int level, Side, int part = 0) const; // A subtotal of that level would show this there.
    bool isLumpSum(int line, Side side) const { return isLump(countedUnit(line, side)); }
    bool isPercentage(int line, Side side) const { return UnitWords::isPercent(countedUnit(line, side)); }
    // An old file keeps about seven digits of a quantity or a price, and so does its sheet from the start.
    Value asKept(DataColumn, const Value &) const;
    // The columns in which a quantity or a price is entered: one for each part, unless all parts have it in common.
    std::vector<DataColumn> valueColumns(int line, Side, DataColumn::Kind) const;

    // Lines. They come and go through the document's LineRack.
    int numEnd() const { return int(lines.size()) - 1; }
    // Gives blank lines their cells all at once, and calculates them when their formulas name the lines that they mean
    // here. Their attributes stay as they are.
    void fill(int first, std::vector<BySide<SideCells>>, const std::function<void()> &nameLines = {});
    bool isBlank() const; // Nothing has been entered, whatever lies below.
    bool isBlank(int line) const;
    static bool isBlank(const SideCells &);
    // So do headings, which are lines like any other. The cost side's unit comes to every line by itself.
    bool holdsTextOnly(int line, int part) const;
    void dropBlank(int last); // Blank lines at the end go, but none up to that one.
    void ReNumber();
    const SheetLine &line(int number) const { return lines[size_t(number)]; }
    int sNum(int number) const { return has(number) ? line(number).sNum : 0; }
    int eon(int number) const { return has(number) ? line(number).eon : 0; }
    int son(int number) const { return has(number) ? line(number).son : -1; } // -1: no sheet below it is in memory.
    // The last line that may have a sheet of its own: all lines of a part head lead to the same one.
    int lastWithSheet() const { return isPartHead() ? std::min(numEnd(), 1) : numEnd(); }
    bool hasSheetBelow(int line) const { return son(line) > 0 || LSec(line) > 0; } // In memory or in the file.
    bool isPricedBelow(int line) const { return hasSheetBelow(line) && !Lcut(line); }

    // What a line says of the sheet below it. A sheet in memory answers for itself.
    SheetAttributes attributesBelow(int line) const;
    int LSec(int line) const; // The first block of the sheet below, or 0 when none is stored.
    QString LPriod(int line, Side side) const { return attributesBelow(line).decimals[side]; }
    QString LBui(int line) const { return attributesBelow(line).part; }
    QString LUnit(int line, Side) const;
    void LPriod(int line, Side, const QString &);
    void LUnit(int line, Side, const QString &);
    void LBui(int line, const QString &mark)
    {
        changeBelow(line, [&](SheetAttributes &it) { it.part = mark; });
    }
    QString LFigure(int line, Side side, int position) const { return LPriod(line, side).mid(position - 1, 1); }
    void LFigure(int line, Side, int position, QChar);
    int LPrint(int line) const { return attributesBelow(line).print; }
    int LUpperUnit(int line) const { return attributesBelow(line).upperUnit; }
    int LBuiNum(int line) const { return attributesBelow(line).parts; }
    void LPrint(int line, int mode)
    {
        changeBelow(line, [&](SheetAttributes &it) { it.print = mode; });
    }
    void LUpperUnit(int line, int flag)
    {
        changeBelow(line, [&](SheetAttributes &it) { it.upperUnit = flag & 1; });
    }
    void LBuiNum(int line, int);
    bool Lcut(int line) const { return attributesBelow(line).cut; }
    const LineKind &kind(int line) const { return LineKind::of(MidleTotal(line)); }
    int MidleTotal(int line) const; // the mark of its kind
    int UnCalcLine(int line) const; // The line is left out of subtotals up to this level.
    void MidleTotal(int line, int mark);
    void UnCalcLine(int line, int level);
    static QString marksIn(const QString &note); // What the cost side's note says in this way, without its text.
    static QString withoutMarks(QString note);
    bool LNumbering(int line) const;
    void LNumbering(int line, bool);

    // The path: level mLebel() is the sheet itself, the lower ones are the sheets above it and answer for themselves
    int mLebel() const { return own.level; }
    void mLebel(int);
    int hNum(int level) const { return hNumOf(level, Bpos()); } // This line of the sheet above leads to the level.
    int hNumOf(int level, int part) const;                      // The same for a part that need not be the current one.
    void hNum(int level, int line);
    QString Position() const; // The lines of the path read "0,3,5".
    QString hTitle(int level, Side side) const { return hTitle(level, side, Bpos()); } // That line's name.
    QString hTitle(int level, Side, int part) const;
    QString hTanni(int level) const; // The unit of that line.
    // The index counts three figures for each part: the quantity of that line, the level's sum, and their product.
    Money midle(int level, int index, Side) const;
    Money Total(Side side) const { return sumOf(0, side); }
    Money partTotal(Side side) const { return sumOf(Bpos(), side); } // of the current part, if there are parts
    // The first block of the sheet, or 0 when it is not stored yet.
    int hSec(int level) const { return saidOf(level).block; }
    void hSec(int level, int block) { say(level, &SheetAttributes::block, block); }
    QString hUnit(int level, Side) const;
    QString hPriod(int level, Side side) const { return saidOf(level).decimals[side]; }
    QString hBuiN(int level) const { return saidOf(level).part; }
    void hUnit(int level, Side, const QString &);
    void hPriod(int level, Side, const QString &);
    void hBuiN(int level, const QString &mark) { say(level, &SheetAttributes::part, mark); }
    QString hBui() const { return own.part; }
    void hBui(const QString &mark) { own.part = mark; }
    bool isPartHead() const { return own.part == PartMark::Head; }
    bool isBelowPartHead() const { return own.part == PartMark::Below; }
    bool isOldBreakdown() const { return format == 0 && own.level == 0; } // Each line is a lump sum with an item.
    bool isOldDetail() const { return format == 0 && own.level > 0; }
    // A part head has as many parts as lines.
    int hBuiNum() const { return missing ? own.parts : isPartHead() ? numEnd() : Bnum; }
    bool hCut(int level) const { return saidOf(level).cut; } // The sum of a cut sheet is not carried to the line above.
    void hCut(int level, bool isCut) { say(level, &SheetAttributes::cut, isCut); }
    int hPrint(int level) const { return saidOf(level).print; }
    int hUpperUnit(int level) const { return saidOf(level).upperUnit; }
    void hPrint(int level, int mode) { say(level, &SheetAttributes::print, mode); }
    void hUpperUnit(int level, int flag) { say(level, &SheetAttributes::upperUnit, flag); }
    SheetAttributes attributes() const;
    void takeAttributes(const SheetAttributes &); // The sheet stays where it is in the file.
    void hUnitCls(int level);
    bool ColFix() const; // The member's standard is shown in place of the sheet's own format.
    // Positions 1 to 3 are the shown decimal places of quantity, price and amount; -1 leaves them free.
    int hFigure(int position, Side) const;
    void hFigure(int position, Side, int places);

    // Parts. The current one, counted from 1, is that of the panel where somebody types or gives a command.
    int Bpos() const { return isBelowPartHead() ? current : 0; }
    void Bpos(int part) { current = part; }
    QString bttl(int part) const;
    QStringList partNames() const;
    int mostParts() const { return format > 10 ? (lastLine - 7) / 4 : 255; } // Attributes cannot tell of more.

    int estEX() const { return format; } // The size class: 0 is that of old files, from 11 on attributes have tags.
    void estEX(int sizeClass) { format = sizeClass; }
    // The number of the last data column.
    int flEnd(int level) const { return above(level) ? DataColumn::count(above(level)->Bnum) - 1 : 0; }
    int colW(int column) const { return column >= 0 && column < int(widths.size()) ? widths[size_t(column)] : 0; }
    void colW(int column, int width);
    int NonUse() const { return unused; } // It is 0 in use, above 0 while the line above is in the rack, -1 when free.
    void NonUse(int);

    // Stores that pass by the editing rules, the rack, the tree and the undo history. Only document/ may use them.
    class Raw;
    Raw raw();

private:
    friend class clsEstimate;
    friend class LineRack;
    friend class Recalculation;
    friend class UndoHistory;
    enum class Store { Editing, Raw };
    enum class Counting { EachPiece, Once, InPercent }; // The unit decides.

    struct Level : SheetAttributes {
        Level() { decimals = {"//0", "//0"}; }
        int level = 0, line = 0;
    };

    static Value asStored(const QString &); // A text that reads as a number is kept as one.
    SheetLine &at(int line)
    {
        touch(line, line);
        return lines[size_t(line)];
    }
    SideCells &at(int line, Side side) { return at(line).side[side]; }
    const SideCells &at(int line, Side side) const { return lines[size_t(line)].side[side]; }
    bool has(int line) const { return line > 0 && line <= numEnd(); }
    DataColumn ofCurrentPart(DataColumn::Kind kind) const { return {kind, Bpos()}; }
    const clsEstData *above(int level) const; // The path leads through this sheet at that level.
    clsEstData *above(int level) { return const_cast<clsEstData *>(std::as_const(*this).above(level)); }
    // What that sheet of the path says. One that is not on it says nothing, and takes nothing.
    const SheetAttributes &saidOf(int level) const;
    template<class T> void say(int level, T SheetAttributes::*what, const std::type_identity_t<T> &value)
    {
        if (auto *sheet = above(level))
            sheet->own.*what = value;
    }

    void setData(int line, DataColumn, Side, const QString &);
    void numEnd(int last);
    void MoveLine(int line, int count);
    void moveCounted(int line, int count);
    void insLine(int line, int count);
    void DelLine(int line, int count);
    void ClearLine(int line);
    void ClearEstData();
    void exchange(int line, SheetLine &);
    void son(int line, int sheet);
    void LSec(int line, int block);
    void SetStyle(int line, Side, int block, const QString &);
    void tellBelow(int line, const SheetAttributes &);
    void forgetBelow(int line);
    void BuiIns(int position, int count);

    QString unitAbove(int line, Side) const; // A ditto mark means this one.
    QString unitMeantBy(const QString &text, int line, Side) const;
    void takeUnit(int line, Side, const QString &text); // the one way in, for typing and for files
    bool allAlike() const;
    bool isCommon(int line, Side, DataColumn::Kind) const;
    bool isLump(const QString &unit) const;
    const struct DocumentFlags &flags() const;
    QString countedUnit(int line, Side) const;
    void storeUnit(int line, Side, const QString &);
    void storeNumber(int line, DataColumn, Side, const Value &);
    void storeAttributes(int line, Side, const QString &text, Store);
    void changeBelow(int line, const std::function<void(SheetAttributes &)> &);
    bool mayRelink(Store) const;
    Counting countingBy(const QString &unit) const;
    void unitChanged(int line, Side, const QString &before);
    void changeCounting(int line, Side, Counting from, Counting to);
    PartCells &part(int line, Side, int number);
    void setAmount(Money &amount, Side, int part, Money value);
    RunningSum &runningSum(int part, Side);
    Money sumOf(int part, Side) const; // Given 0, it adds up the lines' own amounts.
    bool countsWholeYen(Side) const;   // The sheet's own decimals decide, however it is shown.
    // Both answer whether the line has changed.
    bool calculate(int line, Side, const QString &unit, class Formula &);
    bool takeSum(const clsEstData &below);
    bool isTooLarge(int line, Side) const; // The line's amount is more than money can hold.
    bool hasTooLargeSum(Side) const;       // So is the sum of this sheet, or of one above it.
    void tellIfTooLarge(int first, int last, Side) const;
    void recalculate(int line, Side); // After an edit the new amount is carried up to the total.
    void carry();
    void calculateLines(int first, int last);
    void calculateAll() { calculateLines(1, numEnd()); }
    void relink(); // The sheets below learn their lines' numbers.
    void restore(int line, const SheetLine &);
    void restoreParts(int line, Side, int position, const std::vector<PartCells> &);

    Level own;
    std::vector<SheetLine> lines = std::vector<SheetLine>(1); // Line 0 has only the sheet's identity.
    // The sum of the lines' amounts comes first, then that of each part.
    BySide<std::vector<RunningSum>> sums;
    // What the parts had before a line's unit was one that counts in another way. It comes back with such a unit.
    struct Counted {
        int line;
        Side side;
        Counting way;
        auto operator<=>(const Counted &) const = default;
    };
    std::map<Counted, std::vector<PartCells>> countedBefore;
    std::vector<int> widths;
    int current = 0, format = 0, unused = 0;

    // Only these lines may differ from what the history knows.
    struct Touched {
        int first = 0, last = lastLine;
    } touched;
    void touch(int first, int last) { touched = {std::min(touched.first, first), std::max(touched.last, last)}; }
    bool isTouched(int line) const { return line >= touched.first && line <= touched.last; }
};

class clsEstData::Raw {
public:
    void calculateAll() { sheet.calculateAll(); }
    void calculate(int line) { sheet.calculateLines(line, line); }
    void setData(int line, DataColumn column, Side side, const QString &text)
    {
        sheet.setData(line, column, side, text);
    }
    int &identity(int line) { return sheet.at(line).identity; }
    void numEnd(int last) { sheet.numEnd(last); }
    void MoveLine(int line, int count) { sheet.MoveLine(line, count); } // A negative count removes lines.
    void ClearLine(int line) { sheet.ClearLine(line); }
    void ClearEstData() { sheet.ClearEstData(); }
    void exchange(int line, SheetLine &kept) { sheet.exchange(line, kept); } // The attributes stay where they are.
    void eon(int line, int count)
    {
        if (sheet.has(line))
            sheet.at(line).eon = count;
    }
    void son(int line, int below) { sheet.son(line, below); }
    void LSec(int line, int block) { sheet.LSec(line, block); }
    void SetStyle(int line, Side side, int block, const QString &text) { sheet.SetStyle(line, side, block, text); }
    // The line itself will say this, whatever the sheet below it says in memory.
    void tellBelow(int line, const SheetAttributes &it) { sheet.tellBelow(line, it); }
    void forgetBelow(int line) { sheet.forgetBelow(line); }                 // The line keeps no attribute and no sheet.
    void BuiIns(int position, int count) { sheet.BuiIns(position, count); } // A negative count removes parts.

private:
    friend clsEstData;
    explicit Raw(clsEstData &of) : sheet(of) {}

    clsEstData &sheet;
};

inline clsEstData::Raw clsEstData::raw()
{
    return Raw(*this);
}
