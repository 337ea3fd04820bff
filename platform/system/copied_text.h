// Private to the platform: X11 asks the program itself for a text that was copied from it. When it ends, a small
// process goes on answering until something else is copied.
#pragma once

namespace CopiedText {

void handOver();
bool keeps(int argc, char **argv); // true: this was that process, and it is done

}
