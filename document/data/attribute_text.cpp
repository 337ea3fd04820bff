#include "attribute_text.h"

#include "shell/text/number_format.h"

#include <algorithm>

namespace {

constexpr int blockDigits = 2;

QString hex(int number, int digits)
{
    return hexText(number).rightJustified(digits, u'0').right(digits);
}

int unhex(const QString &text)
{
    return std::max(QString(text).remove(u' ').toInt(nullptr, 16), 0);
}

int digits(const QString &text)
{
    return basQuillon::ToInteger(text);
}

struct Tag {
    QString name, value;
};

// Names count in either case. Only that of the part mark tells by it what the sheet is.
Tag tagOf(const QString &text, const QString &name)
{
    const qsizetype at = text.indexOf(u'<' + name + u'=', 0, Qt::CaseInsensitive);
    if (at < 0)
        return {};
    const qsizetype value = at + name.size() + 2, next = text.indexOf(u'<', value);
    return {text.mid(at + 1, name.size()), text.mid(value, next < 0 ? -1 : next - value)};
}

void readTags(const QString &text, SheetAttributes &into)
{
    const Tag part = tagOf(text, "B");
    into = {.block = digits(tagOf(text, "S").value),
            .decimals = {tagOf(text, "P1").value, tagOf(text, "P2").value},
            .cut = digits(tagOf(text, "C").value) != 0,
            .print = digits(tagOf(text, "R").value),
            .upperUnit = digits(tagOf(text, "U").value),
            .part = part.name,
            .parts = digits(part.value)};
}

// Each tag keeps its place in the text, and those that only a newer version knows stay as they are.
QString tags(const SheetAttributes &it, QString text = {})
{
    const auto put = [&](const QString &name, const QString &value) {
        const qsizetype found = text.indexOf(u'<' + name + u'=', 0, Qt::CaseInsensitive);
        const qsizetype at = found < 0 ? text.size() : found, next = text.indexOf(u'<', at + 1);
        text.replace(at, (next < 0 ? text.size() : next) - at,
                     value.isEmpty() ? QString() : u'<' + name + u'=' + value);
    };
    const auto number = [](int value) { return value > 0 ? QString::number(value) : QString(); };
    put("S", number(it.block));
    put("P1", it.decimals.estimate);
    put("P2", it.decimals.cost);
    put("C", number(it.cut));
    put("R", number(it.print));
    put(it.part.isEmpty() ? "B" : it.part, it.part.isEmpty() ? QString() : QString::number(it.parts));
    put("U", number(it.upperUnit));
    return text;
}

// Nothing follows the decimals of a sheet that is like any other.
QString fixed(const SheetAttributes &it, Side side)
{
    const QString code = it.decimals[side].isEmpty() ? QString() : AttributeText::completed(it.decimals[side]);
    if (side == Side::Cost)
        return code.isEmpty() ? code : "  " + code;
    const QString text = hex(it.block, blockDigits) + code;
    const bool isUsual = !it.cut && it.print == 0 && it.part.isEmpty() && it.upperUnit == 0;
    return isUsual ? text : hex(it.block, blockDigits) + AttributeText::header(it, side);
}

}

bool SheetAttributes::saysSameAs(const SheetAttributes &other) const
{
    const auto said = [](SheetAttributes it) {
        it.decimals = {AttributeText::completed(it.decimals.estimate), AttributeText::completed(it.decimals.cost)};
        return tags(it);
    };
    return said(*this) == said(other);
}

namespace AttributeText {

bool isTagged(const QString &text)
{
    return text.startsWith(u'<');
}

void read(const QString &text, Side side, SheetAttributes &into)
{
    if (isTagged(text)) {
        readTags(text, into);
    }
    else if (side == Side::Cost && isTagged(into.spelling.estimate)) {
        return; // What an older form has left here is told by the tags.
    }
    else {
        readHeader(text.mid(blockDigits), side, into);
        if (side == Side::Estimate)
            into.block = unhex(text.left(blockDigits));
    }
    into.spelling[side] = text;
}

QString write(const SheetAttributes &it, Side side, int sizeClass)
{
    const bool wantsTags = sizeClass > 10;
    if (const BySide<QString> &found = it.spelling;
        isTagged(found.estimate) == wantsTags && found != BySide<QString>()) {
        SheetAttributes before;
        for (const Side each : bothSides)
            read(found[each], each, before);
        if (before.saysSameAs(it))
            return found[side];
    }
    if (wantsTags)
        return side == Side::Cost               ? QString()
               : isTagged(it.spelling.estimate) ? tags(it, it.spelling.estimate)
                                                : tags(it);
    return fixed(it, side);
}

void readHeader(const QString &text, Side side, SheetAttributes &into)
{
    into.decimals[side] = text.left(3);
    if (side == Side::Cost)
        return;
    into.cut = text.mid(3, 1) == "1";
    into.print = digits(text.mid(4, 1));
    const QString part = text.mid(5, 1);
    into.part = part == PartMark::Head || part == PartMark::Below ? part : QString();
    into.parts = unhex(text.mid(6, 2));
    into.upperUnit = digits(text.mid(8, 1));
}

QString header(const SheetAttributes &it, Side side)
{
    const QString code = completed(it.decimals[side]);
    if (side == Side::Cost)
        return code;
    return code + (it.cut ? u'1' : u'0') + QString::number(it.print).right(1) + (u' ' + it.part).right(1) +
           hex(it.parts, 2) + QString::number(it.upperUnit).right(1);
}

QString completed(const QString &decimals)
{
    return ("//0" + decimals).right(3);
}

}
