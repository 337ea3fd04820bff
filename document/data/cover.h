// The cover of a document and its approvals.
#pragma once

#include <array>
#include <QDate>
#include <QList>
#include <QString>

struct Permit {
    int number = 0; // the member who approved
    QDate regdate;
};

struct Cover {
    static constexpr int fields = 28;

    std::array<QString, fields + 1> Face; // 1 to 28, as stored: numbers without "\" and ","
    QDate issueDate;
    std::array<QString, 4> exf = {"//0", "//0", " ", "1"};
    QList<Permit> permits;
};
