// The file of print formats, one for each kind of document: the standard forms for A4 and B5, then the user's own.
// Where there is none, the built-in formats take its place.
#pragma once

#include "built_in_formats.h"

class ComboBox;

namespace basEstimate {

QString formatFilePath(DocumentKind);

struct FoundFormat {
    enum Sequel { More, Last, Damaged }; // Damaged: this one, or those behind it, could not be read.

    PrintFormat format; // Empty where the file lacks it.
    Sequel sequel = Last;
};
// The selector is an index, "A4", "B5" or the name of a format.
FoundFormat pfGet(const QString &path, const Value &selector, DocumentKind = DocumentKind::Estimate);

struct FormatSet {
    QList<PrintFormat> formats;
    bool whole = true; // A set that is not whole must never take the file's place.
};
FormatSet pfLoad(const QString &path, DocumentKind);
FormatSet pfLoad(const QString &path, ComboBox &names, DocumentKind); // Entry 0 stands for both standard forms.

void pfPut(const QString &path, const QList<PrintFormat> &);

}
