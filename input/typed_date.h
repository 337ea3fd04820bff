// A date as it is typed over "2026/12/27": from the caret on, or whole, wherever the caret stands: 20270105, 2027/1/5,
// 1/5, R9/1/5.
#pragma once

#include "platform/values/edited_text.h"

#include <optional>
#include <QDate>
#include <QStringList>

class TypedDate {
public:
    TypedDate() = default;
    TypedDate(QDate earliest, QDate latest) : from(earliest), until(latest) {} // of a day without a year; or none

    bool type(EditedText &, QChar); // a digit, a "/" or the letter of an era. False: the key has no place there
    static QString completed(const QString &); // "2027/1 /5 " gets its zeros.

private:
    void begin(const EditedText &);
    std::optional<EditedText> overwritten() const;
    std::optional<EditedText> inEra() const;
    std::optional<EditedText> typedFrom(int place) const;
    std::optional<EditedText> replaced(QStringList parts) const;
    EditedText inNearestYear(EditedText) const;

    QDate from, until;
    EditedText before, after; // the field as the first of the keys found it, and as the last one left it
    QString keys;
};
