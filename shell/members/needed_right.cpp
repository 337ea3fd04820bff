#include "needed_right.h"

#include "members.h"
#include "platform/dialogs/dialogs.h"

bool basQuillon::isGranted(const NeededRight &right)
{
    if (ChergeProtect(right.feature, right.path) == Access::Allowed)
        return true;
    if (!right.refusal.isEmpty())
        msgBox(right.refusal, Msg::Critical, right.caption);
    return false;
}
