#include "build.h"

#include "list_window.h"

namespace basBrisk {

decltype(NewPickForm) NewPickForm;
Factory NewEstimate;
Factory NewPriceList;
Factory NewPreview;
Factory NewPrintDialog;
Factory NewFormatDialog;
Factory NewTransferDialog;
Factory NewUnitReg;
Factory NewZipForm;
Factory NewMemo;
Factory NewSettings;
Factory NewWeb;
decltype(PickFolder) PickFolder;
decltype(AskDataDisk) AskDataDisk;
decltype(NewPrint) NewPrint;
decltype(setPrinter) setPrinter;
decltype(FontDialog) FontDialog;
decltype(PickForms) PickForms;
decltype(OpenElsewhere) OpenElsewhere;
decltype(NextNumber) NextNumber;
decltype(PriceForm) PriceForm;
decltype(Preview) Preview;
decltype(offered) offered{true, true};
Factory NewCalendar;
Factory NewChart;
Factory NewCostForm;
Factory NewRateForm;
Factory NewSiteForm;
Factory NewPayForm;
Factory NewOrderForm;
Factory NewOrderList;
Factory NewBankForm;
Factory NewSponserForm;
Factory NewArrangeForm;
Factory NewCalcForm;
Factory NewSettingForm;
Factory NewObjectForm;
Factory NewProcessForm;
Factory PaperForm;
decltype(ReadOtherData) ReadOtherData;
decltype(SeeEstimate) SeeEstimate;
decltype(CustomCount) CustomCount;
decltype(CustomHeader) CustomHeader;
decltype(CustomGet) CustomGet;
decltype(CustomPut) CustomPut;
decltype(CustomClose) CustomClose;
decltype(SiteRead) SiteRead;
decltype(SiteWrite) SiteWrite;
decltype(ObjectCall) ObjectCall;
decltype(FileAccess) FileAccess;
decltype(DayChange) DayChange;
decltype(MenuStartHook) MenuStartHook;
decltype(CloseHook) CloseHook;
decltype(DiskOkHook) DiskOkHook;
decltype(DataInitMore) DataInitMore;
decltype(SiteAnalysis) SiteAnalysis;
decltype(ErrorMail) ErrorMail;
decltype(TeleConnectSet) TeleConnectSet;
decltype(TeleDisconnect) TeleDisconnect;
decltype(CommandGuard) CommandGuard;
decltype(ChergeReady) ChergeReady = [] { return true; };

}
