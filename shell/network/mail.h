// Sending a document by mail: through the office's mail server, or as a draft in the user's mail program.
#pragma once

#include "shell/core/memo_window.h"

#include <QStringList>

// Whether a draft that was handed over ever leaves, only its user knows.
enum class Mailed { Sent = 1, HandedOver, NotSent, Unanswered }; // Unanswered: it may have arrived
enum class Tell { User, Nobody };
enum class PdfNote { With, Without };

namespace basQuillon {

// Tells how it went, and writes the mail log. The addressee's name may be empty.
Mailed SendMail(const QString &address, const QString &name, const QString &subject, const QString &body,
                const QStringList &files, Tell = Tell::User);

// What the user has written comes back to him as it was, until it has gone or he gives up. The text is the last that
// was to be sent.
Mailed SendEdited(Form &father, MailText &, const QString &name, const QStringList &files);

// The usual text for a document such as "見積書", signed with company and member. It greets the addressee with the
// honorific that the cover has.
QString MailBody(const QString &addressee, const QString &work, const QString &title, PdfNote = PdfNote::With,
                 const QString &honorific = "自動");

// Lets the user check the mail, and answers whether it is to be sent. If not, the address is emptied.
[[nodiscard]] bool MailEdit(Form &father, QString &address, QString &title, QString &body);

}

namespace basBrisk {

// For other editions: whether the desktop has a mail program, which UseOutlook needs.
bool OutlookExist();

}
