#include "build_windows.h"
#include "left_copies.h"

#include "document/file/file_head.h"
#include "editor/frmEstimate.h"
#include "input/frmUnitReg.h"
#include "lists/book/book.h"
#include "lists/frmEstimatePick.h"
#include "lists/runs/left_work.h"
#include "platform/components/component_library.h"
#include "pricelist/frmPriceList.h"
#include "printing/dialogs/frmEstFormat.h"
#include "printing/dialogs/frmFont.h"
#include "printing/dialogs/frmPrinter.h"
#include "printing/frmEstPrint.h"
#include "printing/list/clsPrint.h"
#include "settings/dialogs/frmDataDisk.h"
#include "settings/dialogs/frmMemo.h"
#include "settings/dialogs/frmPath.h"
#include "settings/dialogs/frmZip.h"
#include "settings/exchange/frmData.h"
#include "settings/frmUtility.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/dialogs/frmWeb.h"
#include "shell/members/absent_server.h"
#include "shell/network/backup_store.h"

namespace basBrisk {

// Without its panels the window would report an error for everything that it does.
static std::shared_ptr<Form> newDocumentWindow()
{
    if (makerOf("MDI"))
        return std::make_shared<frmEstimate>();
    basQuillon::MdiVersionMessage();
    return nullptr;
}

void buildWindows()
{
    NewEstimate = newDocumentWindow;
    NewPickForm = [](List list) {
        return list <= Bills ? std::make_shared<frmEstimatePick>(DocumentKind(list)) : nullptr;
    };
    OpenElsewhere = [] { // Call it once this station has closed its own documents.
        return Book::titlesWhere(
            [](const PickEntry &entry) { return EntryRules::isBeingEdited(entry, Station::here()); });
    };
    lockedDocuments = [] {
        return Book::titlesWhere([](const PickEntry &entry) { return entry.lock == PickEntry::memberLock; });
    };
    isReadableDocument = FileHead::isWhole;
    NextNumber = [](DocumentKind kind, int book) { return Book(BookPlace::own(kind, book)).end().next; };
    NewWeb = [] { return std::make_shared<frmWeb>(); };
    NewMemo = [] { return std::make_shared<frmMemo>(); };
    NewTransferDialog = [] { return std::make_shared<frmData>(); };
    NewZipForm = [] { return std::make_shared<frmZip>(); };
    NewSettings = [] { return the<frmUtility>().shared_from_this(); };
    NewUnitReg = [] { return std::make_shared<frmUnitReg>(); };
    NewPriceList = [] { return std::make_shared<frmPriceList>(); };
    NewPreview = [] { return the<frmPreview>().shared_from_this(); };
    NewFormatDialog = [] { return std::make_shared<frmEstFormat>(); };
    NewPrintDialog = [] { return the<frmEstPrint>().shared_from_this(); };
    NewPrint = [] { return std::make_shared<clsPrint>(); };
    setPrinter = frmPrinter::setPrinter;
    FontDialog = frmFont::FontDialog;
    PickFolder = frmPath::pick;
    AskDataDisk = [] { the<frmDataDisk>().showModal(); };
    KeepForOffice = LeftWork::keepFrom;
    TellOfLeftWork = tellOfLeftWork;
}

}
