// Editing a text file, such as a log, in the memo window.
#pragma once

#include "shell/core/memo_window.h"

namespace basQuillon {

// What other stations add to the file meanwhile is kept.
void MemoEdit(const QString &path, const QString &caption, Form *father, Saving = Saving::Allowed);

// Whichever line ends the bytes have, those of the text are CR LF. The last line has none.
QString memoText(const QByteArray &);
// What was edited, and what the file has gained since.
QString memoWithNews(const QString &edited, const QString &before, const QString &current);

}
