// What the cover of a new or copied document begins with.
#pragma once

#include "shell/core/document_kind.h"

#include <functional>
#include <QStringList>

namespace basEstimate {

constexpr qsizetype taxContent = 22; // its place among them

// One text for each cover field, from 0. Answers the last index, -1 where nothing is set.
int GetFaceContent(DocumentKind, int book, QStringList &contents);

// For all stations. The work sees the text that stands there, perhaps another station's by now.
void changeFaceContent(DocumentKind, int book, qsizetype field, const std::function<void(QString &)> &work);

}
