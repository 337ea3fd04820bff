#include "attribute_text.h"
#include "clsEstimate.h"

#include <algorithm>
#include <optional>

// What a line says of the sheet below it

SheetAttributes clsEstData::attributesBelow(int line) const
{
    if (!has(line))
        return {};
    const SheetLine &it = this->line(line);
    return father && it.son > 0 ? father->estm(it.son).attributes() : it.below;
}

void clsEstData::changeBelow(int line, const std::function<void(SheetAttributes &)> &change)
{
    if (!has(line))
        return;
    dirty = true;
    if (const int sheet = son(line); father && sheet > 0)
        return change(father->estm(sheet).own);
    SheetAttributes next = at(line).below;
    change(next);
    tellBelow(line, next);
}

void clsEstData::tellBelow(int line, const SheetAttributes &attributes)
{
    const bool isHead = isPartHead(); // All its lines lead to the same sheet.
    for (int each = isHead ? 1 : line; each <= (isHead ? numEnd() : line); ++each)
        at(each).below = attributes;
}

void clsEstData::storeAttributes(int line, Side side, const QString &text, Store store)
{
    SheetAttributes next = attributesBelow(line);
    AttributeText::read(text, side, next);
    const int before = LSec(line);
    if (!AttributeText::isTagged(text) && before && next.block && before != next.block && !mayRelink(store))
        return;
    changeBelow(line, [&](SheetAttributes &it) { it = next; });
}

bool clsEstData::mayRelink(Store store) const
{
    if (!father)
        return true;
    if (store == Store::Raw)
        return father->messages->confirmLoss("データが破損する可能性があります 変更しますか", "変更");
    return father->messages->confirmLoss("変更によりデータが破損する可能性があります。開発会社にご連絡ください。\n"
                                         "連絡がつかない場合は「いいえ」を押してください。\nこのまま続けますか",
                                         "データ");
}

QString clsEstData::Style(int line, Side side) const
{
    return hasSheetBelow(line) ? AttributeText::write(attributesBelow(line), side, format) : QString();
}

void clsEstData::SetStyle(int line, Side side, int block, const QString &text)
{
    if (format <= 10)
        changeBelow(line, [&](SheetAttributes &it) { AttributeText::readHeader(text, side, it); });
    LSec(line, block);
}

int clsEstData::LSec(int line) const
{
    const int sheet = son(line);
    return father && sheet > 0 ? father->estm(sheet).own.block : has(line) ? this->line(line).below.block : 0;
}

void clsEstData::LSec(int line, int block)
{
    const int before = LSec(line);
    const bool isFixed = format > 0 && format <= 10;
    if (isFixed && before && block > 0 && before != block && !mayRelink(Store::Editing))
        return;
    changeBelow(line, [&](SheetAttributes &it) { it.block = std::max(block, 0); });
}

void clsEstData::LPriod(int line, Side side, const QString &code)
{
    changeBelow(line, [&](SheetAttributes &it) { it.decimals[side] = code.rightJustified(3, u'0').right(3); });
}

void clsEstData::LFigure(int line, Side side, int position, QChar figure)
{
    QString code = AttributeText::completed(LPriod(line, side));
    if (position > 0 && position <= code.size())
        LPriod(line, side, code.replace(position - 1, 1, figure));
}

void clsEstData::LBuiNum(int line, int number)
{
    if (number > 0)
        changeBelow(line, [&](SheetAttributes &it) {
            it.part = it.part.isEmpty() ? QString(PartMark::Below) : it.part;
            it.parts = number;
        });
}

QString clsEstData::LUnit(int line, Side side) const
{
    return AttributeText::header(attributesBelow(line), side);
}

void clsEstData::LUnit(int line, Side side, const QString &packed)
{
    changeBelow(line, [&](SheetAttributes &it) { AttributeText::readHeader(packed, side, it); });
}

// What a sheet says of itself

SheetAttributes clsEstData::attributes() const
{
    SheetAttributes it = own;
    it.parts = hBuiNum();
    if (isBelowPartHead() && it.parts == 0) // It was found where no parts are.
        it.part.clear();
    return it;
}

