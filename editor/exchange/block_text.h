// A block as line stores and transfer files hold it: "lines,last column", then the cells of each line's two sides, then
// a block for each line that has an attribute text.
#pragma once

#include "line_block.h"

#include "document/data/clsEstData.h"
#include "platform/files/file.h"

// A text file, opened for input, whose reader takes nothing for granted: what is damaged or missing is an Error.
struct TextItems {
    File file;
    QString terminator = {}; // Unless it is empty, an item that equals it is Err::Cancelled.
    bool dropsTexts = false; // In place of a figure they count as 0, unless they are formulas.
    bool hasZeros = false;   // No text holds any, so something has been overwritten.

    QString line() { return converted(file.rawLine()); }
    QString item() { return converted(file.rawField()); } // up to a comma or the line's end, perhaps in quotes
    static int countIn(const QString &, int most = clsEstData::lastLine); // of lines or fields

    void expectLineStart(); // Else a line lacks a cell, or the last one its end and perhaps the last digit of a price.
    void expectEnd();       // Only a part with a heading of its own may follow.

private:
    QString converted(const QByteArray &);
};

namespace BlockText {

enum class Cells {
    Lines,        // Each cell is a line.
    EscapedLines, // The same, but the reader undoes escapes that the writer never made.
    Quoted        // Each side is a line of quoted cells.
};

// Answers the attribute text of a line that has these lines below it.
using AttributesOf = QString (*)(const LineBlock &below, Side, int sizeClass);

void write(QByteArray &text, const LineBlock &, Cells, AttributesOf, int sizeClass);
void read(TextItems &, Cells, LineBlock &into, int level = 0);
LineBlock readOldLines(TextItems &, int count); // Each has three texts, and quantity and price of both sides.

void addLine(QByteArray &text, const QString &line);
QString printed(Money); // " 5 ", "-5 "

}
