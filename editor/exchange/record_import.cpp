#include "record_import.h"

#include "document/data/flags.h"
#include "platform/values/sjis.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <QRegularExpression>

using namespace basQuillon;
using Target = ImportSettings::Target;

namespace {

constexpr char endOfFile = 0x1A;
constexpr int recordsBetweenReports = 200;

bool isCell(Target target)
{
    return target != Target::Nowhere && target < Target::Group;
}

Side sideOf(Target target)
{
    return target < Target::CostName ? Side::Estimate : Side::Cost;
}

DataColumn columnOf(Target target)
{
    return DataColumn::ofNumber(int(target) - int(sideOf(target) == Side::Cost ? Target::CostName : Target::Name));
}

QString printable(QString field)
{
    static const QRegularExpression control(R"([\x00-\x1F])");
    return field.replace(control, ".");
}

}

RecordImport::RecordImport(const ImportSettings &wanted, const DocumentFlags &ofDocument, SheetAttributes ofGroups)
    : settings(wanted), flags(ofDocument), attributes(std::move(ofGroups)),
      isGrouped(std::ranges::any_of(wanted.targets, [](Target target) { return target >= Target::Group; }))
{}

std::optional<LineBlock> RecordImport::read(QByteArrayView text)
{
    block.words = flags.words();
    block.isEnglish = flags.mEnglish;
    if (text.endsWith(endOfFile))
        text.chop(1);
    QList<QByteArray> records = text.toByteArray().replace("\r\n", "\n").replace('\r', '\n').split('\n');
    if (records.last().isEmpty())
        records.removeLast();
    for (qsizetype record = settings.headingLines; record < records.size(); ++record) {
        const int read = int(record) - settings.headingLines;
        if (progress && read % recordsBetweenReports == 0 && !progress(block.count() + 1, read + 1))
            return {};
        Fields fields(settings.targets.size());
        CsvSplit(Sjis::decode(records[record]), int(settings.split), settings.widths, fields);
        DataReadPush(fields);
    }
    nameByHeadings();
    for (LineBlock::Line &line : block.lines)
        if (isGrouped)
            line.side.estimate.name = replaced(line.side.estimate.name);
    return std::exchange(block, {});
}

void RecordImport::DataReadPush(const Fields &fields)
{
    const QString code = groupCode(fields);
    if (code.isEmpty()) {
        block.lines.push_back(DataReadSub(fields));
        return;
    }
    const auto known = std::ranges::find_if(
        block.lines, [&](const LineBlock::Line &line) { return line.below && line.side.estimate.name == code; });
    if (known != block.lines.end()) {
        known->below->lines.push_back(DataReadSub(fields));
        return;
    }
    LineBlock::Line &group = block.lines.emplace_back();
    group.side.estimate = {.name = code, .unit = flags.SetUnit, .peace = 1};
    group.side.cost = {.unit = costUnit(flags.SetUnit), .peace = 1};
    group.below = std::make_unique<LineBlock>(LineBlock{.attributes = attributes});
    if (isDigit(code[0]) || code.size() == 1)
        group.side.estimate.form = heading(fields);
    if (group.side.estimate.form.isEmpty())
        group.below->lines.push_back(DataReadSub(fields));
}

LineBlock::Line RecordImport::DataReadSub(const Fields &fields) const
{
    LineBlock::Line line;
    BySide<Money> amounts;
    for (qsizetype index = 0; index < fields.size(); ++index) {
        const Target target = settings.targets[index];
        if (!isCell(target))
            continue;
        const DataColumn column = columnOf(target);
        const Side side = sideOf(target);
        const QString field = printable(fields[index]);
        if (column.kind < DataColumn::Quantity || column == DataColumn::Note) {
            storeText(line, column, side, field);
            continue;
        }
        const Money number = settings.decimals ? RoundDec(ToCurrency(field), *settings.decimals) : ToCurrency(field);
        if (column == DataColumn::Amount)
            amounts[side] = number;
        else
            line.setCell(column, side, number);
    }
    complete(line, amounts);
    return line;
}

void RecordImport::storeText(LineBlock::Line &line, DataColumn column, Side side, const QString &field) const
{
    const QString before = line.side[side].cell(column).text();
    line.setCell(column, side,
                 replaced(column == DataColumn::Unit ? field.trimmed()
                          : before.isEmpty()         ? withoutEnd(field)
                                                     : withoutEnd(before + u' ' + field)));
}

QString RecordImport::replaced(const QString &text) const
{
    const auto pair =
        std::ranges::find_if(settings.replacements, [&](const auto &each) { return Z2A(each.first) == Z2A(text); });
    return pair == settings.replacements.end() ? text : pair->second;
}

void RecordImport::complete(LineBlock::Line &line, const BySide<Money> &amounts) const
{
    auto &[estimate, cost] = line.side;
    for (const Side side : bothSides) {
        SideCells &cells = line.side[side];
        if (!amounts[side] || (cells.peace.money() && cells.price.money()))
            continue;
        if (!cells.peace.money())
            cells.peace = 1;
        priceByAmount(cells, amounts[side], cells.unit.isEmpty() ? estimate.unit : cells.unit, flags.words());
    }
    if (settings.copyUnit && cost.unit.isEmpty() && !estimate.unit.isEmpty())
        cost.unit = costUnit(estimate.unit);
    if (settings.copyQuantity && !cost.peace.money())
        cost.peace = estimate.peace;
    if (settings.copyPrice && !cost.price.money())
        cost.price = estimate.price;
}

// "1-2" belongs to the group "1", and so does "12". A code that begins with a capital letter is taken whole.
QString RecordImport::groupCode(const Fields &fields) const
{
    QString code;
    for (qsizetype index = 0; index < fields.size(); ++index)
        if (settings.targets[index] == Target::Group && fields[index] != code)
            code += fields[index];
    if (code.isEmpty() || (code[0] >= u'A' && code[0] <= u'Z'))
        return code;
    if (isDigit(code[0]) && code.contains(u'-'))
        code.truncate(code.lastIndexOf(u'-'));
    return code.first(std::find_if(code.cbegin() + 1, code.cend(), isDigit) - code.cbegin());
}

QString RecordImport::heading(const Fields &fields) const
{
    for (qsizetype index = 0; index < fields.size(); ++index)
        if (isCell(settings.targets[index]) && !fields[index].isEmpty() && !isNumeric(fields[index]))
            return printable(fields[index]);
    return {};
}

QString RecordImport::costUnit(const QString &unit) const
{
    return flags.IsSameUnit() ? flags.SameUnit : unit;
}

// Where the names are mere numbers, the specifications are what the lines are called.
void RecordImport::nameByHeadings()
{
    const QString first = block.lines.empty() ? QString() : block.lines.front().side.estimate.name;
    if (!isNumeric(first) && first.size() != 1)
        return;
    for (LineBlock::Line &line : block.lines)
        if (SideCells &cells = line.side.estimate; !cells.form.isEmpty())
            cells.name = std::exchange(cells.form, {});
}
