#include "taken_event.h"

static int current = 0, taken = 0;

int eventNumber()
{
    return current;
}
TakenEvent::TakenEvent() : outer(current)
{
    current = ++taken;
}
TakenEvent::~TakenEvent()
{
    current = outer;
}
