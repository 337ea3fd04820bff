// The formats that need no file, and the standard items of every cover.
#pragma once

#include "print_format.h"

#include "shell/core/document_kind.h"

namespace basEstimate {

constexpr int standardA4 = 0, standardB5 = 1, firstUserFormat = 2, mostFormats = 11;

PrintFormat builtInFormat(int index, DocumentKind);
PrintFormat defaultFormat(int index, DocumentKind); // What a format holds before its sections are read.
void setBuiltIn(PrintFormat &, int index, DocumentKind);

// The names are those of the two rules and then of the standard items; empty ones get their defaults.
void SetFaceTitles(QStringList &names, QList<Value> &titles, DocumentKind);

// The short form in which built-in and old formats give a cover: two rules, then the standard items.
// A rule is top, left, kind and width; an item is y, x and the packed looks of its label and its value.
using CoverRow = std::array<double, 4>;
constexpr int coverRules = 2, coverRows = coverRules + FaceItem::standardCount;
void setCoverRow(PrintFormat &, int row, const CoverRow &); // Rows count from 0.
void alignPayments(PrintFormat &);
void nameCoverRow(PrintFormat &, int row, const QString &name);

}
