#include "build.h"

#include "platform/dialogs/dialogs.h"

#include <QStringList>

namespace basBrisk {

Factory NewPriceList, NewUnitReg, NewWeb, NewZipForm, NewCalendar, NewSettings, NewPreview;
std::function<std::shared_ptr<Form>(int)> NewPickForm;
decltype(PickFolder) PickFolder;
std::function<void()> AskDataDisk;
std::array<std::shared_ptr<Form>, 6> PickForms;
std::array<bool, 6> offered{true, true};

void UnloadForms()
{
    static const QStringList types{"frmEstimatePick", "frmOpen", "frmSearch", "frmStatus", "frmClose", "frmPreview"};
    for (const auto &form : Form::all())
        if (types.contains(form->typeName()))
            form->unload();
}

// Bits 12 to 14 name the product line that wrote a file, bits 4 to 11 its format.
bool VersionCheck(int version, const QString &title)
{
    constexpr int ownLine = 4, ownFormat = 1;
    static const QStringList lines{"", "クイロン３", "クイロン４", "クイロン５"};
    const int line = version >> 12 & 7, format = version >> 4 & 0xFF;
    if (line == ownLine && format > ownFormat) {
        msgBox("この" + title +
                   "はクイロンブリスクの新しいバージョンによって保存されています。\r\n"
                   "このまま継続すると読み出せなくなる可能性があります。",
               Msg::Critical, title);
        return true;
    }
    if (line < 1 || line >= lines.size())
        return false;
    msgBox("この" + title + "は" + lines[line] +
               "によって保存されています。\r\n"
               "バージョンによっては破損する可能性があります。最新のクイロンにしてから開いてください。",
           Msg::Exclamation, title);
    return true;
}

}
