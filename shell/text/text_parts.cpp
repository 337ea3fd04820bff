#include "text_parts.h"

#include "number_format.h"

#include <algorithm>

namespace basQuillon {

bool isDigit(QChar c)
{
    return c >= '0' && c <= '9';
}

bool holdsDigit(const QString &text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isDigit(); });
}

QString withoutEnd(QString text)
{
    while (text.endsWith(' '))
        text.chop(1);
    return text;
}

QStringList firstOf(const QStringList &all)
{
    constexpr qsizetype most = 10;
    return all.size() > most ? all.first(most) << QString("ほか %1 件").arg(all.size() - most) : all;
}

static QString withoutOuterQuotes(const QString &text)
{
    return text.size() > 1 && text.startsWith('"') && text.endsWith('"') ? text.mid(1, text.size() - 2) : text;
}

int FindText(const QString &text, const QString &sought)
{
    return sought.isEmpty() ? 0 : int(text.indexOf(sought)) + 1;
}

int InStrCase(const QString &text, const QString &sought, int start, bool exact)
{
    return int(text.indexOf(sought, std::max(start, 1) - 1, exact ? Qt::CaseSensitive : Qt::CaseInsensitive)) + 1;
}

QString ReplaceChar(QString text, const QString &sought, const QString &replacement)
{
    if (sought.isEmpty())
        return text;
    for (qsizetype hit = text.indexOf(sought); hit >= 0; hit = text.indexOf(sought, hit + 1)) {
        const qsizetype length = std::min(replacement.size(), text.size() - hit);
        text.replace(hit, length, replacement.left(length));
    }
    return text;
}

QString ReplacePairs(QString text, const QList<std::pair<QString, QString>> &pairs)
{
    for (const auto &[sought, replacement] : pairs)
        if (const int place = FindText(text, sought))
            text.replace(place - 1, sought.size(), replacement);
    return text;
}

QString DelBlank(QString text)
{
    return text.remove(' ').remove(u'　');
}

QString DelSpace(QString text)
{
    return DelBlank(text.remove('\t'));
}

QString DropQuotes(QString text)
{
    return text.remove('"');
}

QString CutBrackets(QString text)
{
    for (qsizetype from = 0; (from = text.indexOf('[', from)) >= 0;) {
        const qsizetype to = text.indexOf(']', from);
        if (to < 0)
            break;
        text.remove(from, to - from + 1);
    }
    return text;
}

QString ColName(int number)
{
    QString name;
    for (; number > 0; number = (number - 1) / 26)
        name.prepend(QChar('A' + (number - 1) % 26));
    return name;
}

int ColNum(const QString &name, At at)
{
    double sum = 0;
    bool letters = false;
    for (QChar c : name.toUpper()) {
        const bool letter = c >= 'A' && c <= 'Z';
        letters = letters || letter;
        sum = sum * 26 + (letter ? c.unicode() - 'A' + 1 : 0);
    }
    return toLong(letters ? sum : std::trunc(leadingNumber(name)), at);
}

int TextNum(const QString &text)
{
    int number = 0;
    tried([&] {
        if (isNumeric(text))
            number = toLong(text);
        else if (isNumeric(text.mid(1)))
            number = toLong(text.mid(1));
    });
    return number;
}

int LeadNumber(const QString &text)
{
    const auto end = std::ranges::find_if_not(text, isDigit);
    return text.left(end - text.begin()).toInt();
}

QString NextSerial(const QString &text, int step)
{
    qsizetype first = text.size();
    while (first > 0 && isDigit(text[first - 1]))
        --first;
    return text.left(first) + generalText(leadingNumber(text.mid(first)) + step);
}

QString HexPad(int digits, qint64 value)
{
    return hexText(value).rightJustified(digits, '0').right(digits);
}

int CsvSplit(const QString &line, int mode, const QList<int> &widths, QStringList &fields)
{
    int count = 0;
    for (qsizetype position = 0; position < line.size() && count < fields.size();) {
        qsizetype end = -1, next = -1; // The field ends at the first; the following one begins at the second.
        if (mode == SplitWidths) {
            if (count >= widths.size())
                break;
            next = end = position + std::max(widths[count], 0);
        }
        else if (mode == SplitCommas) {
            const qsizetype quote = line[position] == '"' ? line.indexOf('"', position + 1) : -1;
            end = line[position] != '"' ? line.indexOf(',', position) : quote < 0 ? -1 : quote + 1;
            next = end < 0 ? -1 : line.indexOf(',', end);
            next = next < 0 ? -1 : next + 1;
        }
        else {
            end = line.indexOf('\t', position);
            if (end < 0)
                end = line.indexOf(' ', position);
            for (next = end < 0 ? -1 : end + 1; next > 0 && next < line.size() && line[next] == ' ';)
                ++next;
        }
        const QString field = end < 0 ? line.mid(position) : line.mid(position, end - position);
        fields[count++] = withoutEnd(withoutOuterQuotes(field));
        position = next < 0 ? line.size() : next;
    }
    return count;
}

QString NextField(const QString &text)
{
    static qsizetype position = 0;
    if (text.isEmpty()) {
        position = 0;
        return {};
    }
    const qsizetype first = std::min(position, text.size()), comma = text.indexOf(',', first);
    const qsizetype end = comma < 0 ? text.size() : comma;
    position = end + 1;
    return text.mid(first, end - first);
}

QString SecondField(const QString &text)
{
    return text.section(',', 1, 1);
}

QString FieldText(QString text, int mode, const QString &extra)
{
    text.replace("\r\n", "\\n");
    text = mode == 1 ? text + extra : mode == 2 ? extra + text : text;
    return withoutOuterQuotes(withoutEnd(text));
}

int NextNumber(const QString &text, int &position)
{
    if (position <= 0 || position > text.size()) {
        position = 0;
        return 0;
    }
    const qsizetype first = position - 1, comma = text.indexOf(',', first);
    position = comma < 0 ? int(text.size()) + 1 : int(comma) + 2;
    return ToInteger(text.mid(first, comma < 0 ? -1 : comma - first));
}

int CountSeparators(const QString &text, const QString &separator)
{
    return separator.isEmpty() ? 0 : int(text.count(separator)) - text.endsWith(separator);
}

QString StripEscapes(const QString &line)
{
    return line.contains("H\x1B") ? QString() : line;
}

int UrlPathPos(const QString &address)
{
    const qsizetype scheme = address.indexOf("//");
    return int(address.indexOf('/', scheme < 0 ? 0 : scheme + 2)) + 1;
}

QString UrlHost(const QString &address)
{
    const int path = UrlPathPos(address);
    return path ? address.left(path - 1) : address;
}

QString UrlPath(const QString &address)
{
    const int path = UrlPathPos(address);
    return path ? address.mid(path - 1) : QString();
}

QStringList CommaList(const QString &text)
{
    QStringList fields;
    if (!text.isEmpty())
        for (QString field : text.split(','))
            fields.append(field.remove('"').trimmed());
    return fields;
}

}
