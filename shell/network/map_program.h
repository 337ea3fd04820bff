// For other editions, which keep a ledger of sites: an outside program that shows these on a map.
#pragma once

#include "platform/forms/form.h"

#include <functional>
#include <memory>

class MapProgram {
public:
    virtual ~MapProgram() = default;
    virtual void show() = 0;
    virtual void moveTo(double x, double y) = 0;
    virtual int addText(double x, double y, const QString &) = 0; // answers the text's id
    virtual void deleteText(int id) = 0;
    virtual void showAddedTexts() = 0;
};

struct MapLink {
    // Attaches to the running program of that ProgID, or starts it. An edition that has a map program fills this in.
    std::function<std::shared_ptr<MapProgram>(const QString &progId)> attach;
    std::shared_ptr<MapProgram> MapObject;

    bool MapState() const { return MapObject != nullptr; }
};
inline MapLink mapLink;

namespace basQuillon {

QString &MapProgId();

// Answers whether the map is there. The window's "mnuMapClose" and "mnuMapDel" are enabled when it comes.
bool MapOpen(Form &window);

// Moves the map to a place. The label is added there unless `id` names one; it then names the new one.
void MapView(MapProgram &, double x, double y, const QString &label, int &id);
void MapView(MapProgram &, double x, double y, const QString &label);
void MapDelete(MapProgram &, int &id);

}
