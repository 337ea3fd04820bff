#include "old_file.h"

#include "block_file.h"
#include "records.h"
#include "shell/text/old_data.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int itemsOfOneFile = 50; // More would reach into the sheets.
constexpr int lastSector = 0xFFFF;

// Records never cross the end of a sector.
template<class R> qsizetype offsetOf(int index)
{
    constexpr int perSector = OldFile::sector / sizeof(R);
    return qsizetype(index / perSector) * OldFile::sector + index % perSector * qsizetype(sizeof(R));
}

qsizetype startOf(int sector)
{
    return qsizetype(sector - 1) * OldFile::sector;
}

int secW(int lines)
{
    return (lines + 2) / 3;
}

bool hasSoundReals(const OldLineRecord &line)
{
    return std::ranges::all_of(line.figures, [](const auto &figures) {
        return moneyOfReal(basQuillon::CVSsub(bytesOf(figures.quantity))) &&
               moneyOfReal(basQuillon::CVSsub(bytesOf(figures.price)));
    });
}

OldFile::Item itemOf(const OldItemRecord &record, QByteArrayView data)
{
    const auto estimate = moneyOfReal(basQuillon::CVDsub(bytesOf(record.amount)));
    const auto cost = moneyOfReal(basQuillon::CVDsub(bytesOf(record.cost)));
    OldFile::Item item{.name = bytesOf(record.name),
                       .amount = {estimate.value_or(Money()), cost.value_or(Money())},
                       .lines = {},
                       .isDamaged = !estimate || !cost};
    for (int line = 0; line < record.eon && record.first > 0; line++) {
        const qsizetype at = startOf(record.first) + offsetOf<OldLineRecord>(line);
        if (at + qsizetype(sizeof(OldLineRecord)) > data.size()) {
            item.isDamaged = true;
            break;
        }
        item.lines += data.sliced(at, sizeof(OldLineRecord));
        item.isDamaged = item.isDamaged || !hasSoundReals(recordAt<OldLineRecord>(data, at));
    }
    return item;
}

}

std::optional<Money> moneyOfReal(double real)
{
    return std::abs(real) < 0x1p62 / Money::scale ? std::optional(Money(real)) : std::nullopt;
}

bool OldFile::isOld(QByteArrayView cover)
{
    const auto header = recordIn<EstHeader>(cover);
    return header.mark != EstHeader::usualMark || header.ex == 0;
}

std::optional<OldFile> OldFile::of(const FileImage &image)
{
    const QByteArray &cover = image.cover, &data = image.data ? *image.data : cover;
    const bool isPair = image.data.has_value(), hasOldHeader = recordIn<EstHeader>(cover).mark != EstHeader::usualMark;
    const auto [count, storedEnd] = oldCountsIn(cover);
    if (cover.size() < sector || (hasOldHeader && !recordIn<OldHeader>(cover).isOfClass0()))
        return {};
    if (count > 0 && cover.size() < headSize + offsetOf<OldItemRecord>(count - 1) + qsizetype(sizeof(OldItemRecord)))
        return {};
    if (!isPair && (count > itemsOfOneFile || (hasOldHeader && storedEnd < firstSheetSector)))
        return {};
    if (count == 0 && storedEnd == 0 && data.size() > BlockFile::headSize) // A header was wiped, but not its sheets.
        return {};

    OldFile file{.head = cover.left(headSize).leftJustified(headSize, 0), .items = {}};
    std::vector<std::pair<int, int>> runs;
    for (int index = 0; index < count; index++) {
        const auto record = recordAt<OldItemRecord>(cover, headSize + offsetOf<OldItemRecord>(index));
        Item &item = file.items.emplace_back(itemOf(record, data));
        if (record.first == 0 || record.eon == 0)
            continue;
        const int first = record.first, end = first + secW(record.eon);
        const auto crosses = [&](const auto &run) {
            return run.first != first && run.first < end && first < run.second;
        };
        item.isDamaged = item.isDamaged || std::ranges::any_of(runs, crosses) || (!isPair && first < firstSheetSector);
        runs.emplace_back(first, end);
        if (!item.lines.isEmpty())
            file.secEnd = std::max(file.secEnd, end);
    }
    return file;
}

FileImage OldFile::asPair(int first) const
{
    const int count = int(items.size());
    QByteArray cover = head.leftJustified(headSize, 0, true), data(startOf(first), 0);
    cover.append(qsizetype((count + 4) / 5) * sector, 0);
    for (int index = 0; const Item &item : items) {
        const int lines = int(item.lines.size() / qsizetype(sizeof(OldLineRecord)));
        OldItemRecord record{};
        putBytes(record.name, item.name);
        putBytes(record.cost, basQuillon::MKDsub(item.amount.cost.number()));
        putBytes(record.amount, basQuillon::MKDsub(item.amount.estimate.number()));
        record.eon = quint8(lines);
        record.first = quint16(lines > 0 ? first : 0);
        putRecordAt(cover, headSize + offsetOf<OldItemRecord>(index++), record);

        data.append(qsizetype(secW(lines)) * sector, 0);
        for (int line = 0; line < lines; line++)
            putRecordAt(data, startOf(first) + offsetOf<OldLineRecord>(line),
                        recordAt<OldLineRecord>(item.lines, line * qsizetype(sizeof(OldLineRecord))));
        first += secW(lines);
    }
    if (first > lastSector)
        fail(Err::Overflow);
    auto header = recordIn<EstHeader>(cover);
    header.MidleEnd = quint8(count);
    header.secEnd = quint16(first);
    putRecord(cover, header);
    return {cover, data};
}

QByteArray OldFile::asOneFile() const
{
    const FileImage pair = asPair();
    return pair.cover + pair.data->mid(pair.cover.size());
}
