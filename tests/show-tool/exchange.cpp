#include "exchange.h"

#include "document/file/stored_estimate.h"
#include "editor/exchange/line_store.h"
#include "editor/exchange/transfer_file.h"

#include <QJsonArray>

namespace {

const QJsonObject damaged{{"damage", QJsonArray{"The file is cut off, or one of its counts is false."}}};

QString withoutZero(const QString &text)
{
    return text == "0" ? QString() : text;
}

QJsonArray cells(const LineBlock::Line &line, Side side, int part)
{
    QJsonArray texts;
    for (int number = int(part ? DataColumn::Quantity : DataColumn::Name); number <= int(DataColumn::Note); ++number) {
        const Value cell = line.side[side].cell({DataColumn::Kind(number), part});
        texts += cell.isText() ? cell.text() : withoutZero(cell.text());
    }
    return texts;
}

QJsonArray sheet(const LineBlock &block)
{
    QJsonArray lines;
    for (const LineBlock::Line &line : block.lines) {
        QJsonObject entry{{"est", cells(line, Side::Estimate, 0)}, {"cost", cells(line, Side::Cost, 0)}};
        QJsonArray parts;
        for (int part = 1; part <= block.parts; ++part)
            parts.append(QJsonArray{cells(line, Side::Estimate, part), cells(line, Side::Cost, part)});
        if (!parts.isEmpty())
            entry["parts"] = parts;
        if (line.below && (!block.attributes.isPartHead() || lines.isEmpty())) {
            const SheetAttributes &it = line.below->attributes;
            const auto code = [&](Side side) { return it.decimals[side].isEmpty() ? "//0" : it.decimals[side]; };
            entry["codes"] = QJsonArray{code(Side::Estimate), code(Side::Cost)};
            entry["cut"] = it.cut;
            entry["print"] = it.print;
            entry["upper"] = it.upperUnit;
            entry["mark"] = it.isPartHead() ? "B" : "";
            entry["sub"] = sheet(*line.below);
        }
        lines += entry;
    }
    return lines;
}

// The old layout holds too little to be shown as it is.
LineBlock completed(const TransferFile &file)
{
    StoredEstimate document;
    file.replace(document);
    return *LineBlock::take(document, 0, 1, clsEstData::lastLine);
}

QJsonValue process(TextLines &text)
{
    if (text.next() != "[PROCESS]")
        return {};
    QJsonArray lines;
    while (!text.atEnd())
        lines += text.next();
    return lines;
}

QJsonObject shownTransfer(const QByteArray &bytes)
{
    TextLines text(bytes);
    const auto file = TransferFile::read(text);
    if (!file)
        return damaged;
    const Cover &cover = file->cover;
    const BySide<QString> head = file->hUnit.value_or(BySide<QString>());
    // clang-format off
    return {
        {"form", file->isOldForm ? "old" : "new"},
        {"ex", file->ex},
        {"date", cover.issueDate.toString("yyyy/MM/dd")},
        {"total", QJsonArray{generalText(file->Total.estimate), generalText(file->Total.cost)}},
        {"entry", cover.entry.codes()},
        {"head", QJsonArray{head.estimate, head.cost}},
        {"face", QJsonArray::fromStringList(cover.Face.sliced(1))},
        {"sheet", file->ex == 0 ? sheet(completed(*file)) : sheet(file->breakdown)},
        {"process", process(text)},
    };
    // clang-format on
}

QJsonObject shownStore(const QByteArray &bytes)
{
    const auto block = LineStore::read(bytes);
    if (!block)
        return damaged;
    return {{"form", LineStore::isLegacy(bytes) ? "legacy" : "EX2"}, {"sheet", sheet(*block)}};
}

}

std::optional<QJsonObject> shownExchange(const QString &path)
{
    const QByteArray bytes = File::content(path);
    if (bytes.left(21).toUpper() == "QUILLON ESTIMATE DATA")
        return shownTransfer(bytes);
    if (bytes.startsWith("EX2\r\n") || path.section(u'\\', -1).startsWith("Store", Qt::CaseInsensitive))
        return shownStore(bytes);
    return {};
}
