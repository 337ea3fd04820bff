// The downloader on the main menu. It is seen only while it works.
#pragma once

#include "controls/gantry/DownF.h"

class MenuDownloader : public DownF {
public:
    MenuDownloader(In, const char *name, const Place &);

    // From now on the shell's downloads go through it, unless its library is missing.
    void offer();
    void withdraw();

private:
    bool download(const QString &address, const QString &folder, const QString &name);

    enum class Stage { Idle, Working, Saved, Failed };
    Stage stage = Stage::Idle;
};
