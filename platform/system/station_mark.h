// Several stations fill one folder: whatever each leaves there under a name of its own carries this mark.
#pragma once

#include <QString>

QString stationMark(const QString &programFolder = {}); // Two program folders on one computer are two stations.
