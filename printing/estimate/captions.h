// The short texts above and below a table or a rule of the cover.
#pragma once

#include "print_run.h"

struct PrintedCaption {
    QString text;
    int place = 0; // 1 to 3 are left, centre and right above the box, 4 to 6 below it; 0 is nowhere.
    FontSpec font;

    bool isAbove() const { return place <= 3; }
};

PrintedCaption pageCaption(const PrintRun &, int page);
PrintedCaption companyCaption(const PrintRun &);
QString captionText(const PrintRun &, const QString &pattern, const QString &subject); // The subject replaces "*".

// Captions that share a line are condensed so far that they stay apart.
void DrawCaptions(const PrintRun &, QList<PrintedCaption>, const QRectF &box);
