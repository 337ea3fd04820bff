// One sheet: the breakdown (level 0) or a detail sheet below one of its lines. Lines count from 1; each has an
// estimate side (0) and a cost side (1). Columns: 0 name, 1 specification, 2 unit, 3 quantity, 4 unit price,
// 5 amount, 6 note, 7 attributes; for part p also 4p+4 quantity, 4p+5 price, 4p+6 amount, 4p+7 note.
//
// A sheet holds only what is its own. What it tells of the levels above (path, titles, totals) it reads from there.
#pragma once

#include "line.h"

#include <array>

class clsEstimate;

class clsEstData {
public:
    static constexpr int lastLine = 32767;

    explicit clsEstData(clsEstimate *document = nullptr, int index = 0) : father(document), id(index) {}

    clsEstimate *father;    // null: stores change nothing above the sheet
    int id;                 // index in the document
    int Mother = -1;        // sheet above; -1: none
    int mdi = -1;           // panel that shows the sheet
    int Bnum = 0, Btop = 0; // number of parts, and the level of the sheet whose lines they are
    bool dirty = false;     // changed since it was written
    bool unCalc = false;    // being read: plain stores, nothing is carried upward
    bool missing = false;   // could not be read: counts, writes and takes nothing until it is
    bool ColFix = false;

    // Cells. The shorter of each pair reads; stores follow the editing rules, only setData's leave them out.
    Value Data(int line, int column, int side) const;
    void Data(int line, int column, int side, const Value &);
    void setData(int line, int column, int side, const QString &);
    Value eData(int line, int column, int side) const; // formulas calculated
    QString Name(int line, int side) const;
    QString Form(int line, int side) const;
    QString Unit(int line, int side) const;
    void Name(int line, int side, const QString &);
    void Form(int line, int side, const QString &);
    void Unit(int line, int side, const QString &);
    QString fUnit(int line, int side) const;       // ditto marks resolved
    QString SetSameUnit(int line, int side) const; // what a new line takes
    Value peace(int line, int side) const;         // of the current part, if any
    Value price(int line, int side) const;
    void peace(int line, int side, const Value &);
    void price(int line, int side, const Value &);
    Value ePEACE(int line, int side) const;
    Value ePRICE(int line, int side) const;
    Value eNOTE(int line, int side) const;
    Money LTotal(int line, int side) const;
    QString Note(int line, int side) const;
    QString Style(int line, int side) const;
    void Note(int line, int side, const QString &);
    void Style(int line, int side, const QString &);
    Money MidleAmount(int line, int side) const; // of a subtotal line
    bool isLumpSum(int line, int side) const;
    bool isPercentage(int line, int side) const;
    std::vector<int> valueColumns(int line, int side, bool price) const; // those that hold values of their own

    // Lines
    int numEnd() const { return int(lines.size()) - 1; }
    void numEnd(int last);
    void dropBlank(int last);           // blank lines at the end, down to that one
    void MoveLine(int line, int count); // inserts, or removes when negative
    void ClearLine(int line);
    void ClearEstData();
    void ReNumber();
    const SheetLine &line(int number) const { return lines[size_t(number)]; }
    void exchange(int line, SheetLine &); // every cell but the attributes, without the rules
    int sNum(int line) const;
    int eon(int line) const;
    void eon(int line, int);
    int son(int line) const; // the sheet below; -1: none in memory
    void son(int line, int sheet);

    // Attributes of a line, kept in its texts
    int LSec(int line) const; // first block of the sheet below; 0: none stored
    void LSec(int line, int block);
    void forgetBelow(int line); // the line keeps no attribute and no sheet
    QString LPriod(int line, int side) const;
    QString LBui(int line) const;
    QString LUnit(int line, int side) const;
    void LPriod(int line, int side, const QString &);
    void LUnit(int line, int side, const QString &);
    void LBui(int line, const QString &);
    QString LFigure(int line, int side, int position) const;
    void LFigure(int line, int side, int position, QChar);
    int LPrint(int line) const;
    int LUpperUnit(int line) const;
    int LBuiNum(int line) const;
    void LPrint(int line, int);
    void LUpperUnit(int line, int);
    void LBuiNum(int line, int);
    bool Lcut(int line) const;
    void SetStyle(int line, int side, int block, const QString &);
    int MidleTotal(int line) const; // subtotal line; left out of subtotals up to that level
    int UnCalcLine(int line) const;
    void MidleTotal(int line, int level);
    void UnCalcLine(int line, int level);
    bool LNumbering(int line) const;
    void LNumbering(int line, bool);

