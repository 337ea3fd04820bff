#include "updater.h"

#include "shell/core/folders.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include "platform/system/system.h"

#include <algorithm>

namespace basQuillon {

// What others can write to could run any program on every station.
static bool isSafe(const QString &folder)
{
    return !File::othersCanWrite(folder) && std::ranges::none_of(Folder::list(folder + "*"), [&](const QString &name) {
        return File::othersCanWrite(folder + name);
    });
}

void startUpdater()
{
    const OnError skip{Answer::Next};
    QStringList setting;
    if (Exload(NameFileName(), "[自動更新]", setting) < 1 || leadingNumber(setting[1]) == 0)
        return;
    const QString from = setting[0], to = folders.ProgPath;
    if (!isSafe(from)) {
        ErrorSave("basQuillon", "CloseDown", Err::NoAccess, 8, from + " 他の利用者が書き込めるため更新しません");
        return;
    }
    enum When { IfMissing, IfNewer };
    const auto bring = [&](const char *name, When when) {
        if (File::exists(from + name) &&
            (!File::exists(to + name) || (when == IfNewer && File::date(from + name) > File::date(to + name))))
            File::copy(from + name, to + name);
    };
    bring("renew.exe", IfNewer);
    bring("Gantry.OCX", IfMissing);
    bring("MSWinsck.OCX", IfMissing);
    run(to + "renew.exe", {from + "," + to + "," + App::name.toUpper() + ".EXE,Mdi.OCX,Gantry.ocx"});
}

}
