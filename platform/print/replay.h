// Private to the platform: draws a recorded page with Qt.
#pragma once

class Page;
class QPainter;

constexpr double replayUnits = 100; // So many make a millimetre, because Qt places glyphs no finer than 1/64 of a unit.

enum class Medium { Paper, Screen };

// The painter's origin is the corner of the sheet, and it counts in replay units.
void replay(QPainter &, const Page &, Medium);
