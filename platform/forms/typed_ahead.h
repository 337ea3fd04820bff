// What the user typed in other windows while the program was at work.
#pragma once

void deliverTyped(); // now, since the next message would drop it
