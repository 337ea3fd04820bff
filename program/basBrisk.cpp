#include "build_windows.h"

#include "settings/frmDataDisk.h"
#include "settings/frmPath.h"
#include "settings/frmUtility.h"
#include "shell/build.h"
#include "shell/frmWeb.h"

namespace basBrisk {

void buildWindows()
{
    NewWeb = [] { return std::make_shared<frmWeb>(); };
    NewSettings = [] { return the<frmUtility>().shared_from_this(); };
    PickFolder = frmPath::pick;
    AskDataDisk = [] { the<frmDataDisk>().showModal(); };
}

}
