#include "father.h"

#include "document/data/cover.h"
#include "document/file/approvals.h"
#include "document/file/stored_estimate.h"
#include "pricelist/files/price_row.h"
#include "shell/members/members.h"

namespace Prices {

DocumentWindow *Father::window() const
{
    DocumentWindow *document = as<DocumentWindow>(form.lock().get());
    return document && !document->unUse() ? document : nullptr;
}

const clsEstData *Father::sheet() const
{
    const std::optional<SelectedLines> lines = window() ? window()->selection() : std::nullopt;
    return lines ? &window()->document().estm(lines->sheet) : nullptr;
}

QString Father::MidleName() const
{
    return sheet() ? sheet()->hTitle(sheet()->mLebel(), Side::Estimate, part()) : QString();
}

QString Father::person() const
{
    const int member = members.NetWork ? basQuillon::MemberIndex() : 0;
    if (member > 0 && !members.ChergeTable[member].Name.isEmpty())
        return members.ChergeTable[member].Name;
    return window() ? window()->Face(Cover::PersonInCharge) : QString();
}

int Father::part() const
{
    const clsEstimate &document = window()->document();
    return document.Ewn(document.dtIndex).Bpos;
}

int Father::preferredLine() const
{
    const int line = window() ? window()->document().cover.entry.priceLine : 1;
    return line >= 1 && line <= priceLines ? line - 1 : 0;
}

// The document keeps it for all stations; what was approved stays as it is.
void Father::prefer(int line)
{
    if (!window())
        return;
    clsEstimate &document = window()->document();
    document.cover.entry.priceLine = line + 1;
    if (!document.flags.Locked && !isApproved(document.cover.permits))
        document.flags.FaceDirty = true;
}

bool Father::EstLock() const
{
    return window() && window()->document().flags.Locked;
}

}
