// Ranks are letters, and "A" is the highest.
#pragma once

#include <QString>

namespace basQuillon {

// Nobody stands below a rank that is not known.
inline bool outranks(const QString &rank, const QString &other)
{
    return !rank.isEmpty() && rank < other;
}

}
