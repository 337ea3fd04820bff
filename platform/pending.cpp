// Until the drawing surface is there.
#include "control.h"
#include "surface.h"

struct Surface::Canvas {};
[[gnu::weak]] Surface::Surface(Control &) {}
[[gnu::weak]] Surface::~Surface() = default;
