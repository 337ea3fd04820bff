// One mail, and its two roads. Both throw an Error whose text says why the mail did not go.
#pragma once

#include "platform/core/errors.h"

#include <QStringList>

struct MailAccount {
    QString server; // "smtps://host" or "smtp://host:587"
    QString user;
    QString password;
};

struct Mail {
    QString from;
    QString to;
    QString name; // The addressee's name may be empty.
    QString subject;
    QString body;
    QStringList files;

    // Speaks SMTP, always over TLS, and returns only when the server has taken the mail. Meanwhile windows are painted
    // and the user's input waits. A server that says no is Err::Refused, one that cannot be trusted Err::NoConnection.
    void send(const MailAccount &) const;

    // Opens a draft in the desktop's mail program, without the files that are missing. It answers where the others lie
    // on this machine, because a mail program may drop them. Without such a program: Err::NoComponent.
    // Those copies go with the first draft that is made a month later.
    QStringList draft() const;
    static bool hasProgram();
};
