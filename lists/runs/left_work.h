// Working copies stay on this computer until they are home: since the server was away, or since the program ended. The
// document goes on from its copy when it is opened. A copy whose document is not in the list becomes a new entry.
#pragma once

#include "lists/book/book.h"

struct WorkingCopy;

namespace LeftWork {

bool isFromLoneDays(const WorkingCopy &); // It is a new document, whatever has its number in the office.
std::optional<BookPlace> missingFrom(const WorkingCopy &); // None: the document is there, or may be.
QStringList doubleClaims(const WorkingCopy &);             // The office may have written the same bill meanwhile.
// It takes its old number if that still waits for it.
std::optional<int> addAnew(const WorkingCopy &, const BookPlace &);

// Makes working copies of a data folder's new documents, since then if that is known. False: call it again later.
bool keepFrom(const QString &dataFolder, const QDateTime &since);

}
