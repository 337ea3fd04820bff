#include "edited_text.h"

#include <QTextBoundaryFinder>

void EditedText::select(int from, int count)
{
    anchor = std::clamp(from, 0, int(text.size()));
    caret = std::clamp(anchor + count, anchor, int(text.size()));
}

void EditedText::insert(const QString &added)
{
    const int from = start();
    text.replace(from, length(), added);
    anchor = caret = from + int(added.size());
}

void EditedText::selectBack()
{
    if (length() || !caret)
        return;
    const QStringView before = QStringView(text).left(caret).right(32);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, before);
    finder.toEnd();
    anchor = caret - int(before.size() - finder.toPreviousBoundary());
}

void EditedText::selectForward()
{
    if (length() || caret == text.size())
        return;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, QStringView(text).mid(caret).left(32));
    anchor = caret + int(finder.toNextBoundary());
}
