// The hooks of build.h that are called only under a condition, and from more than one place.
#pragma once

#include <QDate>

namespace basQuillon {

// Hands the site analysis its settings, if they say that it runs at this moment.
enum class AnalysisAt { Start, End };
void analyseSites(AnalysisAt);

// Calls DayChange when the date is no longer that of the last look.
class DayWatch {
public:
    void look();

private:
    QDate seen;
};

}
