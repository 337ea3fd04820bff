// 検索: the next entry, upward or downward, whose name, customer or person holds a word, or whose number it is.
#pragma once

#include "list_criteria.h"
#include "progress.h"

#include "lists/book/list_file.h"

struct ListSearch {
    enum Direction { Up = -1, Down = 1 };

    SoughtWord word;
    QList<ListImage::Text> fields;

    bool isSet() const { return !word.isEmpty() && !fields.isEmpty(); }
    bool matches(const ListImage &, int index) const;

    struct Round {
        int count = 0;   // of the rows
        int current = 0; // It is tested only in a list of one.
        Direction direction = Down;
        std::function<bool(int position)> isHit;
        std::function<bool()> mayGoRound; // This is asked at the end of the list.
        ListProgress goOn;
    };
    static constexpr int stopped = -1;
    static int next(const Round &); // the position; 0: there is none
};
