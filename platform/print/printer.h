// A printer with the settings for one job. "PDF" is always there, and writes a file.
#pragma once

#include "page.h"

#include <optional>
#include <QStringList>

struct PaperBin {
    static constexpr int automatic = 7; // The job names no source, so the printer takes the one that it is set to.

    QString name;
    int code; // Print formats store this number.
    bool operator==(const PaperBin &) const = default;
};

// Why nothing would come out now. Printers after the first two keep a job until they can print it.
enum class PrintObstacle { Missing, Refusing, Stopped, Off, NoPaper };

struct Printer {
    QString name;           // An empty one stands for the default printer.
    QSizeF paper{210, 297}; // millimetres, upright
    bool landscape = false;
    // Without a value the job does not name them, and the printer does what office and user have set for it.
    std::optional<bool> color = {};
    std::optional<bool> bothSides = {};
    int bin = PaperBin::automatic;
    int copies = 1; // A PDF holds one.

    static inline const QString pdfName = "PDF";
    static QString pdfFile;         // Where "PDF" writes; while it is empty, the user is asked.
    static QStringList installed(); // the default one first, "PDF" last
    static std::optional<QString> find(const QString &name); // as it is written, whatever the case asked for
    static void makeDefault(const QString &name);

    QString deviceName() const; // never empty
    bool isPdf() const { return deviceName() == pdfName; }
    std::optional<PrintObstacle> obstacle() const;
    bool hasColor() const;
    bool hasBothSides() const;
    QList<PaperBin> bins() const;
    bool takes(QSizeF paperSize) const;
    // The printer's usual paper, when none of its papers has room for the chosen one.
    std::optional<QSizeF> smallerPaper() const;
    QSizeF sheet() const;     // It is measured as it is read.
    QMarginsF border() const; // of the sheet as it is read
    Page blankPage() const;   // This asks the print system; copy it for further pages.
};
