// Prints rows of values in columns, shows them in the preview, or writes them to a file. One object serves one run:
//
//     const auto list = basBrisk::NewPrint();
//     list->Header = "見積リスト一覧表";
//     list->Arrange({.columns = {{"番号", 10, Column::Right}, {"名  称", 70}}, .Prev = Output::Preview});
//     for (const Entry &entry : entries) {
//         list->OneLine({progress, {entry.number, entry.name}});
//         if (list->Break != Stop::None)
//             break;
//     }
//     list->fin();                     // Only now is anything shown, printed or stored.
//
// All measures are millimetres.
#pragma once

#include "output.h"
#include "platform/graphics/font.h"
#include "platform/values/value.h"

#include <optional>
#include <QList>

class Form;

class ListPrinter {
public:
    struct Column {
        enum Alignment { Left, Centred, Right, Number }; // A number is grouped by commas, and 0 stays blank.
        enum Type { Plain, Check, Sum, Count };

        QString title;
        int width = 0; // 0 hides the column on paper.
        Alignment align = Left;
        Font font = {.size = 0}; // Without a name or a size, that of the print font holds.
        Type type = Plain;
        bool isWhole = false;   // A wider text is condensed or set in two small lines, else it is cut.
        QString countText = {}; // The totals row shows it with the number of rows in place of "COUNT".
    };
    struct Setup {
        QList<Column> columns;
        Output Prev = Output::Paper;
        int bin = 0;
        double lpitch = 1.3;              // becomes PitchRatio
        int skip = 5;                     // becomes pitch
        std::optional<QString> vart = {}; // becomes VartLine
        bool Cont = false;                // The list goes on below the one before it.
        QString reportMode = "一覧";
    };
    struct Row {
        QString progress; // It shows in the strip or the status box, and is never printed.
        QList<Value> cells;
    };
    struct Across {
        enum From { Here, Left, Centre, Right } from = Here;
        double by = 0;
    };
    struct Down {
        enum From { Here, Top } from = Here;
        double by = 0;
    };
    enum class Separator { Comma, Tab };
    enum class Stop { None, Stopped };

    virtual ~ListPrinter() = default;

    QString Header;
    QString PaperSize;      // "A4" when empty
    QString Orient;         // "縦" or "横"; "横" when empty
    QString strPrinterName; // the configured printer when empty
    int upSide = 0;
    int bottomSide = 0;
    int leftSide = 0;
    int rightSide = 0;
    double PitchRatio = 0; // the height of a line, in heights of its text
    int pitch = 0;         // A thin rule follows every so many rows.
    QString VartLine;      // "true", or for each vertical rule a width from 1 to 5, d (dots), p (dashes) or m (both)
    Form *father = nullptr;
    // Once a run is stopped, by the user or by a failure, all calls do nothing. After fin(), None means success.
    Stop Break = Stop::None;

    virtual void Arrange(const Setup &) = 0;
    // Sets up an export. Answers 0, or the number of the error that keeps the file from being made.
    [[nodiscard]] virtual int Arrange(const QString &file, const QStringList &titles, Separator) = 0;
    // Sets the columns side by side as often as they fit across the page.
    virtual void dicArrange(const QList<Column> &, Output Prev, int bin = 0) = 0;

    virtual void OneLine(const Row &) = 0;
    virtual void Counter(const QString &progress) = 0;
    // Draws a rule above the next row; with a number of lines, a box of that height. Answers where it ends.
    virtual double LineDraw(std::optional<int> lines = {}) = 0;
    // A font without a name or a size keeps the present one.
    virtual void DirectPrint(const QString &, Across, Down, const std::optional<Font> & = {}) = 0;
    // The next row begins a table, so far below the top margin.
    virtual void HeadNew(std::optional<double> y = {}) = 0;
    virtual void fin() = 0;
};
