#include "hook_calls.h"

#include "shell/core/build.h"
#include "shell/files/section_files.h"

#include "platform/values/value.h"

#include <utility>

namespace basQuillon {

void analyseSites(AnalysisAt moment)
{
    enum { SwitchedOff = 0, Moment = 5 };
    QStringList values;
    if (Exload(WinFileName(), "[SITEANALYSIS]", values) >= Moment && leadingNumber(values[SwitchedOff]) == 0 &&
        leadingNumber(values[Moment]) == int(moment))
        basBrisk::SiteAnalysis(values);
}

void DayWatch::look()
{
    const QDate before = std::exchange(seen, now().date());
    if (before.isValid() && before != seen)
        basBrisk::DayChange();
}

}
