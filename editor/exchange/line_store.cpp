#include "line_store.h"

#include "block_text.h"

#include "document/data/attribute_text.h"
#include "shell/core/folders.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

namespace LineStore {

namespace {

constexpr char marker[] = "EX2";
const QString english = " English";
const QString costsOf = " Costs="; // a Right::Kind

// Attributes at their fixed places, with "00" where a document has the link. Without a part mark those of larger files
// end behind the print mode.
QString attributeText(const SheetAttributes &it, Side side, int sizeClass)
{
    constexpr int upToPrintMode = 5;
    const QString header = AttributeText::header(it, side);
    const bool isLarge = sizeClass > 10;
    if (isLarge)
        return "00" + (it.part.isEmpty() ? header.left(upToPrintMode) : header);
    return "00" + AttributeText::write(it, side, sizeClass).mid(2);
}

std::optional<LineBlock> readLegacy(TextLines &text)
{
    const auto lines = BlockText::count(text.next().section(u',', 0, 0));
    if (!lines)
        return {};
    LineBlock block;
    while (block.count() < *lines && !text.failed()) {
        auto &[estimate, cost] = block.lines.emplace_back().side;
        for (QString *const cell : {&estimate.name, &estimate.form, &estimate.unit})
            *cell = text.next();
        for (Value *const figure : {&estimate.peace, &estimate.price, &cost.peace, &cost.price})
            *figure = basQuillon::ToCurrency(text.next());
    }
    return block;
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
    const auto attributes = [&](const LineBlock &below, Side side) {
        return sizeClass == 0 ? QString::number(below.count()) : attributeText(below.attributes, side, sizeClass);
    };
    QByteArray text;
    BlockText::addLine(text, marker + (block.isEnglish ? english : QString()) +
                                 (block.costsOf ? costsOf + QString::number(block.costsOf) : QString()));
    BlockText::write(text, block, BlockText::Cells::Lines, attributes);
    return text;
}

std::optional<LineBlock> read(QByteArrayView bytes)
{
    TextLines text(bytes);
    const QString head = isLegacy(bytes) ? QString() : text.next();
    auto block = isLegacy(bytes) ? readLegacy(text) : BlockText::read(text, BlockText::Cells::Lines);
    if (!block || text.failed() || text.hasMore())
        return {};
    for (int part = 1; part <= block->parts; ++part) // The file does not say their names.
        block->partNames += QString("%1番目の部位").arg(part);
    block->isEnglish = head.contains(english);
    block->costsOf = head.section(costsOf, 1).toInt();
    return block;
}

bool isLegacy(QByteArrayView bytes)
{
    return !bytes.startsWith(marker);
}

}
