// How the records of another program's text file become lines of a document.
#pragma once

#include <optional>
#include <QList>
#include <QString>
#include <utility>

struct ImportSettings {
    enum class Split { Blanks, Commas, Widths };
    // clang-format off
    enum class Target {
        Nowhere,
        Name, Content, Unit, Quantity, Price, Amount, Remark,
        CostName, CostContent, CostUnit, CostQuantity, CostPrice, CostAmount,
        Group,
    };
    // clang-format on

    QString path;
    Split split = Split::Blanks;
    int headingLines = 0;
    QList<Target> targets; // There is one for each field of a record.
    QList<int> widths;
    std::optional<int> decimals; // Without it numbers are not rounded.

    // These fill what is empty on the cost side. Its units come to every line by themselves.
    bool copyQuantity = false;
    bool copyPrice = false;

    QList<std::pair<QString, QString>> replacements; // The first text of a pair is replaced by the second.
};
