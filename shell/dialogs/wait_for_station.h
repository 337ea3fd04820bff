// The error rule of whoever opens a file that another station may hold for a moment:
//
//     const OnError wait{WaitForStation("単価リストが開きません。", "単価リスト")};
//
// A refused opening is tried again every second, and after fifteen the user is asked whether to give up. Outside a
// network nobody is waited for. Giving up leaves the procedure; all other errors are reported as usual.
#pragma once

#include "platform/core/errors.h"

class WaitForStation {
public:
    WaitForStation(QString problem, QString title);
    ~WaitForStation();

    Answer operator()(int error) const;
    bool wasAbandoned() const { return abandoned; } // To learn this, give std::cref() of the object to the OnError.

private:
    void tell(const QString &text) const;
    void closeBox() const;

    QString problem;
    QString title;
    mutable int tries = 0;
    mutable bool abandoned = false;
    mutable bool hasBox = false;
};