    // The path: level mLebel() is the sheet itself, the lower ones are the sheets above it and answer for themselves
    int mLebel() const { return own.level; }
    void mLebel(int);
    int hNum(int level) const; // line of the sheet above that leads to the level
    void hNum(int level, int line);
    QString Position() const;                  // "0,3,5"
    QString hTitle(int level, int side) const; // name and unit of that line
    QString hTanni(int level) const;
    Money midle(int level, int index, int side) const; // by parts: its quantity, the sum, their product
    Money Total(int side) const { return sums[size_t(side)][0]; }
    int hSec(int level) const; // first block of the sheet; 0: not stored yet
    void hSec(int level, int block);
    QString hUnit(int level, int side) const;
    QString hPriod(int level, int side) const;
    QString hBuiN(int level) const;
    void hUnit(int level, int side, const QString &);
    void hPriod(int level, int side, const QString &);
    void hBuiN(int level, const QString &);
    QString hBui() const { return own.part; } // "B": the lines are parts; "b": a sheet below those
    void hBui(const QString &mark) { own.part = mark; }
    int hBuiNum() const { return own.parts; }
    void hBuiNum(int parts) { own.parts = parts; }
    bool hCut(int level) const; // the sum is not carried to the line above
    void hCut(int level, bool);
    int hPrint(int level) const;
    int hUpperUnit(int level) const;
    void hPrint(int level, int);
    void hUpperUnit(int level, int);
    void hUnitCls(int level);
    int hFigure(int position, int side) const; // decimal places of quantity, price, amount; -1: free
    void hFigure(int position, int side, int places);

    // Parts
    int Bpos() const { return own.part == "b" ? current : 0; } // the one that quantity, price, amount and note mean
    void Bpos(int part) { current = part; }
    QString bttl(int part) const;
    void BuiIns(int position, int count);                                    // into every line; removes when negative
    int mostParts() const { return format > 10 ? (lastLine - 7) / 4 : 255; } // that the attributes can tell

    int estEX() const { return format; } // 0 old files; from 11 on attributes have tags
    void estEX(int sizeClass) { format = sizeClass; }
    int flEnd(int level) const; // last column
    int colW(int column) const;
    void colW(int column, int width);
    int NonUse() const { return unused; } // 0 in use; > 0 its line is in the rack; -1 free
    void NonUse(int);

private:
    friend class clsEstimate;
    friend class LineRack;
    friend class Recalculation;
    enum Rounding { Cut, Down }; // typing cuts towards 0, the recalculation rounds down

    struct Level {
        int level = 0, line = 0, block = 0;
        QString part;
        int parts = 0;
        std::array<QString, 2> priod{"//0", "//0"};
        bool cut = false;
        int print = 0, upperUnit = 0;
    };

    static Value asStored(const QString &); // a number when it reads as one, else the text
    SheetLine &at(int line) { return lines[size_t(line)]; }
    SideCells &at(int line, int side) { return lines[size_t(line)].side[side]; }
    const SideCells &at(int line, int side) const { return lines[size_t(line)].side[side]; }
    bool has(int line) const { return line > 0 && line <= numEnd(); }
    int column(int base) const { return Bpos() ? 4 * Bpos() + base + 1 : base; }
    const clsEstData *above(int level) const; // the sheet of that level on the path
    clsEstData *above(int level) { return const_cast<clsEstData *>(std::as_const(*this).above(level)); }

    bool isDitto(const QString &unit) const;
    bool allAlike() const;                               // parts below a line that counts in units of its own
    bool isCommon(int line, int side, bool price) const; // to all parts
    bool isLump(const QString &unit) const;
    const struct DocumentFlags &flags() const;
    QString countedUnit(int line, int side) const;
    void storeUnit(int line, int side, const QString &);
    void storeNumber(int line, int column, int side, const Value &);
    void storeStyle(int line, int side, const QString &);
    bool mayRelink(int line, int block) const;
    void unitChanged(int line, int side, const QString &before);
    PartCells &part(int line, int side, int number);
    void setAmount(Money &amount, int side, int part, Money value);
    bool calculate(int line, int side, const QString &unit, class Formula &, Rounding = Cut); // true: it was different
    void recalculate(int line, int side);  // after an edit, up to the total
    bool takeSum(const clsEstData &below); // into the line above it
    void carry();
    void calculateAll();
    void relink();          // the sheets below learn their lines' numbers
    void fixUnit(int line); // names the unit that a ditto mark stands for
    void restore(int line, const SheetLine &);
    void restoreParts(int position, const std::vector<std::array<std::vector<PartCells>, 2>> &);
    QString packed() const; // own attributes as a line keeps them
    void setTag(int line, const QString &name, const QString &value);

    Level own;
    std::vector<SheetLine> lines = std::vector<SheetLine>(1); // line 0 is never used
    // Of the lines' amounts, then of each part's.
    std::array<std::vector<Money>, 2> sums{std::vector<Money>(1), std::vector<Money>(1)};
    std::vector<int> widths;
    int current = 0, format = 0, unused = 0;
};
