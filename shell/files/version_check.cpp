#include "version_check.h"

#include "platform/dialogs/dialogs.h"

#include <QStringList>

namespace basBrisk {

// Bits 12 to 14 name the product line that wrote a file, bits 4 to 11 its format.
Result VersionCheck(int version, const QString &title)
{
    constexpr int ownLine = 4, ownFormat = 1;
    static const QStringList lines{"", "クイロン３", "クイロン４", "クイロン５"};
    const int line = version >> 12 & 7, format = version >> 4 & 0xFF;
    if (line == ownLine && format > ownFormat) {
        msgBox("この" + title +
                   "はクイロンブリスクの新しいバージョンによって保存されています。\r\n"
                   "このまま継続すると読み出せなくなる可能性があります。",
               Msg::Critical, title);
        return Result::Failed;
    }
    if (line < 1 || line >= lines.size())
        return Result::Done;
    msgBox("この" + title + "は" + lines[line] +
               "によって保存されています。\r\n"
               "バージョンによっては破損する可能性があります。最新のクイロンにしてから開いてください。",
           Msg::Exclamation, title);
    return Result::Failed;
}

}
