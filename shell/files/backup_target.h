// The setting BackupTo is a folder or an address, followed by up to two marks.
#pragma once

#include <QString>

struct BackupTarget {
    QString place;
    bool hasPriority = true; // Without it, "*" follows the place.
    bool withPrices = true;  // Without them, "@" comes last.

    static BackupTarget asSet();
    QString stored() const;
    bool isFolder() const;
    bool isAddress() const;
    bool isAmongData() const; // What lies there would be taken for data.
};
