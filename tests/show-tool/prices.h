// The index of a price list, and its names lists.
#pragma once

#include <optional>
#include <QJsonObject>

std::optional<QJsonObject> shownPrices(const QString &path); // none: it is another kind of file
