// A document of a far server is worked on in a copy in the program's folder, "etmp1.mit". Beside it, "etmp1.old" keeps
// where its document lies and what that held. A copy that could not go home stays until its document is opened again.
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QByteArray>
#include <QList>
#include <QString>
#include <QUuid>

struct WorkingCopy {
    QString path, home; // They have no extension.
    QByteArray before;

    static QString freePath();
    static QList<WorkingCopy> all(); // the newest first; the open documents' are among them
    void note() const;
    void remove() const;
    bool isChanged() const; // It holds what its document lacks.
    bool isOf(const QString &document, const std::optional<QUuid> &identity) const;

    // Two stations may each note a payment on a bill. Where the copy holds nothing else that is new, it can go on from
    // the bill as others have left it meanwhile.
    Money paymentBeside(const QByteArray &bill) const; // 0: more differs, or the bill is as it was
    WorkingCopy joinedWith(const QByteArray &bill, Money payment) const;
};
