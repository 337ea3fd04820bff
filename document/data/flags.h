// The plain state that a document and its window share. The document owns it; both read and write it.
#pragma once

#include <QString>

struct DocumentFlags {
    bool Esc = false;          // stop the running operation
    int GFLAG = 0;             // 999: damaged data was met; 1: the file could not grow
    bool noMsg = false;        // work without a user: no message, no grid
    bool EndlessNomsg = false; // no repeated warnings for now
    bool Locked = false;       // read-only
    bool FaceDirty = false;    // the cover changed since it was written
    bool Break = false;
    QString FilingMsg;
    QString estTitle = "見積書"; // what messages call the document

    QString SetUnit = "式";  // lump-sum unit; empty: no such rule
    QString SameUnit = "〃"; // ditto mark; "", "=" and "＝" copy the unit instead
    bool IsSameUnit() const { return !SameUnit.isEmpty() && SameUnit != "=" && SameUnit != "＝"; }

    bool ColFix = false; // decimals and widths are those of the document, not of the sheet
    bool TopAbc = false; // the breakdown's lines are numbered A, B, C
    bool mEnglish = false;
    bool NumberSkip = false; // lines without sub-items have no number
    int EstDepth = 10;       // levels of sheets
};
