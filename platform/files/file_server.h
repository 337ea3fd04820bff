// Private to the platform: files on a share that is mounted here. The mount remembers names and whole files, programs
// at one station may share what they have open, and nothing replaces a file that somebody has open.
#pragma once

#include "volume.h"

class FileServer : public Volume {
public:
    static void settle(const QByteArray &real); // waits until a file that is being replaced is there again

    bool answersToAnyLetters() const override { return true; }
    Disk open(const QByteArray &real, int flags, Lock, int patience) const override;
    int announce(QByteArray &fresh, const QByteArray &target) const override;
    int replace(const QByteArray &fresh, const QByteArray &target, Disk &old) const override;
};
