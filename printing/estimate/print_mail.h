// A printout that goes to the customer as a PDF.
#pragma once

#include "print_options.h"

#include "printing/preview/Delivery.h"

class Form;

class PrintMail {
public:
    // Lets the user write it. Nothing comes back when he gives up, or has been told what is missing.
    static std::optional<PrintMail> ask(Form &father, const PrintedDocument &, const PrintOptions &,
                                        const QString &address);
    static QString obstacle(); // Why no mail can be sent from here; empty if one can.

    Delivery::Outcome send(Delivery &, const Printout &) const; // It is Printed once the PDF has been written.

private:
    QString address, addressee, subject, body;
};
