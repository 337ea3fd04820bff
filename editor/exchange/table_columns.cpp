#include "table_columns.h"

#include "written_figure.h"

#include "document/data/unit_words.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>
#include <set>

namespace {

using Kind = DataColumn::Kind;
using Columns = std::vector<int>;
using Figures = std::array<int, 3>; // quantity, price and amount

constexpr int none = -1;

QString plainHeading(const QString &cell)
{
    static const QRegularExpression remark("（[^）]*）?|　");
    return basQuillon::A2Z(cell).remove(remark); // "金　額（円）"
}

bool isSum(const QString &heading)
{
    static const QRegularExpression sum("^[小合総]?計$");
    return plainHeading(heading).contains(sum);
}

std::optional<Kind> kindOf(const QString &heading)
{
    static const std::pair<std::optional<Kind>, QRegularExpression> kinds[] = {
        {std::nullopt, QRegularExpression("当た?り|坪|㎡")}, // prices of one unit
        {Kind::Unit, QRegularExpression("単位$")},
        {Kind::Quantity, QRegularExpression("(?:数量|員数|[個台枚本人]数)$|^数$")},
        {Kind::Price, QRegularExpression("単価$|^＠$")},
        {Kind::Amount,
         QRegularExpression("(?:金額|見積額|(?<!御)見積|予算|価格|[合売]価|工事費|出来高|^税抜|^[小合総]?計)$")},
        {Kind::Name, QRegularExpression("名称|品[名目]|項目|工種|種別|細[別目]|[科費種]目|工事区分|工事名")},
        {Kind::Specification, QRegularExpression("内容|規格|仕様|形状|寸法")},
        {Kind::Note, QRegularExpression("備考")}};
    const QString plain = plainHeading(heading);
    const auto named = std::ranges::find_if(kinds, [&](const auto &it) { return plain.contains(it.second); });
    return named == std::end(kinds) ? std::nullopt : named->first;
}

bool isFigure(std::optional<Kind> kind)
{
    return kind >= Kind::Quantity && kind <= Kind::Amount;
}

bool isText(const QString &cell)
{
    return !cell.isEmpty() && !figureIn(cell);
}

// Flats may be called 101 and 102.
bool hasFigures(const QStringList &cells)
{
    static const QRegularExpression flat(R"(^\d{3,4}$)");
    return std::ranges::any_of(cells, [](const QString &it) { return figureIn(it) && !it.contains(flat); });
}

bool areHeadings(const QList<QStringList> &rows, qsizetype at, bool areFirst)
{
    const QStringList &cells = rows[at];
    if (hasFigures(cells) || namedFigures(cells) != 1 || !areFirst)
        return !hasFigures(cells) && namedFigures(cells) > 1;
    const auto below = std::find_if(rows.begin() + at + 1, rows.end(), [](const QStringList &row) {
        return std::ranges::any_of(row, [](const QString &it) { return figureIn(it).has_value(); });
    });
    const auto isAboveFigure = [&](const QString &cell) {
        return isFigure(kindOf(cell)) && figureIn(below->value(&cell - cells.data()));
    };
    return below != rows.end() && std::ranges::any_of(cells, isAboveFigure);
}

// The second of two rows of headings divides the figures that the first has named.
bool isDivision(const QStringList &headings, const QStringList &cells)
{
    int filled = 0;
    for (qsizetype at = 0; at < cells.size(); ++at) {
        const auto kind = kindOf(headings.value(at));
        if (!cells[at].isEmpty() && kind && !isFigure(kind))
            return false;
        filled += !cells[at].isEmpty();
    }
    return !hasFigures(cells) && (filled > 1 || namedFigures(cells) > 0);
}

// "101号室", "１０１号室 数量" and "数量（101号室）" name a part, and perhaps the figure.
QString partIn(const QString &heading)
{
    static const QRegularExpression others("(?:数量|員数|単価|金額)(?:（(?:円|税.)）)?|[　（）]");
    return basQuillon::A2Z(heading).remove(others);
}

std::vector<TableColumn> columnsBelow(const QStringList &titles, const QStringList &headings, const QStringList &parts)
{
    const bool isDivided = namedFigures(titles) > 1;
    const auto names = [all = titles + headings](Kind kind) {
        return std::ranges::find(all, std::optional(kind), kindOf) != all.end();
    };
    std::vector<TableColumn> columns;
    QString title;
    for (qsizetype at = 0; at < std::max(titles.size(), headings.size()); ++at) {
        const QString upper = titles.value(at), lower = headings.value(at);
        title = upper.isEmpty() ? title : upper; // It holds until the next one.
        TableColumn column{.heading = lower.isEmpty() ? upper : (title + ' ' + lower).trimmed(),
                           .kind = kindOf(lower.isEmpty() ? upper : lower)};
        if (isDivided && !lower.isEmpty() && (!column.kind || isSum(lower)) && isFigure(kindOf(title)))
            column.kind = kindOf(title);
        else if (column.heading.isEmpty() && at > 0 && columns.back().kind == Kind::Quantity && !names(Kind::Unit))
            column.kind = Kind::Unit; // One heading stands above both.
        else if (isSum(lower) && names(Kind::Unit) && names(Kind::Price) && !names(Kind::Quantity))
            column.kind = Kind::Quantity; // that of all floors or flats
        const Kind figure = isFigure(column.kind) ? *column.kind : names(Kind::Unit) ? Kind::Quantity : Kind::Amount;
        for (int part = 1; part <= parts.size() && column.part == 0; ++part) {
            const QString name = partIn(parts[part - 1]);
            const auto isTaken = [&](const TableColumn &it) { return it.part == part && it.kind == figure; };
            if (!name.isEmpty() && (name == partIn(lower) || name == partIn(column.heading)) &&
                std::ranges::none_of(columns, isTaken)) { // The next one may have the same name.
                column.part = part;
                column.kind = figure;
            }
        }
        columns.push_back(column);
    }
    return columns;
}

// What a column holds
struct Held {
    std::vector<double> numbers; // also those of "12㎡" and "一式"; 0: none
    double sum = 0;
    int figures = 0, texts = 0, units = 0, lumpSums = 0;

