// A whole document as the text in which it travels to another office, and through which a damaged one is rebuilt.
#pragma once

#include "block_text.h"

#include "document/data/cover.h"
#include "document/peers/document_window.h"

struct TransferFile {
    static TransferFile read(TextItems &, int coverFields = Cover::fields);
    void replace(StoredEstimate &) const;   // Approvals, column widths, layout and the way of entering figures stay.
    QString objection(clsEstimate &) const; // Why the document that it has become is not the one that was sent.

    int ex = 0;
    BySide<Money> Total;
    Cover cover;
    std::optional<BySide<QString>> hUnit = {}; // These are the attributes of the breakdown.
    LineBlock breakdown = {};
    bool hasZeros = false;
};

// The document's way into and out of a transfer file that somebody else has opened and will close.
class DocumentTransfer {
public:
    DocumentTransfer(StoredEstimate &owner, const bool &isReference) : cEst(owner), SEE(isReference) {}

    QString ReadTerminator; // Unless it is empty, an item that equals it breaks the reading off.

    [[nodiscard]] bool DataPrint(File &, const TransferOptions &);
    enum class Texts { Drop, Keep }; // in place of figures; those of another firm count as 0
    [[nodiscard]] bool DataInput(File &, Texts = Texts::Drop);

private:
    StoredEstimate &cEst;
    const bool &SEE;
};
