// The plain state that a document and its window share. The document owns it; both read and write it.
#pragma once

#include "unit_words.h"

enum class FileState {
    Sound,
    Full,   // The last save found no room, and the file could not grow.
    Damaged // Nothing is recalculated or saved any more.
};

struct DocumentFlags {
    bool Esc = false; // The user wants the running operation to stop.
    FileState GFLAG = FileState::Sound;
    bool noMsg = false;          // Nobody is watching: no message is shown and no grid is written.
    bool EndlessNomsg = false;   // Warnings that would come for line after line are held back for now.
    bool Locked = false;         // The document is read-only.
    bool FaceDirty = false;      // The cover has changed since it was written.
    bool Break = false;          // The user has broken off a longer piece of work of the window.
    QString FilingMsg;           // The status line shows this while the file is written.
    QString estTitle = "見積書"; // Messages call the document by this name.

    QString SetUnit = "式";  // words().lumpSum
    QString SameUnit = "〃"; // words().ditto
    bool IsSameUnit() const { return words().hasDitto(); }
    UnitWords words() const { return {SetUnit, SameUnit}; }

    bool ColFix = false;     // Decimals and widths are shown as the member has fixed them.
    bool TopAbc = false;     // The breakdown's lines are numbered A, B, C.
    bool mEnglish = false;   // The document is written in English.
    bool NumberSkip = false; // Lines without sub-items have no number.
    int EstDepth = 10;       // There can be so many levels of sheets.
};
