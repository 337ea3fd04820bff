#include "build_windows.h"

#include "input/frmDicto.h"
#include "settings/frmDataDisk.h"
#include "settings/frmPath.h"
#include "settings/frmUtility.h"
#include "shell/build.h"
#include "shell/frmWeb.h"

namespace basBrisk {

void buildWindows()
{
    NewDicReg = [] { return std::make_shared<frmDicto>(); };
    NewWeb = [] { return std::make_shared<frmWeb>(); };
    NewSettings = [] { return the<frmUtility>().shared_from_this(); };
    PickFolder = frmPath::pick;
    AskDataDisk = [] { the<frmDataDisk>().showModal(); };
}

}
