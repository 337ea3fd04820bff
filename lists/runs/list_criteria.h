// Which documents an extraction or a list print means.
#pragma once

#include "document/file/file_head.h"
#include "lists/book/list_file.h"

// A word that is sought in texts, whether these are written in half or full width, in hiragana or in katakana, with
// "株式会社" or "㈱", with blanks or without.
class SoughtWord {
public:
    enum Mode { Contained, Pattern, WholeCustomer };

    SoughtWord() = default;
    SoughtWord(const QString &typed, Mode);

    const QString &text() const { return word; }
    bool isEmpty() const { return word.isEmpty(); }
    bool isPattern() const { return mode == Pattern; }
    bool isIn(const QString &) const;
    bool isInCustomer(const QString &) const; // An honorific makes no difference.

private:
    QString word;
    QString customerName; // the word as it is sought in customers
    Mode mode = Contained;
    bool isReadable = true; // A pattern with an unclosed "[" matches nothing.
};

struct ListCriteria {
    // An empty text and a missing date set no condition. The texts stand as they were typed.
    QString name;
    QString customer;
    bool isWholeCustomer = false; // A letter to one customer must not ask for what others owe.
    QString content;
    QString branch;
    QString person;
    QDate from;
    QDate to;
    bool patterns = false;
    bool contracted = false;
    bool uncollected = false;
};

class CoverFilter {
public:
    explicit CoverFilter(const ListCriteria &);
    bool ListPick(const ListedCover &) const;
    bool mayMean(const PickEntry &) const; // A document without a file is judged by what the list says of it.

private:
    struct Condition {
        SoughtWord word;
        int field;
        int numberField; // A word that is a number is sought here; 0: there is no such field.

        bool holds(const ListedCover &) const;
    };

    bool isInPeriod(QDate issued) const;

    ListCriteria criteria;
    QList<Condition> conditions;
};
