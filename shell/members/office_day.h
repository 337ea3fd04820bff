// Locks last for a day, so all stations must live in the same one, whatever their own clocks and time zones say: that
// of the data server's clock, in Japan.
#pragma once

#include <QDate>

namespace basBrisk {

QDate officeDay();

// Reads the server's clock from the time that it gives to a new file. Until then our own clock counts.
void followServerClock();

}
