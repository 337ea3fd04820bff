#include "map_program.h"

#include "shell/config/base_settings.h"
#include "shell/dialogs/input_box.h"
#include "shell/dialogs/status_box.h"

#include "platform/forms/screen.h"

#include <QScopeGuard>

namespace basQuillon {

static const QString title = "地図";

static bool attach(const QString &progId)
{
    const BusyPointer busy;
    StatusBox("地図の読込中...", Box::NoButtons, title);
    const auto closeBox = qScopeGuard([] { StatusBox("", Box::Close); });
    if (mapLink.attach)
        tried([&] { mapLink.MapObject = mapLink.attach(progId); });
    return mapLink.MapState();
}

// "" when the user gives up.
static QString askOtherProgram(QString progId)
{
    if (!askYesNo("地図が開けません  地域を変更しますか？", Msg::NoSign, title)) {
        msgBox("地図を使うためには地図プログラムが必要です。", Msg::Critical, title);
        return {};
    }
    const QString answer = AskInput("地図のオブジェクトを入力してください。", title, progId);
    return progId == "Cancel" || answer == "Cancel" ? QString() : answer;
}

QString &MapProgId()
{
    return carried.mapProgram;
}

bool MapOpen(Form &window)
{
    if (mapLink.MapState())
        return true;
    QString progId = MapProgId();
    while (!attach(progId)) {
        progId = askOtherProgram(progId);
        if (progId.isEmpty())
            return false;
    }
    MapProgId() = progId;
    mapLink.MapObject->show();
    for (const char *name : {"mnuMapClose", "mnuMapDel"})
        if (Control *item = window.control(name))
            item->setEnabled(true);
    return true;
}

void MapView(MapProgram &map, double x, double y, const QString &label, int &id)
{
    if (x <= 0 || y <= 0)
        return;
    map.moveTo(x, y);
    if (id == 0)
        id = map.addText(x, y, label);
    map.showAddedTexts();
}

void MapView(MapProgram &map, double x, double y, const QString &label)
{
    int id = 0;
    MapView(map, x, y, label, id);
}

void MapDelete(MapProgram &map, int &id)
{
    if (id != 0)
        map.deleteText(std::exchange(id, 0));
}

}
