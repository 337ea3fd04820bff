// Where the caret stood in the text that was left last. Who comes back to it, and has typed nowhere else in between,
// has only looked at something and goes on where he was, in the same step of the history, unless a command has made one
// since.
#pragma once

#include "document/data/undo_history.h"
#include "platform/controls/text_box.h"

#include <optional>

class LeftText {
public:
    struct Place { // in the document
        int sheet, row, col, part;
        bool operator==(const Place &) const = default;
    };

    explicit LeftText(UndoHistory &ofDocument) : history(ofDocument) {}

    void leave(const Place &place, const TextBox &box)
    {
        left = {place, box.text(), box.selStart(), box.selLength(), 0};
    }
    bool endStep() // Call when everything is done that belongs to what was typed. It answers whether that was a step.
    {
        const bool isStep = history.endStep();
        if (left && isStep)
            left->step = history.steps();
        return isStep;
    }
    void comeTo(const Place &place, TextBox &box)
    {
        const auto before = std::exchange(left, std::nullopt);
        if (!before || before->place != place || before->text != box.text())
            return;
        box.select(before->start, before->length);
        if (before->step == history.steps())
            history.goOn();
    }

    void reset() { left.reset(); }

private:
    struct Left {
        Place place;
        QString text;
        int start, length;
        int step; // It was stored in this one; 0: nothing was.
    };
    UndoHistory &history;
    std::optional<Left> left;
};
