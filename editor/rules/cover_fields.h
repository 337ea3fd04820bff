// The fields of the cover as they are stored, shown and typed. Field 0 is the date of issue.
#pragma once

#include "document/data/cover.h"

#include <optional>

class clsEstimate;

namespace CoverFields {

bool isAmount(int field);

QString stored(const Cover &, int field); // The date reads "2026/05/01", an amount has no commas.
QString shown(const clsEstimate &, int field);
QString entered(const clsEstimate &, int field); // As stored, but an amount of 0 is a blank field.

// What is due this time and what is due later always add up to the total less what was received. A text that is no
// date leaves the date as it was.
void store(clsEstimate &, int field, const QString &);
void taxAdjust(clsEstimate &); // The total follows the breakdown and the tax text.

// As a text is stored: without a value it is no date, or one that the file cannot hold.
std::optional<QDate> issueDate(const QString &);

enum class Tax { Added, Included, Without, None };
QString taxText(Tax); // at the company's rate

// The field to which a key leads; the same one where it leads nowhere. The total is passed over.
enum class Step { Next, Previous, Down, Up };
int neighbour(int field, Step, int maxFaces);

}
