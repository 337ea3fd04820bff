// What a bill asks for, the same on its own paper, on a total bill, in lists and in files.
#pragma once

#include "document/data/line.h"
#include "document/data/payments.h"
#include "shell/core/document_kind.h"

#include <optional>
#include <QStringList>

struct Company;

struct Claim {
    Money amount;              // as it was agreed, with tax; lists and tables count it
    Money open;                // what of it has not been paid; a letter asks for this. Below 0 it is deducted there.
    Money net;                 // the amount without its tax
    std::optional<Money> cost; // its share of the costs, for who may take them out of the program

    // The sums are those of the whole document. An estimate is never billed in parts.
    static Claim of(const Company &, DocumentKind, const QStringList &Face, const Payments &,
                    const BySide<Money> &sums);

    static QString askedElsewhere(Money came); // A question. Only the sums of the year depend on its answer.
};
