// Which printer prints, and the codes by which settings and print formats name papers and bins.
#pragma once

#include "platform/print/printer.h"

#include <memory>
#include <optional>

class PrintJob;

// The current printer. A run takes a copy and sets paper, bin and copies on that.
inline Printer printer;

// In lists of printers and in print formats this stands for the one in the settings.
inline const QString configuredPrinter = "設定プリンタ";

namespace Paper {
enum Code { A3 = 8, A4 = 9, A5 = 11, B4 = 12, B5 = 13, Postcard = 43, A2 = 66, Custom = 256 };
}

enum class PrintCheck { Ready, Refused };

namespace basQuillon {

// The printer of this name, in whatever case, with what 詳細 has set for it. One that cannot be reached keeps its name:
// no other one prints in its place.
Printer printerCalled(const QString &name);
void PrinterSelect(const QString &name = configuredPrinter);
void keepSetup(const Printer &); // for all jobs of that printer from this station

int BinNumber(int bin); // 0 becomes the automatic source.
int PaperCode(const QString &word);
// The sheet for "A4", "B5", "葉書" …, upright and in millimetres. B is the Japanese series; an unknown word gives A4.
QSizeF paperSize(const QString &word);

// Every print command asks this first; a refusal has been explained to the user.
[[nodiscard]] PrintCheck checkPrinter();
[[nodiscard]] PrintCheck closePreview();  // The user may want to go on looking.
[[nodiscard]] PrintCheck fpreviewCheck(); // both

// Until it is reset, the printer "PDF" writes this file without asking.
void SetPdfFileName(const QString &path);
void ResetPdfFileName();
void PdfFolderLoad(); // The member's settings keep it from now on.

// What follows is for other editions.
// Takes the exact name only. Answers the printer's bin when it has become the current one.
std::optional<int> PrinterBin(const QString &name);
QString GetDefaultPrinter();
void SetDefaultPrinter(const QString &name);

}

namespace WinDLLDC { // for other editions

// Without a name it is the default printer. There is none of a name that is not installed.
std::optional<Printer> OpenPrinterByName(const QString &name = {});
// A job for the current printer with the settings that it has now.
std::unique_ptr<PrintJob> PrinterDC(const QString &title = {});

// These take apart an entry "name,driver,port".
QString DeviceName(const QString &entry);
QString DevicePort(const QString &entry);

QString GetPrinterCaset(const Printer &); // "自動;7,手差し;4"; Printer::bins() gives the same as a list.

}
