// Private to the platform: what a printer itself says. Its queue only knows how the last job went.
#pragma once

#include "printer.h"

#include <cups/cups.h>

constexpr int printerPatience = 3000; // milliseconds, for whoever does not answer

QList<QByteArray> textsOf(ipp_attribute_t *);
std::optional<PrintObstacle> obstacleIn(int state, const QList<QByteArray> &reasons);
bool isReachable(cups_dest_t *);
std::optional<PrintObstacle> deviceObstacle(cups_dest_t *);
