// Commands on the price list as a whole: locking, rebuilding, moving and copying it.
#pragma once

#include "desk.h"

#include "pricelist/files/price_copy.h"

namespace Prices {

class FolderCommands : CopyWatcher {
public:
    explicit FolderCommands(Desk &);

    void askToStop() { stopAsked = true; } // a copy that is running

private:
    void toggleLock();
    void rebuild();
    void moveFolder();
    void copyFolder();

    QString askOtherFolder(const QString &prompt, const QString &caption);
    bool save();
    bool mayReplace(const CopyTarget &);
    Copied copyTo(const CopyTarget &); // A refusal is told.
    bool mayCopy(int file, int lastFile) override;
    bool mayPassOver(const QString &file, int error) override;

    Desk &desk;
    PriceBook &book;
    bool stopAsked = false;
};

}
