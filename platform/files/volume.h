// Private to the platform: the two ways in which files are opened and replaced, on a disk and on a server.
#pragma once

#include "disk.h"

class Volume {
public:
    static const Volume &of(const QByteArray &real); // on which the file lies, or would lie
    virtual ~Volume() = default;

    // Names are found in whatever letters they are written. The mount then takes two spellings of a folder for two.
    virtual bool answersToAnyLetters() const = 0;

    virtual Disk open(const QByteArray &real, int flags, Lock, int patience) const = 0;

    // A new file that is whole takes the place of the old one in two steps. The first may give it another name, and the
    // second may close the old one. Both answer the system's error, or 0.
    virtual int announce(QByteArray &fresh, const QByteArray &target) const = 0;
    virtual int replace(const QByteArray &fresh, const QByteArray &target, Disk &old) const = 0;
};
