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

inline Hook<std::shared_ptr<Form>(List)> NewPickForm;
inline Factory NewEstimate;
inline Factory NewPriceList;
inline Factory NewPreview;
inline Factory NewPrintDialog;
inline Factory NewFormatDialog;
inline Factory NewTransferDialog;
inline Factory NewUnitReg;
inline Factory NewZipForm;
inline Factory NewMemo;
inline Factory NewSettings;
inline Factory NewWeb;

// Lets the user choose a folder, and answers "" when he cancels.
inline Hook<QString(Form &owner, const QString &folder, const QString &label, const QString &caption)> PickFolder;
// Asks for the data folder at the first start.
inline Hook<void()> AskDataDisk;
// Makes the engine that prints or exports one list.
inline Hook<std::shared_ptr<ListPrinter>()> NewPrint;
// These two dialogs change their arguments only when they answer true. Copies below 1 cannot be chosen.
inline Hook<bool(QString &name, int &bin, int &copies)> setPrinter;
inline Hook<bool(FontSpec &, const QString &caption)> FontDialog;

// These windows exist once for the whole program. The preview is made at the start, the others when first needed.
inline std::array<std::shared_ptr<Form>, listCount> PickForms;
inline std::shared_ptr<Form> PriceForm;
inline std::shared_ptr<Form> Preview;

// The main menu enables only the lists that this edition has.
inline std::array<bool, listCount> offered{true, true};

// What follows is for other editions. They make these windows:
inline Factory NewCalendar;
inline Factory NewChart;       // It draws a list as a chart.
inline Factory NewCostForm;    // It imports published cost data (積算資料).
inline Factory NewRateForm;    // It sets rates (掛率設定).
inline Factory NewSiteForm;    // It asks which amount goes to the site ledger.
inline Factory NewPayForm;     // It holds a site's payments.
inline Factory NewOrderForm;   // It writes order sheets (発注書).
inline Factory NewOrderList;   // It takes the orders gathered from a document.
inline Factory NewBankForm;    // It picks a bank account for the cover.
inline Factory NewSponserForm; // It shows a price with its suppliers.
inline Factory NewArrangeForm; // It lays out a printed list.
inline Factory NewCalcForm;    // It offers formulas (参照計算式).
inline Factory NewSettingForm; // It holds the settings of a list.
inline Factory NewObjectForm;  // It is a record of the object ledger (物件).
inline Factory NewProcessForm; // It is the process chart (工程表).
inline Factory PaperForm;      // It sets up printed forms (用紙設定).

// Asks how another program's file is to be read. No answer means that the user has cancelled.
inline Hook<std::optional<ImportSettings>()> ReadOtherData;
// Opens a document of a list for reference (参照).
inline Hook<void(Form &list, List)> SeeEstimate;

// They have ledgers. A record without fields is one that does not exist.
using LedgerFields = QList<Value>;
inline Hook<int()> CustomCount;
inline Hook<LedgerFields(const QString &reference)> CustomHeader;
inline Hook<LedgerFields(const QString &folder, int number)> CustomGet;
inline Hook<void(const QString &folder, int number, const LedgerFields &)> CustomPut;
inline Hook<void()> CustomClose;
inline Hook<LedgerFields(int number)> SiteRead;
inline Hook<void(int number, const LedgerFields &)> SiteWrite;
inline Hook<std::shared_ptr<Form>(const QString &id, Form &caller, Form *site, Form *customer)> ObjectCall;

// They do more than this one at the following moments.
enum class FileMoment { Before, After };
enum class LedgerLink { ObjectToCustomer = 2, CustomerToObject };
inline Hook<void(FileMoment)> FileAccess;
inline Hook<void()> DayChange;
inline Hook<void()> MenuStartHook;
inline Hook<void()> CloseHook;
inline Hook<void()> DiskOkHook;
inline Hook<void(LedgerLink, QStringList &values)> DataInitMore;
inline Hook<void(const QStringList &values)> SiteAnalysis;
inline Hook<void()> ErrorMail;
inline Hook<void()> TeleConnectSet;
inline Hook<void()> TeleDisconnect;
// An edition that withholds a command says so with this icon, and answers true.
inline Hook<bool(int messageIcon)> CommandGuard;
// An edition that asks nobody who he is answers false.
inline Hook<bool()> ChergeReady = [] { return true; };

// Tells FileAccess that work on files begins, and at the end of the scope that it is over.
class FileWork {
public:
    FileWork() { FileAccess(FileMoment::Before); }
    ~FileWork() { FileAccess(FileMoment::After); }
    Q_DISABLE_COPY_MOVE(FileWork)
};

}
