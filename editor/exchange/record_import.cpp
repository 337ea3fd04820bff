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

QString replaced(const QString &text, const ImportSettings &settings)
{
    const auto pair =
        std::ranges::find_if(settings.replacements, [&](const auto &each) { return Z2A(each.first) == Z2A(text); });
    return pair == settings.replacements.end() ? text : pair->second;
}

// "1-2" belongs to the group "1", and so does "12". A code that begins with a capital letter is taken whole.
QString groupCode(const QStringList &fields, const ImportSettings &settings)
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

QString heading(const QStringList &fields, const ImportSettings &settings)
{
    for (qsizetype index = 0; index < fields.size(); ++index)
        if (isCell(settings.targets[index]) && !fields[index].isEmpty() && !isNumeric(fields[index]))
            return fields[index];
    return {};
}

void complete(SideCells &cells, const QString &unit, const UnitWords &words)
{
    if (!cells.amount || (cells.peace.money() && cells.price.money()))
        return;
    if (!cells.peace.money())
        cells.peace = 1;
    priceByAmount(cells, cells.amount, unit, words);
}

LineBlock::Line DataReadSub(const QStringList &fields, const ImportSettings &settings, const UnitWords &words)
{
    LineBlock::Line line;
    for (qsizetype index = 0; index < fields.size(); ++index) {
        const Target target = settings.targets[index];
        if (!isCell(target))
            continue;
        const Side side = target < Target::CostName ? Side::Estimate : Side::Cost;
        const Target first = side == Side::Cost ? Target::CostName : Target::Name;
        const DataColumn column = DataColumn::ofNumber(int(target) - int(first));
        const QString &field = fields[index], before = line.side[side].cell(column).text();
        if (column.kind >= DataColumn::Quantity && column.kind <= DataColumn::Amount)
            line.setCell(column, side,
                         settings.decimals ? RoundDec(ToCurrency(field), *settings.decimals) : ToCurrency(field));
        else
            line.setCell(column, side,
                         replaced(column == DataColumn::Unit ? field.trimmed()
                                  : before.isEmpty()         ? field
                                                             : withoutEnd(before + u' ' + field),
                                  settings));
    }
    auto &[estimate, cost] = line.side;
    complete(estimate, estimate.unit, words);
    complete(cost, cost.unit.isEmpty() ? estimate.unit : cost.unit, words);
    if (settings.copyQuantity && !cost.peace.money())
        cost.peace = estimate.peace;
    if (settings.copyPrice && !cost.price.money())
        cost.price = estimate.price;
    return line;
}

void DataReadPush(LineBlock &block, const QStringList &fields, const ImportSettings &settings,
                  const SheetAttributes &ofGroups)
{
    std::vector<LineBlock::Line> *lines = &block.lines;
    if (const QString code = groupCode(fields, settings); !code.isEmpty()) {
        auto group = std::ranges::find_if(
            *lines, [&](const LineBlock::Line &line) { return line.below && line.side.estimate.name == code; });
        if (group == lines->end()) {
            group = lines->emplace(group);
            group->side = {{.name = code, .unit = block.words.lumpSum, .peace = 1}, {.peace = 1}};
            group->below = std::make_unique<LineBlock>(LineBlock{.attributes = ofGroups});
            if (isDigit(code[0]) || code.size() == 1)
                group->side.estimate.form = heading(fields, settings);
            if (!group->side.estimate.form.isEmpty())
                return;
        }
        lines = &group->below->lines;
    }
    lines->push_back(DataReadSub(fields, settings, block.words));
}

}

std::optional<LineBlock> importedLines(QByteArrayView text, const ImportSettings &settings, const DocumentFlags &flags,
                                       const SheetAttributes &ofGroups, const ImportProgress &goesOn)
{
    static const QRegularExpression control(R"([\x00-\x1F])");
    LineBlock block{.words = flags.words(), .isEnglish = flags.mEnglish};
    if (text.endsWith(endOfFile))
        text.chop(1);
    QList<QByteArray> records = text.toByteArray().replace("\r\n", "\n").replace('\r', '\n').split('\n');
    if (records.last().isEmpty())
        records.removeLast();
    for (qsizetype record = settings.headingLines; record < records.size(); ++record) {
        const int read = int(record) - settings.headingLines;
        if (read % recordsBetweenReports == 0 && !goesOn(block.count() + 1, read + 1))
            return {};
        QStringList fields(settings.targets.size());
        CsvSplit(Sjis::decode(records[record]), int(settings.split), settings.widths, fields);
        DataReadPush(block, fields.replaceInStrings(control, "."), settings, ofGroups);
    }

    // Where the names are mere numbers, the specifications are what the lines are called.
    const QString first = block.lines.empty() ? QString() : block.lines.front().side.estimate.name;
    const bool areNumbers = isNumeric(first) || first.size() == 1;
    for (LineBlock::Line &line : block.lines) {
        SideCells &cells = line.side.estimate;
        if (areNumbers && !cells.form.isEmpty())
            cells.name = std::exchange(cells.form, {});
        if (line.below)
            cells.name = replaced(cells.name, settings);
    }
    return block;
}
