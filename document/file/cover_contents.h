// What the cover of a new or copied document begins with.
#pragma once

#include "shell/core/document_kind.h"

#include <QStringList>

namespace basEstimate {

// One text for each cover field, from 0. Answers the last index, -1 where nothing is set.
int GetFaceContent(DocumentKind, int book, QStringList &contents);

// The account that new bills name; the first line of it, if there are more.
QString bankAccount(int book);
void saveBankAccount(int book, const QString &);

}
