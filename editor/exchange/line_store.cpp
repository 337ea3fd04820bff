#include "line_store.h"

#include "block_text.h"

#include "document/data/attribute_text.h"
#include "shell/core/folders.h"

namespace LineStore {

namespace {

const QString marker = "EX2";
const QString english = " English";
const QString costsOf = " Costs="; // a Right::Kind

// Attributes at their fixed places, with "00" where a document has the link. Without a part mark those of larger files
// end behind the print mode. Old files have none: their lines tell how many lines lie below them.
QString attributeText(const LineBlock &below, Side side, int sizeClass)
{
    constexpr int upToPrintMode = 5;
    const SheetAttributes &it = below.attributes;
    if (sizeClass == 0)
        return QString::number(below.count());
    if (sizeClass <= 10)
        return "00" + AttributeText::write(it, side, sizeClass).mid(2);
    return "00" + AttributeText::header(it, side).left(it.part.isEmpty() ? upToPrintMode : -1);
}

}

QString path()
{
    return folders.ProgPath + "Store.dt";
}

QByteArray write(LineBlock block, int sizeClass)
{
    block.say(UnitWords()); // Whoever reads it knows no others.
    const int first = block.origin.first, last = first + block.count() - 1;
    for (int line = first; LineBlock::Line & each : block.lines) {
        for (const Side side : bothSides)
            LineReferences::loosen(each.side[side], line, first, last);
        ++line;
    }
    QByteArray text;
    BlockText::addLine(text, marker + (block.isEnglish ? english : QString()) +
                                 (block.costsOf ? costsOf + QString::number(block.costsOf) : QString()));
    BlockText::write(text, block, BlockText::Cells::Lines, attributeText, sizeClass);
    return text;
}

LineBlock read(const File &file)
{
    TextItems text{file};
    LineBlock block;
    const QString head = text.item();
    if (head.startsWith(marker))
        BlockText::read(text, BlockText::Cells::Lines, block);
    else
        block = BlockText::readOldLines(text, TextItems::countIn(head));
    text.expectEnd();
    for (int part = 1; part <= block.parts; ++part) // The file does not say their names.
        block.partNames += QString("%1番目の部位").arg(part);
    block.isEnglish = head.contains(english);
    block.costsOf = head.section(costsOf, 1).toInt();
    return block;
}

}
