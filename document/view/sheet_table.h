// What a sheet shows, cell by cell: the texts, columns and colours of its grid. Knows no control.
#pragma once

#include "document/data/clsEstMdi.h"
#include "document/data/formula.h"
#include "platform/forms/control.h"

class clsEstData;
class clsEstimate;

class SheetTable {
public:
    enum Slot { Number, Name, Specification, Unit, Quantity, Price, Amount, Note };

    struct Column {
        Slot holds;   // It is also the index of the column's width in the sheet.
        int part = 0; // 0: that of the line itself
        Align align = Align::Default;
        bool isText() const { return holds == Name || holds == Specification || holds == Unit || holds == Note; }
    };

    SheetTable(const clsEstimate &, const clsEstData &, const clsEstMdi &, bool formulas = false);

    std::vector<Column> columns;
    QString title(int col, const QStringList &titles) const;
    int width(int col) const; // Widths are in characters; a hidden column has 0.
    QString text(int line, int col, Side);

    Color ground(int line, Side side) const; // subtotal lines are shaded
    struct Mark {
        Color back, fore;
    };
    Mark mark(int line, Side side) const; // The numbers of lines with sub-items stand out.

private:
    QString standard(int line, Side, Slot);
    QString withoutFigures(int line, Side side, Slot) const;
    QString figure(const Value &, Slot, Side side) const;
    Money amount(int line, Side) const;
    QString entered(int line, Side, Slot);

    const clsEstimate &document;
    const clsEstData &sheet;
    const PartDisplay display;
    const int part;      // The standard display shows this one.
    const bool formulas; // Formulas are shown as they were typed.
    Formula values;
};

QString profitRate(Money estimate, Money cost, const QString &unknown); // "12.5%"
