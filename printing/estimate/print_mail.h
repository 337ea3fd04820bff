// A printout that goes to the customer as a PDF.
#pragma once

#include "print_options.h"

#include "printing/preview/Delivery.h"
#include "shell/core/membership.h"
#include "shell/core/memo_window.h"

class PrintMail {
public:
    // Lets the user write it. Nothing comes back when he gives up, or has been told what is missing.
    static std::optional<PrintMail> ask(Form &father, const PrintedDocument &, const PrintOptions &,
                                        const QString &address);
    static QString unsentAddress(const Cover &); // of the mail with this document that has not gone yet
    static QString obstacle();                   // Why no mail can be sent from here; empty if one can.

    Delivery::Outcome send(Delivery &, const Printout &); // It is Printed once the mail has gone.

private:
    bool isOf(const Cover &) const; // and of who is signed in

    MailText text, usual;
    QString addressee, work;
    int writer = members.ChergeNum;
    static std::optional<PrintMail> unsent; // Its writer may first have to correct a password, or the document.
};
