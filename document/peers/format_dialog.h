// The dialog behind 書式設定. It only asks: the document's window fills the settings in and applies what comes back.
#pragma once

#include "document/data/layout.h"
#include "document/data/line.h"
#include "shell/core/document_kind.h"

struct FormatSettings {
    enum class Shown { Cover, Breakdown, Detail };
    using Printing = SheetAttributes::Printing;

    // These decide what can be changed, and go into the common format. They come back as they were.
    DocumentKind wk = DocumentKind::Estimate;
    QString estTitle;
    int ex = 2;
    Shown shown = Shown::Cover;
    bool partsSettled = false; // The sheet lies below a part head, or a line has a sheet or a price.
    ::WindowState WindowState = ::WindowState::Normal;
    Rectangle window;
    int mdiWidth = 0, mdiHeight = 0;

    // Of the document. Decimals are three characters, for quantity, price and amount: a digit, or "/" for as needed.
    bool ColFix = false;
    BySide<QString> documentDecimals{"//0", "//0"};
    BySide<Color> ColFore, ColBack;
    QString SetUnit, SameUnit;
    int priceLine = 1; // 1 to 3
    bool autoCostQuantity = false;
    bool TopAbc = false;
    bool NumberSkip = false;
    bool mEnglish = false;

    // Of the current sheet and its panel.
    std::array<int, 8> widths{}; // characters
    BySide<QString> sheetDecimals{"//0", "//0"};
    double zoom = 1;
    bool parts = false;
    bool interLock = true; // Its sum is carried to the line above.
    Printing printing = Printing::OwnSheet;

    bool operator==(const FormatSettings &) const = default;
};

struct FormatDialog { // as<FormatDialog>(basBrisk::NewFormatDialog().get())
    virtual ~FormatDialog() = default;
    virtual bool ask(FormatSettings &) = 0; // False: the user cancelled, and the settings are untouched.
};
