// The ruled table of the sheets, page after page: headings, bands, rules and captions, and when a page is full.
// A page begins with the first row that needs it, and is closed once.
#pragma once

#include "table_columns.h"

class TablePage {
public:
    explicit TablePage(const PrintRun &);

    const PaperColumns columns;

    void nameSheet(const clsEstData &); // for the captions of the pages that are closed from now on
    void numberNextPage(int atLeast);

    // Goes on to a new page unless this one holds so many rows of the format's pitch.
    void makeRoom(double rows);
    // The row's texts are written between makeRoom() and this. It has no rule behind the open columns.
    void endRow(double rows, PaperColumns::Set open = {});
    void emptyRow();
    void fillUpTo(double rowsLeft);
    void heavyRule();
    void close(); // Fills the page with empty rows.

    bool isOpen() const { return RowNo >= 0; }
    bool atFirstRow() const { return RowNo == 0; }
    double top() const { return CurY; }
    double RowPitch() const { return pitch; }
    double rowsLeft() const { return (BodyBottom - CurY) / pitch; }
    double plainRow() const { return format.halfRows() ? 0.5 : 1; } // the height of one text line, in rows
    int pageNumber() const { return PageNo - (format.CoverUnnumbered && run.options.firstDetailPage != 0 ? 1 : 0); }

private:
    void HeaderPrint();
    void measure(double headerHeight);
    void drawHeading(const Font &, double height);
    QString spacedTitle(const QString &, double room) const;
    void BandFill(double height, Color);
    void MidGrid(PaperColumns::Set open);
    void FinalGrid();
    void drawCaptions();
    QString titleCaption() const;

    const PrintRun &run;
    const PrintFormat &format;
    clsFont &device;
    bool coverShared;
    size_t pageKind = 1; // 0 on the cover's page, as the format counts its measures
    int PageNo = 1;
    int RowNo = -1;
    double pitch = 0;
    double BodyTop = 0, BodyBottom = 0, CurY = 0;
    std::array<std::optional<double>, PaperColumns::count> ruleTops; // A rule is drawn in one piece when it ends.
    bool isBreakdown = true;
    QString sheetTitle;
};

bool isPrintableAscii(QChar);
