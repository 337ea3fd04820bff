// Where the caret stood in the text that was left last. Who comes back to it, and has typed nowhere else in between,
// has only looked at something and goes on where he was, in the same step of the history.
#pragma once

#include "platform/controls/text_box.h"

#include <optional>

class LeftText {
public:
    struct Place { // in the document
        int sheet, row, col, part;
        bool operator==(const Place &) const = default;
    };

    void leave(const Place &place, const TextBox &box, bool isStep)
    {
        left = {place, box.text(), box.selStart(), box.selLength(), isStep};
    }
    [[nodiscard]] bool comeTo(const Place &place, TextBox &box) // True: the last step goes on.
    {
        const auto before = std::exchange(left, std::nullopt);
        if (!before || before->place != place || before->text != box.text())
            return false;
        box.select(before->start, before->length);
        return before->isStep;
    }

    void reset() { left.reset(); }

private:
    struct Left {
        Place place;
        QString text;
        int start, length;
        bool isStep; // Something was typed there and stored.
    };
    std::optional<Left> left;
};
