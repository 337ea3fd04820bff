#pragma once

#include <QJsonObject>

QJsonObject shownFormats(const QString &path); // a file of print formats
