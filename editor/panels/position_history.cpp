#include "position_history.h"

static constexpr size_t mostPositions = 6;

void PositionHistory::add(const Position &position)
{
    if (positions.size() == mostPositions)
        positions.erase(positions.begin());
    positions.push_back(position);
}

std::optional<PositionHistory::Position> PositionHistory::takeNewest()
{
    if (positions.empty())
        return {};
    const Position newest = positions.back();
    positions.pop_back();
    return newest;
}

void PositionHistory::forget(int sheet)
{
    std::erase_if(positions, [sheet](const Position &position) { return position.sheet == sheet; });
}
