#include "line_store.h"

#include "block_text.h"

#include "shell/core/folders.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

namespace LineStore {

namespace {

constexpr char marker[] = "EX2";

// Attributes at their fixed places, with "00" where a document has the link.
QString attributeText(const LineBlock::Line &line, Side side)
{
    const QString &stored = line.side[side].style;
    const QString &ofEstimate = line.side.estimate.style;
    if (!ofEstimate.isEmpty() && !ofEstimate.startsWith(u'<'))
        return stored.isEmpty() ? stored : "00" + stored.mid(2);
    const LineBlock &below = *line.below;
    const SheetAttributes &it = below.attributes;
    const QString code = "00" + ("//0" + it.decimals[side]).right(3);
    if (side == Side::Cost)
        return code;
    const QString marks = code + (it.cut ? u'1' : u'0') + QString::number(it.print);
    if (!it.isPartHead && below.parts == 0)
        return marks;
    return marks + (it.isPartHead ? u'B' : u'b') + basQuillon::HexPad(2, it.isPartHead ? below.count() : below.parts) +
           QString::number(it.upperUnit);
}

QString linesBelow(const LineBlock::Line &line, Side)
{
    return QString::number(line.below->count());
}

std::optional<LineBlock> readLegacy(TextLines &text)
{
    const auto lines = BlockText::count(text.next().section(u',', 0, 0));
    if (!lines)
        return {};
    LineBlock block;
    while (block.count() < *lines && !text.failed()) {
        LineBlock::Line &line = block.lines.emplace_back();
        for (const auto kind : {DataColumn::Name, DataColumn::Specification, DataColumn::Unit})
            line.setCell(kind, Side::Estimate, text.next());
        for (const Side side : bothSides)
            for (const auto kind : {DataColumn::Quantity, DataColumn::Price})
                line.setCell(kind, side, basQuillon::ToCurrency(text.next()));
    }
    return block;
}

}

QString path()
{
    return folders.ProgPath + "Store.dt";
}

QByteArray write(const LineBlock &block, Origin origin)
{
    QByteArray text;
    BlockText::addLine(text, marker);
    BlockText::write(text, block, BlockText::Cells::Lines, origin == Origin::OldStyle ? linesBelow : attributeText);
    return text;
}

std::optional<LineBlock> read(QByteArrayView bytes)
{
    TextLines text(bytes);
    if (!isLegacy(bytes))
        text.nextBytes();
    auto block = isLegacy(bytes) ? readLegacy(text) : BlockText::read(text, BlockText::Cells::Lines);
    if (text.failed() || text.hasMore())
        return {};
    return block;
}

bool isLegacy(QByteArrayView bytes)
{
    return !bytes.startsWith(marker);
}

}