    bool areFigures() const { return figures > 0 && figures >= texts; }
    bool areUnitsOf(const Held &counted) const // 式 counts once.
    {
        return units > 0 && units == texts && (lumpSums < units || counted.sum == counted.figures);
    }
};

std::vector<Held> heldBy(const QList<QStringList> &rows, size_t width)
{
    constexpr qsizetype longestUnit = 4;
    std::vector<Held> columns(width);
    for (const QStringList &row : rows)
        for (size_t at = 0; at < width; ++at) {
            const QString cell = row.value(qsizetype(at));
            const auto counted = isText(cell) ? countedUnitIn(cell) : std::nullopt;
            const bool isFormula = cell.startsWith(u'=');
            Held &held = columns[at];
            held.numbers.push_back(figureIn(counted ? counted->quantity : cell).value_or(Money()).number());
            held.sum += held.numbers.back();
            held.figures += held.numbers.back() != 0 || isFormula;
            held.texts += isText(cell);
            held.lumpSums += cell == UnitWords().lumpSum;
            held.units += isText(cell) && !counted && !isFormula && cell.size() <= longestUnit;
        }
    return columns;
}

// Where quantity × price is the amount in most rows. If it could be the other way round, the prices are the higher
// figures.
Figures productIn(const std::vector<Held> &held, const Columns &quantities, const Columns &prices,
                  const Columns &amounts)
{
    Figures product{none, none, none};
    std::pair most(1, false);
    for (const int amount : amounts)
        for (const int quantity : quantities)
            for (const int price : prices) {
                const Held &numbers = held[size_t(quantity)], &costs = held[size_t(price)],
                           &sums = held[size_t(amount)];
                int right = 0, complete = 0;
                for (size_t row = 0;
                     row < sums.numbers.size() && quantity != price && quantity != amount && price != amount; ++row)
                    if (const double worth = numbers.numbers[row] * costs.numbers[row], sum = sums.numbers[row];
                        worth != 0 && sum != 0) {
                        ++complete;
                        right += std::abs(worth - sum) < 1;
                    }
                const std::pair reached(right, numbers.sum < costs.sum);
                if (2 * right > complete && reached >= most) {
                    most = reached;
                    product = {quantity, price, amount};
                }
            }
    return product;
}

TableColumns wayWith(std::vector<TableColumn> columns, const std::vector<Held> &held, const Figures &figures)
{
    static const QRegularExpression money("[価率比額円％]");
    const int quantity = figures[0], last = *std::ranges::max_element(figures);
    const bool haveSizes = quantity != none && !isSum(columns[size_t(quantity)].heading); // and no floors
    for (int at = 0; at < int(columns.size()); ++at) {
        TableColumn &column = columns[size_t(at)];
        const bool isSize = haveSizes && at < quantity && !plainHeading(column.heading).contains(money);
        if (column.part == 0 && isFigure(column.kind))
            column.kind.reset();
        else if (!column.kind && (isSize || !held[size_t(at)].areFigures()))
            column.kind = at < last || last == none ? Kind::Specification : Kind::Note;
    }
    for (size_t each = 0; each < figures.size(); ++each)
        if (figures[each] != none)
            columns[size_t(figures[each])].kind = Kind(size_t(Kind::Quantity) + each);
    return {std::move(columns)};
}

void findWaysByHeadings(TableSection &section, const std::vector<TableColumn> &columns, const std::vector<Held> &held)
{
    const auto columnsOf = [&](std::optional<Kind> kind) {
        Columns empty, filled;
        for (int at = 0; at < int(columns.size()); ++at)
            if (columns[size_t(at)].kind == kind && columns[size_t(at)].part == 0)
                (held[size_t(at)].figures > 0 ? filled : empty).push_back(at);
        return filled.empty() && !empty.empty() ? Columns{empty.front()} : filled;
    };
    const auto isOfAll = [&](int at) { return isSum(columns[size_t(at)].heading); };
    const auto isPlain = [&](int at) { return isOfAll(at) || plainHeading(columns[size_t(at)].heading) == "金額"; };
    const auto only = [](const Columns &all) { return all.size() == 1 ? all.front() : none; };
    const auto orNone = [](const Columns &all) { return all.empty() ? Columns{none} : all; };

    const Columns quantities = columnsOf(Kind::Quantity), prices = columnsOf(Kind::Price), others = columnsOf({});
    Columns amounts = columnsOf(Kind::Amount);
    if (amounts.size() > 2 && std::ranges::count_if(amounts, isPlain) == 1)
        amounts = {*std::ranges::find_if(amounts, isPlain)}; // It is the sum of the others.
    else if (!std::ranges::all_of(amounts, isOfAll))
        std::erase_if(amounts, isOfAll);

    for (const int amount : amounts) {
        const Figures product = productIn(held, quantities.empty() ? others : quantities, // "人工" and "日当"
                                          prices.empty() ? others : prices, {amount});
        const Figures figures = product[0] == none ? Figures{only(quantities), only(prices), amount} : product;
        section.ways.push_back(wayWith(columns, held, figures));
        section.ways.back().name = columns[size_t(amount)].heading;
    }
    for (const int price : orNone(prices))
        for (const int quantity : orNone(quantities))
            if (amounts.empty()) {
                section.ways.push_back(wayWith(columns, held, {quantity, price, none}));
                section.ways.back().name = (prices.size() > 1 ? columns[size_t(price)].heading + ' ' : QString()) +
                                           (quantities.size() > 1 ? columns[size_t(quantity)].heading : QString());
            }
    section.question = QString("%1の列が%2つあります。どちらを入れますか。")
                           .arg(!amounts.empty()    ? "金額"
                                : prices.size() > 1 ? "単価"
                                                    : "数量")
                           .arg(section.ways.size());
}

// In the order of this program, unless the figures stand elsewhere
void findWaysByFigures(TableSection &section, const std::vector<Held> &held)
{
    static constexpr std::array ours{Kind::Name,  Kind::Specification, Kind::Unit, Kind::Quantity,
                                     Kind::Price, Kind::Amount,        Kind::Note};
    const bool isWide = held.size() == ours.size() || held.size() + 1 == ours.size();
    std::vector<TableColumn> columns(std::max(held.size(), ours.size()));
    const int name = int(std::ranges::find_if(held, [](const Held &it) { return it.texts > 0; }) - held.begin());
    Columns figures;
    for (int at = name + 1; at < int(held.size()); ++at)
        if (held[size_t(at)].areFigures())
            figures.push_back(at);
    const Figures product = productIn(held, figures, figures, figures);
    const bool isProduct = product[0] != none;
    const auto isInPlace = [&](int lone) {
        return lone == 5 || (lone > 2 && lone < 5 && held[2].areUnitsOf(held[size_t(lone)]));
    };
    if (figures.empty() ||
        (isWide && (isProduct ? product[1] == 4 && product[2] == 5 : figures.size() > 1 || isInPlace(figures[0])))) {
        for (size_t at = 0; at < ours.size(); ++at)
            columns[at].kind = ours[at];
        if (!figures.empty() && figures.front() == 2)
            std::swap(columns[2], columns[3]);
        section.ways.push_back({.columns = columns, .isOurs = true, .isSure = isProduct || held.size() == ours.size()});
        return;
    }
    const int first = isProduct ? product[0] : figures.front(), last = figures.back();
    columns[size_t(name)].kind = Kind::Name;
    int unit = none;
    for (const int at : {first - 1, first + 1})
        if (at > name && at < int(held.size()) && held[size_t(at)].areUnitsOf(held[size_t(first)]))
            unit = at;
    if (unit != none)
        columns[size_t(unit)].kind = Kind::Unit;
    const auto add = [&](const Figures &way, const QString &called) {
        section.ways.push_back(wayWith(columns, held, way));
        section.ways.back().name = called;
        section.ways.back().isSure = isProduct;
        std::fill_n(section.ways.back().columns.begin(), name, TableColumn()); // They only number the rows.
    };
    section.question = "見出しがありません。最後の列はどちらですか。";
    if (isProduct) {
        add(product, {});
    }
    else if (figures.size() > 1) {
        add({first, last, none}, "単価");
        add({first, none, last}, "金額");
    }
    else if (unit != none) {
        add({first, none, none}, {});
    }
    else {
        add({none, none, first}, "金額");
        if (isWide && first == 3)
            add({first, none, none}, "数量");
        if (isWide && first == 4)
            add({none, first, none}, "単価");
    }
}

void findWays(TableSection &section, const QStringList &parts)
{
    static const QRegularExpression numbering("^(?:No|№)|(?:番号|コード)$", QRegularExpression::CaseInsensitiveOption),
        japanese(R"([\p{Han}\p{Hiragana}\p{Katakana}])", QRegularExpression::UseUnicodePropertiesOption);
    qsizetype width = std::max(section.titles.size(), section.headings.size());
    for (QStringList &row : section.rows) {
        width = std::max(width, row.size());
        for (qsizetype at = 0; at < std::min(row.size(), section.headings.size()); ++at)
            if (section.headings[at].contains(numbering) && !row[at].contains(japanese))
                row[at].clear();
            else if (const auto figure = figureIn(row[at]); figure && section.headings[at].contains("千円"))
                row[at] = generalText(*figure * 1000);
    }
    const QStringList &headings = section.headings;
    if (headings.isEmpty())
        return findWaysByFigures(section, heldBy(section.rows, size_t(width)));
    qsizetype end = width;
    for (qsizetype first = 0; first < width; first = end) { // Two lists may stand side by side.
        end = headings.value(first).isEmpty() ? -1 : headings.indexOf(headings[first], first + 1);
        if (end < 0 || namedFigures(headings.sliced(first, end - first)) == 0)
            end = width;
        QList<QStringList> rows;
        for (const QStringList &row : section.rows)
            rows += row.mid(first, end - first);
        const size_t before = section.ways.size();
        findWaysByHeadings(
            section, columnsBelow(section.titles.mid(first, end - first), headings.mid(first, end - first), parts),
            heldBy(rows, size_t(end - first)));
        for (size_t way = before; way < section.ways.size(); ++way)
            section.ways[way].first = first;
    }
}

}

