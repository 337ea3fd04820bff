// A printer with the settings for one job. "PDF" is always there, and writes a file.
#pragma once

#include "page.h"

#include <QStringList>

struct PaperBin {
    static constexpr int automatic = 7;

    QString name;
    int code; // Print formats store this number.
    bool operator==(const PaperBin &) const = default;
};

struct Printer {
    QString name;           // An empty one stands for the default printer.
    QSizeF paper{210, 297}; // millimetres, upright
    bool landscape = false;
    bool color = true;
    int bin = PaperBin::automatic;
    int copies = 1; // A PDF holds one.

    static inline const QString pdfName = "PDF";
    static QString pdfFile;         // Where "PDF" writes; while it is empty, the user is asked.
    static QStringList installed(); // the default one first, "PDF" last
    static void makeDefault(const QString &name);

    QString deviceName() const; // never empty
    bool isPdf() const;
    QList<PaperBin> bins() const;
    bool takes(QSizeF paperSize) const;
    QSizeF sheet() const;     // It is measured as it is read.
    QMarginsF border() const; // of the sheet as it is read
    Page blankPage() const;   // This asks the print system; copy it for further pages.
};
