#include "build_windows.h"

#include "shell/build.h"

namespace basBrisk {

void buildWindows()
{
}

}
