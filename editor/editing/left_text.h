// Where the caret stood in the text that was left last. Who comes back to it, and has typed nowhere else in between,
// has only looked at something and goes on where he was.
#pragma once

#include "platform/controls/text_box.h"

#include <optional>

class LeftText {
public:
    struct Place { // in the document
        int sheet, row, col, part;
        bool operator==(const Place &) const = default;
    };

    void leave(const Place &place, const TextBox &box) { left = {place, box.text(), box.selStart(), box.selLength()}; }
    void comeTo(const Place &place, TextBox &box)
    {
        const auto before = std::exchange(left, std::nullopt);
        if (before && before->place == place && before->text == box.text())
            box.select(before->start, before->length);
    }

private:
    struct Left {
        Place place;
        QString text;
        int start, length;
    };
    std::optional<Left> left;
};
