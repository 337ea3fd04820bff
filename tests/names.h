// A name as some works and customers have it. It is a text, and never a path, a pattern, a formula or a header of its
// own.
#pragma once

#include <QString>

inline const QString awkwardName = "=A棟/B棟\\..\\C:\"新\"館" + QString("改修工事").repeated(20);
