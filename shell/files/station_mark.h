// Who shares a data folder or a backup with others: what belongs to one station alone has its mark there.
#pragma once

#include <QString>

QString stationMark(); // 8 hexadecimal digits, kept in the program folder
