#include "empty_sheets.h"

#include "clsEstimate.h"

bool holdsNothing(const clsEstData &sheet)
{
    bool isEmpty = !sheet.missing && !sheet.isPartHead() && sheet.isBlank();
    for (int line = 1; line <= sheet.numEnd() && isEmpty; ++line)
        isEmpty = !sheet.hasSheetBelow(line) || isEmptyBelow(sheet, line);
    return isEmpty;
}

bool isEmptyBelow(const clsEstData &sheet, int line)
{
    return !sheet.isPartHead() && sheet.son(line) > 0 && holdsNothing(sheet.father->estm(sheet.son(line)));
}

bool isInUse(const clsEstData &sheet)
{
    const clsEstimate &document = *sheet.father;
    bool isUsed = document.isShown(sheet.id) || document.rack.isFrom(sheet.id);
    for (int line = 1; line <= sheet.lastWithSheet() && !isUsed; ++line)
        isUsed = sheet.son(line) > 0 && isInUse(document.estm(sheet.son(line)));
    return isUsed;
}
