// A drawing of a few lines can contain itself, or use its groups again and again until nobody sees the end of it.
#pragma once

#include <QByteArray>

bool isDrawable(const QByteArray &svg);
