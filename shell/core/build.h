// The one place that decides which windows exist. program/ fills the factories in, and a test puts its stand-ins
// there. A factory that nobody has filled answers null, and its caller skips the feature.
#pragma once

#include "hook.h"
#include "import_settings.h"

#include "platform/forms/form.h"
#include "platform/values/value.h"

#include <array>
#include <memory>
#include <optional>
#include <QStringList>

class ListPrinter;
struct FontSpec;

namespace basBrisk {

// A factory answers a window that is not shown yet. Ask it what it can do with as<Interface>(form).
using Factory = Hook<std::shared_ptr<Form>()>;

enum List { Estimates, Bills, Objects, Sites, Customers, Urges };
inline constexpr int listCount = Urges + 1;

extern Hook<std::shared_ptr<Form>(List)> NewPickForm;
extern Factory NewEstimate;
extern Factory NewPriceList;
extern Factory NewPreview;
extern Factory NewPrintDialog;
extern Factory NewFormatDialog;
extern Factory NewTransferDialog;
extern Factory NewUnitReg;
extern Factory NewZipForm;
extern Factory NewMemo;
extern Factory NewSettings;
extern Factory NewWeb;

// Lets the user choose a folder, and answers "" when he cancels.
extern Hook<QString(Form &owner, const QString &folder, const QString &label, const QString &caption)> PickFolder;
// Asks for the data folder at the first start.
extern Hook<void()> AskDataDisk;
// Makes the engine that prints or exports one list.
extern Hook<std::shared_ptr<ListPrinter>()> NewPrint;
// These two dialogs change their arguments only when they answer true. Copies below 1 cannot be chosen.
extern Hook<bool(QString &name, int &bin, int &copies)> setPrinter;
extern Hook<bool(FontSpec &, const QString &caption)> FontDialog;

// These windows exist once for the whole program. The preview is made at the start, the others when first needed.
extern std::array<std::shared_ptr<Form>, listCount> PickForms;
extern std::shared_ptr<Form> PriceForm;
extern std::shared_ptr<Form> Preview;

// The main menu enables only the lists that this edition has.
extern std::array<bool, listCount> offered;

// What follows is for other editions. They make these windows:
extern Factory NewCalendar;
extern Factory NewChart;       // It draws a list as a chart.
extern Factory NewCostForm;    // It imports published cost data (積算資料).
extern Factory NewRateForm;    // It sets rates (掛率設定).
extern Factory NewSiteForm;    // It asks which amount goes to the site ledger.
extern Factory NewPayForm;     // It holds a site's payments.
extern Factory NewOrderForm;   // It writes order sheets (発注書).
extern Factory NewOrderList;   // It takes the orders gathered from a document.
extern Factory NewBankForm;    // It picks a bank account for the cover.
extern Factory NewSponserForm; // It shows a price with its suppliers.
extern Factory NewArrangeForm; // It lays out a printed list.
extern Factory NewCalcForm;    // It offers formulas (参照計算式).
extern Factory NewSettingForm; // It holds the settings of a list.
extern Factory NewObjectForm;  // It is a record of the object ledger (物件).
extern Factory NewProcessForm; // It is the process chart (工程表).
extern Factory PaperForm;      // It sets up printed forms (用紙設定).

// Asks how another program's file is to be read. No answer means that the user has cancelled.
extern Hook<std::optional<ImportSettings>()> ReadOtherData;
// Opens a document of a list for reference (参照).
extern Hook<void(Form &list, List)> SeeEstimate;

// They have ledgers. A record without fields is one that does not exist.
using LedgerFields = QList<Value>;
extern Hook<int()> CustomCount;
extern Hook<LedgerFields(const QString &reference)> CustomHeader;
extern Hook<LedgerFields(const QString &folder, int number)> CustomGet;
extern Hook<void(const QString &folder, int number, const LedgerFields &)> CustomPut;
extern Hook<void()> CustomClose;
extern Hook<LedgerFields(int number)> SiteRead;
extern Hook<void(int number, const LedgerFields &)> SiteWrite;
extern Hook<std::shared_ptr<Form>(const QString &id, Form &caller, Form *site, Form *customer)> ObjectCall;

// They do more than this one at the following moments.
enum class FileMoment { Before, After };
enum class LedgerLink { ObjectToCustomer = 2, CustomerToObject };
extern Hook<void(FileMoment)> FileAccess;
extern Hook<void()> DayChange;
extern Hook<void()> MenuStartHook;
extern Hook<void()> CloseHook;
extern Hook<void()> DiskOkHook;
extern Hook<void(LedgerLink, QStringList &values)> DataInitMore;
extern Hook<void(const QStringList &values)> SiteAnalysis;
extern Hook<void()> ErrorMail;
extern Hook<void()> TeleConnectSet;
extern Hook<void()> TeleDisconnect;
// An edition that withholds a command says so with this icon, and answers true.
extern Hook<bool(int messageIcon)> CommandGuard;
// An edition that asks nobody who he is answers false.
extern Hook<bool()> ChergeReady;

// Tells FileAccess that work on files begins, and at the end of the scope that it is over.
class FileWork {
public:
    FileWork() { FileAccess(FileMoment::Before); }
    ~FileWork() { FileAccess(FileMoment::After); }
    Q_DISABLE_COPY_MOVE(FileWork)
};

}
