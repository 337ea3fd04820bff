// The detail sheets from one number to another, such as "3-2" to "4". A sheet brings those below it along.
#pragma once

#include <QList>
#include <QString>

class SheetRange {
public:
    enum Place { Before, OnTheWay, Inside, Behind }; // Below a sheet that is on the way lies the first one.

    SheetRange(const QString &first, const QString &last);
    Place placeOf(const QList<int> &numbers) const;

private:
    const QList<int> RangeStart, RangeEnd;
};
