// What a command or an entry has done to the figures of a document, whatever road it took: the lines are compared with
// what they were before. A command over many lines only hands in what it was meant to change and has not.
#pragma once

#include "document/data/line.h"
#include "shell/text/change_account.h"

#include <map>
#include <optional>

class clsEstData;
class clsEstimate;

struct FigureChanges {
    struct Line {
        int sheet, line;
        std::optional<BySide<SideCells>> before, after; // It came, or it went, if one of them is missing.
    };
    std::vector<Line> lines;
    BySide<Money> before, after; // the document's totals
};

class FormerFigures {
public:
    FormerFigures(const clsEstimate &, const std::vector<int> &sheets);
    static FormerFigures ofAll(const clsEstimate &); // as far as they are in memory
    FigureChanges changes() const;

private:
    const clsEstimate *document;
    BySide<Money> totals;
    std::map<int, std::vector<BySide<SideCells>>> sheets;
};

class FigureAccount {
public:
    QString deed = "%1行の数字が変わりました。"; // %1 is the number of lines.
    QString caption;                             // of the message box that names what has stayed
    QString advice;                              // stands at its end

    QString rest = ChangeAccount().rest;

    void remark(const QString &sentence) { remarks += sentence; }
    // Unless its amount follows from others that have changed.
    void stays(const clsEstData &, int line, const QString &why);
    void leavesOut(const QString &what, const QString &why) { leftOut.emplace_back(what, why); }

    struct Seen {
        int part; // 0: all that there are
        bool costs;
    };
    ChangeAccount told(const clsEstimate &, const FigureChanges &, const Seen &) const;

private:
    struct Line {
        int sheet, line;
        QString why;
    };
    QString remarks;
    std::vector<Line> staying;
    std::vector<std::pair<QString, QString>> leftOut;
};
