// A text that is being edited: its caret and selection, and the few changes that keys make by themselves.
// Places count UTF-16 units, a line end two.
#pragma once

#include <QString>

class EditedText {
public:
    QString text;
    int anchor = 0, caret = 0; // the selection lies between them

    int start() const { return std::min(anchor, caret); }
    int length() const { return std::abs(caret - anchor); }
    QString selected() const { return text.mid(start(), length()); }
    void select(int from, int count); // cut to the text
    void insert(const QString &);     // It replaces the selection, and the caret stays behind it.
    void selectBack();                // the one character that Backspace or Delete takes, unless something is selected
    void selectForward();
    bool operator==(const EditedText &) const = default;
};
