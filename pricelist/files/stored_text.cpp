#include "stored_text.h"

#include "platform/values/sjis.h"
#include "shell/files/byte_lines.h"
#include "shell/text/old_data.h"

namespace Prices {

QString StoredText::text() const
{
    return stored.isEmpty() ? QString() : basQuillon::nvCnv(stored);
}

void StoredText::setText(const QString &wanted)
{
    if (wanted != text())
        stored = Sjis::encode(QString(wanted).replace("\r\n", " ").replace('\r', ' ').replace('\n', ' '));
}

QList<QByteArrayView> linesOf(QByteArrayView file)
{
    if (file.endsWith('\x1A')) // Old programs ended a text with it.
        file.chop(1);
    QList<QByteArrayView> lines;
    for (qsizetype position = 0; position < file.size();)
        basQuillon::bLineInput(file, lines.emplace_back(), position);
    return lines;
}

}
