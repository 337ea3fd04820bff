#pragma once

#include <optional>
#include <QJsonObject>

// There is nothing when the file is neither a transfer file nor a line store.
std::optional<QJsonObject> shownExchange(const QString &path);
