// Where the user was before he turned to another panel, for 直前項.
#pragma once

#include <optional>
#include <vector>

class PositionHistory {
public:
    struct Position {
        int sheet;
        int part;
        int row;
        int col;
    };

    void add(const Position &);
    std::optional<Position> takeNewest();
    void forget(int sheet); // The index of a sheet that has left the document will be another's.
    bool isEmpty() const { return positions.empty(); }

private:
    std::vector<Position> positions;
};
