#pragma once

// Stored fonts have a flag for bold, which is -1 or 1, or else a weight: 400 is normal and 700 bold.
// The fonts here come in those two weights, and the nearer one is taken.
constexpr bool meansBold(int stored)
{
    return stored < 0 || stored == 1 || stored > 550;
}
