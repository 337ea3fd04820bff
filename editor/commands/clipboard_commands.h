// 切取り, ｺﾋﾟｰ and 貼り付け: of the selected lines, or else of the text that is being typed.
#pragma once

#include "line_commands.h"

#include "editor/exchange/copied_cells.h"
#include "editor/exchange/pasted_table.h"

#include <map>

class ClipboardCommands : private EstimateParts {
public:
    ClipboardCommands(const EstimateParts &, Editors &, LineCommands &);

    void drop(int panel, const QString &text); // from another program: lines arrive as if pasted where it let them go

private:
    void mnuCut_Click();
    void mnuCopy_Click();
    void mnuPaste_Click();

    struct Copied {
        QString text;
        QByteArray mark; // of the same lines, as this program keeps them
    };
    Copied DBcopy(LineCommands::Way) const;
    QString selectedText() const;
    void pasteText(const QString &);
    void pasteCells(const CopiedCells &);
    bool mayFill(const Cell &first, const QList<QStringList> &rows);
    bool mayEnter(const LineBlock &table);
    void pasteTable(const QString &);
    void pasteNames(const QStringList &);
    bool put(const LineBlock &, int line);
    void putTable(const PastedTable &, const SelectedLines &replaced);
    QString questionAbout(const PastedTable &, const SelectedLines &replaced);
    void pasteLines(const QString &, const QByteArray &mark = {}); // With their mark, copied lines come back whole.

    Editors &editors;
    LineCommands &lines;
    std::pair<QByteArray, int> cut;     // the mark of the lines, and the steps of the history after it
    std::map<int, int> headingsOfLists; // How many rows they had, by the identity of the first line
};