void clsEstData::takeAttributes(const SheetAttributes &from)
{
    const int block = own.block;
    static_cast<SheetAttributes &>(own) = from;
    own.block = block;
    for (QString &code : {std::ref(own.decimals.estimate), std::ref(own.decimals.cost)})
        code = AttributeText::completed(code);
}

QString clsEstData::hUnit(int level, Side side) const
{
    const clsEstData *sheet = above(level);
    if (!sheet)
        return {};
    SheetAttributes it = sheet->attributes();
    if (level == 0 || format <= 10)
        return AttributeText::header(it, side);
    it.block = 0;
    return AttributeText::write(it, Side::Estimate, format);
}

void clsEstData::hUnit(int level, Side side, const QString &text)
{
    clsEstData *sheet = above(level);
    if (!sheet)
        return;
    SheetAttributes it = sheet->own;
    if (AttributeText::isTagged(text))
        AttributeText::read(text, Side::Estimate, it);
    else
        AttributeText::readHeader(text, side, it);
    sheet->takeAttributes(it);
}

// A line's marks stand in the cost side's note, a sign and one character. The first of each sign counts.

namespace {

struct Mark {
    QChar sign;
    QLatin1String values;
};

constexpr Mark marks[] = {
    {u'#', QLatin1String("123456789")}, // "#2" says the line's kind,
    {u'_', QLatin1String("123456789")}, // "_1" that it is left out of subtotals,
    {u'!', QLatin1String("N")},         // "!N" that it has no number.
};
constexpr const Mark &kindMark = marks[0], &leftOutMark = marks[1], &numberMark = marks[2];

std::optional<QChar> valueOf(const QString &note, const Mark &mark)
{
    const qsizetype at = note.indexOf(mark.sign) + 1;
    return at > 0 && at < note.size() && mark.values.contains(note[at]) ? std::optional(note[at]) : std::nullopt;
}

int levelOf(const QString &note, const Mark &mark)
{
    return valueOf(note, mark).value_or(u'0').digitValue();
}

void setLevel(QString &note, const Mark &mark, int level)
{
    const qsizetype at = note.indexOf(mark.sign);
    const QString text = level > 0 ? mark.sign + QString::number(level).left(1) : QString();
    if (at < 0)
        note += text;
    else
        note.replace(at, 2, text);
}

}

QStringList AttributeText::lineMarks()
{
    QStringList all;
    for (const Mark &mark : marks)
        for (const char value : mark.values)
            all += QString(mark.sign) + QLatin1Char(value);
    return all;
}

QString clsEstData::marksIn(const QString &note)
{
    QString found;
    for (const Mark &mark : marks)
        if (const auto value = valueOf(note, mark))
            found += QString(mark.sign) + *value;
    return found;
}

QString clsEstData::withoutMarks(QString note)
{
    for (const Mark &mark : marks)
        if (valueOf(note, mark))
            note.remove(note.indexOf(mark.sign), 2);
    return note;
}

int clsEstData::MidleTotal(int line) const
{
    return has(line) ? levelOf(at(line, Side::Cost).note, kindMark) : 0;
}
int clsEstData::UnCalcLine(int line) const
{
    return has(line) ? levelOf(at(line, Side::Cost).note, leftOutMark) : 0;
}

void clsEstData::MidleTotal(int line, int level)
{
    dirty = true;
    if (has(line))
        setLevel(at(line, Side::Cost).note, kindMark, level);
}

void clsEstData::UnCalcLine(int line, int level)
{
    dirty = true;
    if (has(line))
        setLevel(at(line, Side::Cost).note, leftOutMark, level);
}

bool clsEstData::LNumbering(int line) const
{
    return has(line) && !valueOf(at(line, Side::Cost).note, numberMark);
}

void clsEstData::LNumbering(int line, bool numbered)
{
    dirty = true;
    if (!has(line))
        return;
    QString &note = at(line, Side::Cost).note;
    const qsizetype sign = note.indexOf(numberMark.sign);
    if (!numbered) {
        if (sign < 0)
            note += "!N";
        else
            note.replace(sign + 1, 1, "N");
        return;
    }
    if (sign < 0)
        return;
    qsizetype end = sign + 1;
    if (note.mid(end, 1) == "N")
        ++end;
    else
        while (end < note.size() && note[end].isDigit())
            ++end;
    note.remove(sign + 1, end - sign - 1);
}
