// A block as line stores and transfer files hold it: "lines,last column", then the cells of each line's two sides, then
// a block for each line that has an attribute text.
#pragma once

#include "line_block.h"

#include <functional>
#include <QByteArray>

class TextLines {
public:
    explicit TextLines(QByteArrayView bytes) : text(bytes) {}

    bool atEnd() const { return place >= text.size(); }
    qsizetype position() const { return place; }
    QByteArrayView rest() const { return text.sliced(place); }
    bool hasMore() const; // Blank lines do not count.
    bool isAtLineStart() const;

    // Behind the end, and from the terminator on, lines are empty.
    QByteArrayView nextBytes();
    QString next() { return decoded(nextBytes()); }
    QString decoded(QByteArrayView item);

    QString terminator;
    bool isTerminated() const { return terminated; }
    bool failed() const { return cutOff || terminated; }

private:
    QByteArrayView text;
    qsizetype place = 0;
    bool cutOff = false;
    bool terminated = false;
};

namespace BlockText {

enum class Cells {
    Lines,        // Each cell is a line.
    EscapedLines, // The same, but the reader undoes escapes that the writer never made.
    Quoted        // Each side is a line of quoted cells.
};

// Answers the attribute text of a line that has these lines below it.
using AttributesOf = std::function<QString(const LineBlock &below, Side)>;

void write(QByteArray &text, const LineBlock &, Cells, const AttributesOf &);
std::optional<LineBlock> read(TextLines &, Cells); // There is none when the text is damaged.

void addLine(QByteArray &text, const QString &line);
QString printed(Money);                    // " 5 ", "-5 "
Value figure(const QString &);             // A text that is no number stays a text.
std::optional<int> count(const QString &); // Of lines or fields.

}
