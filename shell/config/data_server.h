// The data server: the folder whose "Win.dt" all its stations share.
#pragma once

#include <QString>

namespace basQuillon {

bool isDataServer(const QString &folder);
bool mayShareIn(const QString &folder);     // asks the user where the disk does not offer what stations need
bool useDataServer(const QString &folder);  // a new one begins with this station's settings
bool moveDataServer(const QString &folder); // false: not all of it could be copied, the old one stays as it was
bool dropDataServer();                      // "Win.dt" goes once what was shared is kept on this station
void loadServerSettings();                  // what all stations of the office share
void refreshOffice(); // what other stations have changed since; keeps what it has while the file is out of reach

}
