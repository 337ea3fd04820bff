#include "line.h"

#include <QRandomGenerator>

// Files keep the names of lines that are gone, so no run may give the identities of another one again.
int newIdentity()
{
    static int last = QRandomGenerator::global()->bounded(1'000'000'000);
    return ++last;
}

Value SideCells::cell(DataColumn column) const
{
    if (size_t(column.part) > parts.size())
        return {};
    const PartCells *const ofPart = column.part ? &parts[size_t(column.part) - 1] : nullptr;
    switch (column.kind) {
    case DataColumn::Name: return name;
    case DataColumn::Specification: return form;
    case DataColumn::Unit: return unit;
    case DataColumn::Quantity: return ofPart ? ofPart->peace : peace;
    case DataColumn::Price: return ofPart ? ofPart->price : price;
    case DataColumn::Amount: return ofPart ? ofPart->amount : amount;
    case DataColumn::Note: return ofPart ? ofPart->note : note;
    case DataColumn::Attributes: return {}; // They are the line's, not the side's.
    }
    return {};
}
