#include "shown_name.h"

#include "document/data/clsEstimate.h"

QString shownName(const clsEstData &sheet, int line, Side side)
{
    const QString name = sheet.Name(line, side);
    return name.isEmpty() && side == Side::Estimate ? sheet.kind(line).title : name;
}