int namedFigures(const QStringList &headings)
{
    std::set<Kind> named;
    for (const QString &heading : headings)
        if (const auto kind = kindOf(heading); kind == Kind::Unit || isFigure(kind))
            named.insert(*kind);
    return int(named.size());
}

TableRow TableColumns::arrange(const QStringList &row) const
{
    const QStringList cells = row.mid(first, qsizetype(columns.size()));
    // The label of a sum may stand right beside its amount, below 数量 or 単価.
    const auto isName = [&](const QString &cell) {
        const auto kind = columns[size_t(&cell - cells.data())].kind;
        return isText(cell) && kind != Kind::Unit && kind != Kind::Note && !countedUnitIn(cell);
    };
    qsizetype name = 0;
    while (name < cells.size() && (cells[name].isEmpty() || columns[size_t(name)].kind != Kind::Name))
        ++name;
    if (name == cells.size() && !isOurs)
        name = std::ranges::find_if(cells, isName) - cells.begin();
    TableRow arranged;
    for (qsizetype at = 0; at < cells.size(); ++at) {
        const TableColumn &column = columns[size_t(at)];
        if (column.part > 0) {
            arranged.parts.resize(std::max(arranged.parts.size(), size_t(column.part)));
            arranged.parts[size_t(column.part) - 1][*column.kind] = cells[at];
        }
        if (column.part > 0 || cells[at].isEmpty())
            continue;
        const auto kind = at == name ? Kind::Name : column.kind == Kind::Name ? Kind::Specification : column.kind;
        if (kind && (arranged[*kind].isEmpty() || !isFigure(kind)))
            arranged[*kind] += (arranged[*kind].isEmpty() ? "" : " ") + cells[at];
        else if (!column.heading.isEmpty())
            arranged.leftOut += column.heading;
    }
    return arranged;
}

std::vector<TableSection> sectionsOf(const QList<QStringList> &table, const QStringList &parts)
{
    std::vector<TableSection> sections(1);
    for (qsizetype at = 0; at < table.size(); ++at) {
        const QStringList &row = table[at];
        const bool isFirst = sections.back().headings.isEmpty();
        if (!isFirst && (row == sections.back().titles || row == sections.back().headings))
            continue; // the next page
        if (at + 1 == table.size() || !areHeadings(table, at, isFirst)) {
            sections.back().rows += row;
            continue;
        }
        if (!isFirst)
            sections.emplace_back();
        TableSection &section = sections.back();
        section.above = section.rows.size();
        if (isDivision(row, table[at + 1]))
            section.titles = table[at++];
        else if (at > 0 && !hasFigures(table[at - 1]) && !table[at - 1].join(QString()).isEmpty())
            section.titles = table[at - 1];
        section.headings = table[at];
    }
    for (TableSection &section : sections)
        findWays(section, parts);
    return sections;
}
