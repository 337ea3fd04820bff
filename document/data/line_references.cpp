#include "line_references.h"

#include "clsEstData.h"

#include <functional>
#include <QRegularExpression>

namespace LineReferences {

namespace {

const QChar rackMark = u'#';

// Where lines were before a change, and what the change has made of their names.
struct Change {
    std::function<int(int line)> origin;
    std::function<QString(int line, bool isRelative, int from)> name;
    std::function<QString(const QString &inRack, int from)> rackName;
};

QString nameOf(int line, bool isRelative, int from)
{
    const QString distance = QString::number(line - from);
    return !isRelative ? QString::number(line) : distance.startsWith(u'-') ? distance : u'+' + distance;
}

QString followed(const QString &formula, int line, const Change &change)
{
    static const QRegularExpression call(R"(RL\( *([-+]?\d+|#[-+]?\d*) *(?=[,)]|$))",
                                         QRegularExpression::CaseInsensitiveOption);
    QString result;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : call.globalMatch(formula)) {
        const QString old = match.captured(1);
        const bool isRelative = old[0] == u'-' || old[0] == u'+';
        const int target = old.toInt() + (isRelative ? change.origin(line) : 0);
        result += formula.sliced(done, match.capturedStart(1) - done);
        result += old[0] == rackMark ? change.rackName(old, line)
                  : target < 1       ? old
                                     : change.name(target, isRelative, line);
        done = match.capturedEnd(1);
    }
    return result + formula.sliced(done);
}

void follow(clsEstData &sheet, int first, int last, const Change &change)
{
    const auto cell = [&](int line, Side side, DataColumn column, const QString &text) {
        if (!text.startsWith(u'='))
            return;
        if (const QString now = followed(text, line, change); now != text)
            sheet.raw().setData(line, column, side, now);
    };
    const auto figures = [&](int line, Side side, const auto &cells, int part) {
        if (cells.peace.isText())
            cell(line, side, {DataColumn::Quantity, part}, cells.peace.text());
        if (cells.price.isText())
            cell(line, side, {DataColumn::Price, part}, cells.price.text());
        cell(line, side, {DataColumn::Note, part}, cells.note);
    };
    for (int line = 1; line <= sheet.numEnd(); ++line)
        for (const Side side : bothSides) {
            if (line >= first && line <= last)
                continue;
            const SideCells &cells = sheet.line(line).side[side];
            figures(line, side, cells, 0);
            for (size_t part = 0; part < cells.parts.size(); ++part)
                figures(line, side, cells.parts[part], int(part) + 1);
        }
}

}

void inserted(clsEstData &sheet, int first, int count)
{
    follow(sheet, first, first + count - 1,
           {.origin = [=](int line) { return line < first ? line : line - count; },
            .name = [=](int line, bool isRelative,
                        int from) { return nameOf(line < first ? line : line + count, isRelative, from); },
            .rackName = [](const QString &inRack, int) { return inRack; }});
}

void removed(clsEstData &sheet, int first, int count)
{
    follow(sheet, 0, 0,
           {.origin = [=](int line) { return line < first ? line : line + count; },
            .name =
                [=](int line, bool isRelative, int from) {
                    if (line >= first && line < first + count)
                        return rackMark + nameOf(line - first + 1, isRelative, 0);
                    return nameOf(line < first ? line : line - count, isRelative, from);
                },
            .rackName = [](const QString &, int) { return QString(rackMark); }}); // What was there before is lost now.
}

void restored(clsEstData &sheet, int first, int count)
{
    inserted(sheet, first, count);
    follow(sheet, first, first + count - 1,
           {.origin = [](int line) { return line; },
            .name = nameOf,
            .rackName =
                [=](const QString &inRack, int from) {
                    const int place = inRack.sliced(1).toInt();
                    return place < 1 || place > count ? inRack : nameOf(first + place - 1, inRack[1] == u'+', from);
                }});
}

bool readRemoved(clsEstData &sheet)
{
    bool found = false;
    follow(sheet, 0, 0,
           {.origin = [](int line) { return line; },
            .name = nameOf,
            .rackName =
                [&](const QString &inRack, int) {
                    found = found || inRack.size() > 1;
                    return inRack;
                }});
    return found;
}

}
