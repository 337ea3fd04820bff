#include "lost_lines.h"

#include "document/data/clsEstimate.h"
#include "document/view/shown_name.h"
#include "shell/text/text_parts.h"

namespace LostLines {

static std::vector<int> readersIn(const clsEstData &sheet)
{
    std::vector<int> found;
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (LineReferences::namesAway(sheet, line))
            found.push_back(line);
    return found;
}

bool areRead(const clsEstData &sheet)
{
    return !readersIn(sheet).empty();
}

QString readers(const clsEstimate &document)
{
    QStringList found;
    const auto look = [&](auto &self, const clsEstData &sheet) -> void {
        for (const int line : readersIn(sheet))
            found += QString("%1 %2行目　%3")
                         .arg(sheet.hTitle(sheet.mLebel(), Side::Estimate))
                         .arg(line)
                         .arg(shownName(sheet, line, Side::Estimate));
        for (int line = 1; line <= (sheet.isPartHead() ? std::min(sheet.numEnd(), 1) : sheet.numEnd()); ++line)
            if (sheet.son(line) > 0)
                self(self, document.estm(sheet.son(line)));
    };
    look(look, document.estm(0));
    if (found.isEmpty())
        return {};
    return "なくなった行を参照する計算式があります。その行は0として計算します。\r" +
           basQuillon::firstOf(found).join(u'\r');
}

}
