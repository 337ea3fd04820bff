// Says what a command or an entry has done to the figures of a document, whatever road it took. The document's history
// knows that. A command over many lines only hands in what it was meant to change and has not.
#pragma once

#include "document/data/undo_history.h"
#include "shell/text/change_account.h"

class clsEstData;

class FigureAccount {
public:
    QString deed = "%1行の数字が変わりました。"; // %1 is the number of lines.
    QString caption;                             // A message box with it names what has stayed,
    QString advice;                              // and ends with this.

    QString rest = ChangeAccount().rest;

    void remark(const QString &sentence) { remarks += sentence; }
    // Unless its amount follows from others that have changed.
    void stays(const clsEstData &, int line, const QString &why);
    void leavesOut(const QString &what, const QString &why) { leftOut.emplace_back(what, why); }

    struct Seen {
        int part; // 0: all that there are
        bool costs;
    };
    ChangeAccount told(const clsEstimate &, const UndoHistory::Changes &, const Seen &) const;

private:
    struct Line {
        int sheet, line;
        QString why;
    };
    QString remarks;
    std::vector<Line> staying;
    std::vector<std::pair<QString, QString>> leftOut;
};
