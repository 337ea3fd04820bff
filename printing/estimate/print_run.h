// What cover, tables and lines of one printout share.
#pragma once

#include "print_options.h"

#include "document/formats/print_format.h"
#include "printing/device/clsFont.h"
#include "shell/files/output_log.h"

struct PrintRun {
    const PrintedDocument &source;
    const PrintFormat &format;
    const PrintOptions &options;
    clsFont &device;

    double PageLeft() const { return millimetres(format.LeftMargin); }
    double PageTop() const { return millimetres(format.TopMargin); }
    bool tableSharesCover() const;
    FontSpec DialogFont() const;
    Font bodyFont() const;
    Font numberFont() const;
    Color colour(Side) const;

    // Writes one line, condensed where it would be wider than its room.
    void write(const QString &, QPointF topLeft, double room, FontSpec::Alignment = FontSpec::Alignment::Left) const;
    void rule(QPointF from, QPointF to, int width, Dash = Dash::Solid) const; // in the format's colour

    static double millimetres(Money measure) { return Value(measure).number(); }
};

Font laidOver(Font, const FontSpec &); // Name and size change where the record has them.
Font styledAs(Font, const FontSpec &); // Bold, italic and underline are the record's too.
QString profitShare(Money estimate, Money cost);
OutputRecord logLine(const PrintedDocument &, const QString &title);
void tellUnreadable(const PrintedDocument &);
