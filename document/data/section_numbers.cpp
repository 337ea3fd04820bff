#include "section_numbers.h"

#include "shell/text/text_parts.h"

namespace basEstimate {

QString SecNumber(int level, int number, bool lettered)
{
    if (number <= 0)
        return {};
    return level == 0 && lettered ? basQuillon::ColName(number) : QString::number(number);
}

QString SecNumConv(const QString &text, Numbering wanted)
{
    const OnError skip{Answer::Next};
    const QString capitals = text.toUpper();
    QString before, number, after;
    qsizetype at = 0;
    for (; at < capitals.size(); ++at) {
        const QChar c = capitals[at];
        if ((c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'Z'))
            number += c;
        else if (c == u' ')
            (number.isEmpty() ? before : after) += c;
        else
            break;
    }
    if (wanted == Numbering::Digits)
        number = QString::number(basQuillon::ColNum(number));
    else if (wanted == Numbering::Letters)
        number = basQuillon::ColName(basQuillon::ColNum(number));
    return before + number + after + capitals.mid(at);
}

QList<int> Str2Arr(const QString &position)
{
    QList<int> numbers{0};
    int number = 0;
    for (const QChar c : position + u' ') {
        if (c >= u'0' && c <= u'9') {
            number = number * 10 + c.digitValue();
            if (number > 32000)
                return {};
            continue;
        }
        if (number && numbers.size() < 10)
            numbers += number;
        number = 0;
    }
    return numbers;
}

}
