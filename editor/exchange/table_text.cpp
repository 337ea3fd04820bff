#include "table_text.h"

#include "platform/values/foreign_text.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <QRegularExpression>

namespace TableText {

namespace {

const QString rowEnd = "\r\n";

// An inch mark within a cell is an ordinary character. Only at its start would a quote be misread.
QString protectedCell(QString cell)
{
    if (!cell.startsWith(u'"') && !cell.contains(u'\t') && !cell.contains(u'\r') && !cell.contains(u'\n'))
        return cell;
    return u'"' + cell.replace("\"", "\"\"") + u'"';
}

// Reads one cell, and moves on to the Tab or the end of the row behind it. A quoted one may hold Tabs or line ends, but
// never whole rows.
QString nextCell(const QString &text, qsizetype &place)
{
    static const QRegularExpression quoted(R"re( *"((?:[^"\r\n]++|"")*+|(?:[^"\t]++|"")*+)" *(?=\t|\r\n|\z))re");
    const qsizetype start = place;
    while (place < text.size() && text[place] != u'\t' && text[place] != u'\r')
        ++place;
    const QStringView plain = QStringView(text).sliced(start, place - start);
    if (plain.trimmed() == u"\"")
        return "〃";
    if (!plain.trimmed().startsWith(u'"'))
        return plain.toString();
    const auto match =
        quoted.match(text, start, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption);
    if (!match.hasMatch())
        return plain.toString();
    place = match.capturedEnd();
    return match.captured(1).replace("\"\"", "\"").replace(rowEnd, " ").replace(u'\t', u' ');
}

}

QString row(const QStringList &cells)
{
    QStringList texts;
    for (const QString &cell : cells)
        texts += protectedCell(cell);
    return texts.join(u'\t') + rowEnd;
}

QList<QStringList> rows(const QString &text)
{
    QList<QStringList> rows;
    QStringList row;
    for (qsizetype place = 0; place <= text.size(); ++place) {
        const QString cell = ForeignText::ofCell(basQuillon::withoutEnd(nextCell(text, place)));
        row += cell.trimmed().isEmpty() ? QString() : cell; // Many fill theirs with a wide blank.
        if (place == text.size() || text[place] == u'\t')
            continue;
        rows += std::exchange(row, {});
        place += rowEnd.size() - 1;
    }
    if (row.size() > 1) // Some spreadsheets leave their last row unended, and so does whoever selects it in an editor.
        rows += row;
    return rows;
}

qsizetype filledRows(const QString &text)
{
    return std::ranges::count_if(QStringView(text).split(rowEnd),
                                 [](QStringView row) { return !row.trimmed().isEmpty(); });
}

}
