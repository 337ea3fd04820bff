// What the items of a cover say.
#pragma once

#include "print_options.h"

#include "document/formats/print_format.h"

QString FormatWith(const Value &, const QString &pattern); // A "*" in the pattern stands for the value.
QString ExpandTemplate(const QString &, const Cover &, const PrintOptions &); // "<FACE(1)>", "<FORMAT(TODAY,yyyy年)>"

class CoverTexts {
public:
    CoverTexts(const PrintedDocument &, const PrintFormat &, const PrintOptions &);

    QString label(int item) const;
    QString value(int item) const;
    QString freeText(const QString &) const; // with its keywords and templates filled in
    bool isLeftOut(int item) const;          // It has nothing to say in this printout.
    static bool isFigure(int item);

private:
    // They are those of the paper: an approved one stays as it was.
    struct Sums {
        Money lines, cost, total; // of the whole document; only the total has its tax in it
        Money asked, askedTax;    // what the paper asks for, which may be a part, and the tax in that
    };
    Sums sums() const;
    void takeAmounts();
    bool asksForPart() const { return options.thisTime && payments.isInParts(); }
    QString title() const;
    QString usualLabel(int item) const;
    bool hasOwnLabel(int item) const;
    QString usualValue(int item) const;
    QString patterned(int item, const QString &pattern) const;
    QString issueDate() const;
    struct CostLine {
        QString label;
        Value figure;
    };
    CostLine costLine(int item) const;
    Value payment(int item) const;
    int fieldOf(int item) const; // 0 if it shows none
    std::optional<QString> keyword(const QString &) const;

    const PrintedDocument &source;
    const PrintFormat &form;
    const PrintOptions &options;
    const Payments payments;
    const QStringList fieldTitles;
    const QString taxText;
    Money amount, tax;
};
