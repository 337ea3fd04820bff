#include "edited_text.h"

#include "platform/values/sjis.h"

namespace basQuillon {

// What is UTF-8 from end to end has been stored so by an editor. Ours would only be that by chance, and then have
// letters that our code page lacks.
static QByteArray inOurPage(const QByteArray &edited)
{
    const QString text = edited.isValidUtf8() ? QString::fromUtf8(edited) : QString();
    return text.isEmpty() || Sjis::foreign(text) >= 0 ? edited : Sjis::encode(text);
}

// An editor may have taken the carriage returns away, or added lines without them at the end.
QByteArray asWeWrite(const QByteArray &edited)
{
    const QByteArray lineEnd = "\r\n", bytes = inOurPage(edited);
    const qsizetype last = bytes.lastIndexOf(lineEnd);
    const qsizetype added = last < 0 ? 0 : last + lineEnd.size();
    return bytes.first(added) + bytes.sliced(added).replace('\n', lineEnd);
}

}
