// Builds the next state of a document's file beside the present one. The document's sheets stay as they are until
// take(): then those that were written take the place of the old ones.
#pragma once

#include "block_file.h"
#include "document/data/clsEstData.h"

class SheetWriter {
public:
    SheetWriter(clsEstimate &owner, BlockFile base) : file(std::move(base)), document(owner) {}

    BlockFile file;

    void freeUnreached();
    bool isWhole() const;                 // Everything that the document leads to has been read, or can be.
    enum class Sheets { Changed, All };   // A file of another size class needs all.
    bool write(Sheets = Sheets::Changed); // False: the file is full.
    void take();

private:
    struct Link {
        int line;
        SheetAttributes told; // Without a block the line leads nowhere.
        int below;
    };

    int put(int sheet); // Answers the sheet's first block, or -1 if the file is full.
    void showProgress(const clsEstData &) const;
    void reach(int sheet, QList<int> &loaded, QList<int> &stored) const;
    bool isDamaged(const clsEstData &, int line) const;
    void askToRemoveDamaged(clsEstData &) const;

    clsEstimate &document;
    bool rewriting = false;
    std::vector<clsEstData> written;
    QList<Link> emptied;
};
