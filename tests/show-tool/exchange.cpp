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

QJsonValue process(TextItems &text)
{
    if (text.file.atEnd() || text.line() != "[PROCESS]")
        return {};
    QJsonArray lines;
    while (!text.file.atEnd())
        lines += text.line();
    return lines;
}

QJsonObject shownTransfer(TextItems text, bool isOldForm)
{
    const TransferFile file = TransferFile::read(text);
    const BySide<QString> head = file.hUnit.value_or(BySide<QString>());
    // clang-format off
    return {
        {"form", isOldForm ? "old" : "new"},
        {"ex", file.ex},
        {"date", file.cover.issueDate.toString("yyyy/MM/dd")},
        {"total", QJsonArray{generalText(file.Total.estimate), generalText(file.Total.cost)}},
        {"entry", file.cover.entry.codes()},
        {"head", QJsonArray{head.estimate, head.cost}},
        {"face", QJsonArray::fromStringList(file.cover.Face.sliced(1))},
        {"sheet", file.ex == 0 ? sheet(completed(file)) : sheet(file.breakdown)},
        {"process", process(text)},
    };
    // clang-format on
}

QJsonObject shownStore(const File &file, bool isLegacy)
{
    return {{"form", isLegacy ? "legacy" : "EX2"}, {"sheet", sheet(LineStore::read(file))}};
}

}

std::optional<QJsonObject> shownExchange(const QString &path)
{
    const QByteArray bytes = File::content(path);
    const bool isTransfer = bytes.left(21).toUpper() == "QUILLON ESTIMATE DATA", isStore = bytes.startsWith("EX2");
    if (!isTransfer && !isStore && !path.section(u'\\', -1).startsWith("Store", Qt::CaseInsensitive))
        return {};
    QJsonObject shown = damaged;
    tried([&] {
        const File file = File::input(path);
        shown = isTransfer ? shownTransfer({file}, bytes.startsWith("QUILLON")) : shownStore(file, !isStore);
    });
    return shown;
}
