// A printout that goes to the customer as a PDF.
#pragma once

#include "print_options.h"

#include "printing/device/printout.h"

class Delivery;
class Form;

class PrintMail {
public:
    // Lets the user write it. Nothing comes back when he gives up, or has been told what is missing.
    static std::optional<PrintMail> ask(Form &father, const PrintedDocument &, const PrintOptions &,
                                        const QString &address);
    static QString obstacle(); // Why no mail can be sent from here; empty if one can.

    void send(Delivery &, const Printout &) const;

private:
    QString address, addressee, subject, body;
};
