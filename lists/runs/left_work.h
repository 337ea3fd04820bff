// A far station keeps the work that it could not bring home until the document is opened again. When somebody has
// deleted that document, nothing opens it any more, so the work can become a new entry.
#pragma once

#include "lists/book/book.h"

struct WorkingCopy;

namespace LeftWork {

std::optional<BookPlace> deletedFrom(const WorkingCopy &); // None: the document is there, or may be.
std::optional<int> addAnew(const WorkingCopy &, const BookPlace &);

}
