// All that leaves the program from the lists: on paper and in files, by mail, to another office and by the clipboard. A
// further road is entered here, and then the tests of all commands watch it, too.
#pragma once

#include "mail_server.h"
#include "stand_ins.h"

#include "platform/system/system.h"
#include "shell/core/services.h"

#include <QScopedValueRollback>

class Outlets {
public:
    Outlets() { forget(); }
    void forget()
    {
        services.PrinterName = "PDF";
        basQuillon::exSave(basQuillon::NameFileName(), "[MAILSERVER]", {mails.address()});
        // A scrambled password would be another one each time.
        basQuillon::exSave(basQuillon::NameFileName(), "会社名", {"", "", "", "", "", "office@example.jp", "secret"});
        printer = std::make_shared<PrinterStandIn>();
        DocumentStandIn::log.clear();
        mails.forget();
        Clipboard::clear();
    }
    QStringList taken() const // since then
    {
        QStringList all = DocumentStandIn::log + printer->lines;
        if (!printer->lines.isEmpty())
            all += "to " + QString::number(int(printer->output));
        if (const QJsonObject mail = mails.lastMail(); !mail.isEmpty())
            all += QJsonDocument(mail).toJson();
        if (Clipboard::hasText())
            all += Clipboard::text();
        return all;
    }

private:
    std::shared_ptr<PrinterStandIn> printer;
    MailServer mails;
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> paper{basBrisk::NewPrint, [this] { return printer; }};
    const QScopedValueRollback<basBrisk::Factory> office{basBrisk::NewTransferDialog,
                                                         [] { return std::make_shared<TransferStandIn>(); }};
};
