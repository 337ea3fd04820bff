#include "error_log.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/services.h"

#include "platform/files/file.h"
#include "platform/system/system.h"

namespace basQuillon {

void ErrorSave(const QString &object, const QString &procedure, int number, int line, const QString &message)
{
    if (!(services.LogMode & ErrorLog))
        return;
    const OnError skip{Answer::Next}; // a log that cannot be written must not hide the error itself
    const basBrisk::FileWork work;
    const QString tag = "brk" + App::version();
    if (!Folder::exists(folders.ProgPath))
        Folder::makeAll(folders.ProgPath);
    File::appendLine(folders.ProgPath + "error.dt", tag + " " + object + " " + procedure + " " +
                                                        QString::number(number) + "-" + QString::number(line) + " " +
                                                        message + " " + now().toString("MM-dd-yyyy HH:mm:ss"));
}

}
