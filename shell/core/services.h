// How this station reaches printers, mail and servers, and what it does unasked.
#pragma once

#include <QString>

enum LogBits { PrintLog = 1, MailLog = 2, ErrorLog = 4, MailErrorLog = 8 };

struct Services {
    QString PrinterName, PrintDefault = "=== BA1U", PdfPrinter, BrowserPath, FtpUser, FtpPassword;
    QString DataServer;        // It has the form "http://host/" and comes from "[DATASERVER]" in "Name.dt".
    int AutoSave = 10;         // Open documents are saved after this many minutes; 0 means never.
    int LogMode = ErrorLog;    // The LogBits say which logs are written.
    bool isPdfSettled = false; // Somebody has said at this station whether PdfPrinter is there.
    bool UseOutlook = false, DialUp = false, DebugFlag = false;
};
inline Services services;
