// Which documents an extraction or a list print means.
#pragma once

#include "document/file/file_head.h"
#include "lists/book/list_file.h"

// A word that is sought in texts, whether these are written in half or full width, in hiragana or in katakana, with
// "株式会社" or "㈱", with blanks or without.
class SoughtWord {
public:
    enum Mode { Contained, Pattern, Whole };

    SoughtWord() = default;
    SoughtWord(const QString &typed, Mode);

    const QString &text() const { return word; }
    bool isEmpty() const { return word.isEmpty(); }
    bool isPattern() const { return mode == Pattern; }
    bool isWhole() const { return mode == Whole; }
    bool isIn(const QString &) const;
    bool isInCustomer(const QString &) const; // An honorific makes no difference.

private:
    QString word;
    QString name; // the word as it is sought in customers
    Mode mode = Contained;
    bool isReadable = true; // A pattern with an unclosed "[" matches nothing.
};

struct ListCriteria {
    // An empty text and a missing date set no condition. The texts stand as they were typed. A member is the whole
    // name if the list has it, and so is a customer where patterns are used: 森 is neither 大森 nor 森田.
    QString name;
    QString customer;
    QString content;
    QString branch;
    QString person;
    QStringList members; // whom it means in this list
    QDate from;
    QDate to;
    bool isLetter = false; // It must not ask one customer for what others owe.
    bool patterns = false;
    bool contracted = false;
    bool uncollected = false;

    QString told() const; // " 顧客:㈱山田 内容:足場"
};

class CoverFilter {
public:
    explicit CoverFilter(const ListCriteria &);
    bool ListPick(const ListedCover &) const;
    // Whose it is, if it does not pass though he may be the customer or member who is asked for, or that it has no date
    // to be in a period; else nothing. A letter to a customer has no other conditions that he could read.
    QString nearMiss(const ListedCover &) const;
    bool mayMean(const PickEntry &) const; // A document without a file is judged by what the list says of it.

    const ListCriteria &wanted() const { return criteria; }
    bool seeksMember() const { return !criteria.person.isEmpty() && !criteria.patterns; }
    // By the whole name; or, if none of them has it, by the family name.
    enum class MemberBy { Name, Part };
    bool findMember(const QStringList &persons, MemberBy);

private:
    struct Condition {
        SoughtWord word;
        int field;
        int numberField; // A word that is a number is sought here; 0: there is no such field.
        QStringList anyOf = {};

        bool isNumber() const { return numberField && isNumeric(word.text()); }
        bool mayMean(const QString &name) const;
        bool holds(const ListedCover &) const;
    };

    bool isInPeriod(QDate issued) const;

    ListCriteria criteria;
    QList<Condition> conditions;
};
