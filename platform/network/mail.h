// One mail, and its two roads. Both throw an Error whose text says why the mail did not go.
#pragma once

#include "platform/core/errors.h"

#include <functional>
#include <optional>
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

    // Speaks SMTP, always over TLS, and returns when the server has taken the mail, or has not answered although it got
    // the last byte: then nobody knows whether the mail arrives. A server that says no is Err::Refused. One that lets
    // nobody in, or cannot be trusted, is Err::NoConnection, and a line that is lost later Err::NoAnswer.
    // The function is asked many times a second whether to go on, and has to keep the windows painted.
    enum class Outcome { Taken, Unanswered };
    enum class Stage { Leaving, AllSent };
    [[nodiscard]] Outcome send(const MailAccount &, const std::function<bool(Stage)> &goOn) const;

    // The one address in what was typed, also in "Name <address>", as mail programs copy it.
    static std::optional<QString> addressIn(const QString &typed);

    // Opens a draft in the desktop's mail program, without the files that are missing. It answers where the others lie
    // on this machine, because a mail program may drop them. Without such a program: Err::NoComponent.
    // Those copies go with the first draft that is made a month later.
    QStringList draft() const;
    static bool hasProgram();
};
