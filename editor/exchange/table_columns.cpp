#include "table_columns.h"

#include "written_figure.h"

#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>
#include <ranges>

namespace {

using Kind = DataColumn::Kind;

QString plainHeading(const QString &cell)
{
    return basQuillon::A2Z(cell).remove(u'　').section(u'（', 0, 0); // "金　額（円）"
}

bool isNumbering(const QString &heading)
{
    static const QRegularExpression number("^(?:Ｎ[ｏＯ]|№)|(?:番号|コード)$");
    return plainHeading(heading).contains(number);
}

std::optional<Kind> kindOf(const QString &heading)
{
    static const std::pair<Kind, QRegularExpression> kinds[] = {
        {Kind::Unit, QRegularExpression("単位$")},
        {Kind::Quantity, QRegularExpression("(?:数量|員数)$|^数$")},
        {Kind::Price, QRegularExpression("[単定]価$|^＠$")},
        {Kind::Amount, QRegularExpression("(?:金額|見積額|予算|価格|合価|工事費|出来高|^税[抜込]|^[小合総]?計)$")},
        {Kind::Name, QRegularExpression("名称|品[名目]|項目|工種|種別|細[別目]|[科費種]目|工事区分|工事名")},
        {Kind::Specification, QRegularExpression("内容|規格|仕様|形状|寸法")},
        {Kind::Note, QRegularExpression("備考|摘要")}};
    const QString plain = plainHeading(heading);
    const auto named = std::ranges::find_if(kinds, [&](const auto &it) { return plain.contains(it.second); });
    return isNumbering(heading) || named == std::end(kinds) ? std::nullopt : std::optional(named->first);
}

// "101号室", "１０１号室 数量", "数量（101号室）" and "1階（101号室）" name a part, and perhaps the figure.
std::pair<QString, std::optional<Kind>> partIn(const QString &heading)
{
    static const QRegularExpression figure("（?(数量|員数|[単定]価|金額)(?:（(?:円|税.)）)?）?");
    const QString name = basQuillon::A2Z(heading).remove(u'　');
    return {QString(name).remove(figure), kindOf(figure.match(name).captured(1))};
}

QStringList merged(const QStringList &above, const QStringList &below)
{
    QStringList headings;
    QString group; // "材料費" above 単価 and 金額, or 数量 above 変更前 and 変更後
    for (qsizetype column = 0; column < std::max(above.size(), below.size()); ++column) {
        const QString upper = above.value(column), lower = below.value(column);
        if (!upper.isEmpty())
            group = upper;
        const bool isPart = !kindOf(lower) || (kindOf(group) && lower.endsWith(u'計'));
        headings += lower.isEmpty() || group.isEmpty() ? upper + lower
                    : isPart                           ? group + u'（' + lower + u'）'
                                                       : lower + u'（' + group + u'）';
    }
    return headings;
}

constexpr int none = -1, ofGrid = 7;

}

// The cells of a table, to try which columns hold which figures
class TriedCells {
public:
    struct Cell {
        Money figure;
        bool isFigure = false, isText = false;
        bool isQuantity = false; // "12㎡" and "一式" are texts as well.
        bool isUnit = false;
    };

    explicit TriedCells(const QList<QStringList> &table)
    {
        for (const QStringList &texts : table) {
            Row &row = rows.emplace_back();
            for (const QString &text : texts)
                row.push_back(read(text));
            width = std::max(width, int(row.size()));
        }
        while (name < width && count(name, &Cell::isText) == 0)
            ++name;
    }

    int count(int column, bool Cell::*what) const
    {
        return count([&](const Row &row) { return at(row, column).*what; });
    }

    int unitBeside(int quantity) const
    {
        const auto units = [&](int column) { return column > name ? count(column, &Cell::isUnit) : 0; };
        return quantity == none || units(quantity - 1) > units(quantity + 1) ? quantity - 1 : quantity + 1;
    }

    // How much stands where it belongs. "別途" may stand for a price.
    int fitting(const FigureColumns &tried) const
    {
        const bool lacksPrice = tried.quantity != none && tried.price == none && tried.amount != none;
        int fitting = count(unitBeside(tried.quantity), &Cell::isUnit) - lacksPrice;
        for (const int column : {tried.quantity, tried.price, tried.amount})
            fitting += 2 * count(column, column == tried.quantity ? &Cell::isQuantity : &Cell::isFigure) -
                       count(column, &Cell::isText);
        return fitting;
    }

    int name = 0, width = 0;

    // How many rows the three make right. Without a quantity a row counts once. An amount is a yen at least: 0.02 m3
    // proves nothing.
    int right(const FigureColumns &tried) const
    {
        const OnError skip{Answer::Next};
        return count([&](const Row &row) {
            const Money given = at(row, tried.quantity).figure, worth = at(row, tried.amount).figure;
            return abs(worth) >= 1 && abs((given ? given : Money(1)) * at(row, tried.price).figure - worth) < 1;
        });
    }

    // Quantity × price is the same either way round. Most things cost more yen than there are of them.
    bool arePerhapsSwapped(const FigureColumns &tried) const
    {
        const auto isMore = [&](const Row &row) {
            return at(row, tried.quantity).figure > at(row, tried.price).figure;
        };
        return tried.price != none && 2 * count(isMore) > int(rows.size());
    }

    // In how many it is the sum of the others
    int sums(int column, const std::vector<int> &others) const
    {
        return count([&](const Row &row) {
            Money sum;
            int figures = 0;
            for (const int other : others) {
                const Money figure = other == column ? Money() : at(row, other).figure;
                sum += figure;
                figures += bool(figure);
            }
            return figures > 1 && sum == at(row, column).figure;
        });
    }

    // In how many it is the only figure, and the sum of several rows above
    int totals(int column) const
    {
        Money section, all, last;
        return count([&](const Row &row) {
            const Money figure = at(row, column).figure;
            const bool isTotal = figure && figure != last && (figure == section || figure == all) &&
                                 std::ranges::count(row, true, &Cell::isFigure) == 1;
            last = figure ? figure : last;
            section = isTotal ? Money() : section + figure;
            all += isTotal ? Money() : figure;
            return isTotal;
        });
    }

private:
    using Row = std::vector<Cell>;

    static Cell read(const QString &text)
    {
        constexpr int longestUnit = 4;
        const auto figure = figureIn(text);
        const bool isFigure = figure || text.startsWith(u'='), isText = !isFigure && !text.isEmpty();
        const auto counted = isText ? countedUnitIn(text) : std::nullopt;
        const bool isCounted = counted && counted->unit.size() <= longestUnit;
        return {(isCounted ? figureIn(counted->quantity) : figure).value_or(Money()), isFigure, isText,
                isFigure || isCounted, isText && text.size() <= longestUnit};
    }

    static const Cell &at(const Row &row, int column)
    {
        static const Cell blank;
        return column >= 0 && column < int(row.size()) ? row[size_t(column)] : blank;
    }

    int count(const auto &isMeant) const { return int(std::ranges::count_if(rows, isMeant)); }

    std::vector<Row> rows;
};

TableColumns::TableColumns(qsizetype width) : columns(size_t(std::max<qsizetype>(width, ofGrid))), isNamed(false)
{
    for (int group = 0; Column & column : columns)
        column.group = group++;
}

TableColumns::TableColumns(const QStringList &headings, const QStringList &parts)
{
    const bool haveUnits = std::ranges::find(headings, std::optional(Kind::Unit), kindOf) != headings.end();
    for (const QString &heading : headings) {
        add(heading);
        const auto [name, figure] = partIn(heading);
        const Kind kind = figure.value_or(haveUnits ? Kind::Quantity : Kind::Amount);
        for (int part = 1; part <= parts.size() && columns.back().part == 0; ++part) {
            const QString &own = parts[part - 1];
            const bool isNamed = !own.isEmpty() && (name == own || name.endsWith(u'（' + own + u'）'));
            const auto isTaken = [&](const Column &it) { return it.part == part && it.kind == kind; };
            if (isNamed && std::ranges::none_of(columns, isTaken)) // The next one may have the same name.
                columns.back() = {kind, heading, columns.back().group, part};
        }
    }
    arePartsElsewhere = !parts.isEmpty() && !nameParts();
    for (const Kind text : {Kind::Specification, Kind::Note}) { // "摘要" of a bill
        const auto first =
            has(Kind::Name) ? columns.end() : std::ranges::find(columns, std::optional(text), &Column::kind);
        for (auto column = first; column != columns.end() && column->group == first->group; ++column)
            column->kind = Kind::Name;
    }
    if (const auto name = std::ranges::find_if(columns, &Column::isForeign);
        !has(Kind::Name) && known() > 1 && name != columns.end())
        name->kind = Kind::Name; // "商品", "作業"
    const auto isWhole = [](const Column &it) { return it.kind == Kind::Quantity && it.part == 0; };
    if (has(Kind::Unit) && std::ranges::none_of(columns, isWhole)) // 計 of floors or flats
        for (Column &column : columns)
            if (column.kind == Kind::Amount && column.heading.endsWith(u'計'))
                column.kind = Kind::Quantity;
}

// Sizes and makers stand between the name and the figures, and belong to the 内容. So does 摘要 there.
void TableColumns::add(const QString &heading)
{
    const auto before = columns.empty() ? std::nullopt : columns.back().kind;
    if (heading.isEmpty() && !columns.empty()) { // It lies below the heading before it, as a unit behind its quantity.
        const bool isUnit = before == Kind::Quantity && !has(Kind::Unit);
        columns.push_back({isUnit ? Kind::Unit : before, {}, columns.back().group});
        return;
    }
    auto kind = kindOf(heading);
    const bool isAmongTexts = before == Kind::Name || before == Kind::Specification;
    if (isAmongTexts && !isNumbering(heading) && (!kind || plainHeading(heading).contains("摘要")))
        kind = Kind::Specification;
    if (kind == Kind::Unit && has(Kind::Unit))
        kind.reset();
    columns.push_back({kind, heading, int(columns.size())});
}

std::vector<int> TableColumns::candidates(Kind kind, const TriedCells &cells) const
{
    const auto figure = kind == Kind::Quantity ? &TriedCells::Cell::isQuantity : &TriedCells::Cell::isFigure;
    std::vector<int> named, unnamed;
    for (int at = 0; at < int(columns.size()); ++at) {
        const Column &column = columns[size_t(at)];
        if (column.group != at || column.part > 0)
            continue;
        if (column.kind == kind)
            named.push_back(at);
        else if (at > 0 && (kind != Kind::Amount || !isNamed) && !kindOf(column.heading) &&
                 !isNumbering(column.heading) && cells.count(at, figure) > 0) // "人工" and "日当"
            unnamed.insert(kind == Kind::Quantity ? unnamed.begin() : unnamed.end(), at);
    }
    unnamed.push_back(none);
    return named.empty() ? unnamed : named;
}

void TableColumns::choose(const QList<QStringList> &all)
{
    constexpr qsizetype enough = 200;
    const QList<QStringList> rows = all.first(std::min(all.size(), enough));
    const TriedCells cells(rows);
    const std::vector<int> quantities = candidates(Kind::Quantity, cells), prices = candidates(Kind::Price, cells),
                           amounts = candidates(Kind::Amount, cells);
    const bool mayBeCopy = !isNamed && cells.width == ofGrid; // of lines of this program
    const auto proofs = [&](const FigureColumns &tried) {
        return cells.right(tried) + 2 * cells.sums(tried.amount, amounts) + cells.totals(tried.amount);
    };
    // by figures beside them
    static const QRegularExpression replaced(
        "当初|変更前|前[回年]|増減|累計|契約|残|仕入|原価|実行|税込|坪|当た?り|単位金額");
    const auto counts = [&](int at) { return at == none || !columns[size_t(at)].heading.contains(replaced); };
    const auto worth = [&](const FigureColumns &tried) {
        const int proven = proofs(tried), own = tried != FigureColumns() ? 0 : mayBeCopy ? int(rows.size()) : 2;
        return isNamed ? std::pair(counts(tried.quantity) && counts(tried.price) && counts(tried.amount),
                                   proven + cells.sums(tried.quantity, quantities))
                       : std::pair(true, 4 * proven + cells.fitting(tried) + own);
    };
    FigureColumns best;
    auto most = isNamed ? std::pair(false, none) : worth(best);
    for (const int quantity : quantities)
        for (const int price : prices)
            for (const int amount : amounts) {
                const bool areApart = (quantity == none ? price == none : quantity != price) &&
                                      (amount == none || (amount != quantity && amount != price));
                const FigureColumns tried{quantity, price, amount};
                if (!isNamed && !areApart)
                    continue;
                if (const auto reached = worth(tried); reached >= most) {
                    best = tried;
                    most = reached;
                }
            }
    const bool isQuantity = best.price == none && best.amount == none &&
                            cells.count(best.quantity, &TriedCells::Cell::isQuantity) <=
                                2 * cells.count(cells.name, &TriedCells::Cell::isText); // Else others are the names.
    isSure = isNamed || isQuantity || best == FigureColumns() || (proofs(best) > 0 && !cells.arePerhapsSwapped(best));
    const bool areOfParts = prices.size() > 1 && amounts.size() > 1;
    const bool maySay = areOfParts || (cells.count(best.amount, &TriedCells::Cell::isFigure) > 1 &&
                                       (best.quantity != none || !nameParts()));
    if (isNamed && maySay && cells.right(best) < std::max(1, areOfParts ? cells.sums(best.amount, amounts) : 0))
        best.price = none; // It is that of a part, or a "坪単価".
    const std::vector<int> foreign = foreignColumns();
    const auto isOther = [&](int at) {
        return at != none && !best.have(at) && counts(at) && !partIn(columns[size_t(at)].heading).first.isEmpty();
    };
    const bool isSum = cells.sums(best.quantity == none ? best.amount : best.quantity, foreign) > 0;
    arePartsElsewhere &= isSum || (best.quantity != none && std::ranges::any_of(quantities, isOther));
    if (arePartsElsewhere)
        best.quantity = none;
    isNamed ? leaveOut(foreign, cells, best) : placeTexts(cells, best);
    for (const auto &[column, kind] :
         {std::pair(best.quantity, Kind::Quantity), {best.price, Kind::Price}, {best.amount, Kind::Amount}})
        if (column != none)
            columns[size_t(column)].kind = kind;
}

// Without headings the texts stand around the figures.
void TableColumns::placeTexts(const TriedCells &cells, const FigureColumns &figures)
{
    const bool isGrid = figures == FigureColumns();
    const int last = std::max({figures.quantity, figures.price, figures.amount}),
              unit = isGrid ? 2 : cells.unitBeside(figures.quantity), end = isGrid ? ofGrid : int(columns.size());
    for (int at = isGrid ? 0 : cells.name; at < end; ++at)
        columns[size_t(at)].kind = !has(Kind::Name) ? Kind::Name
                                   : at == unit     ? Kind::Unit
                                   : at > last      ? Kind::Note
                                                    : Kind::Specification;
}

// Among them are floors that have no part here. They may stand among the texts.
std::vector<int> TableColumns::foreignColumns() const
{
    std::vector<int> foreign;
    for (int at = 0; const Column &column : columns) {
        if (column.isForeign() || (column.kind == Kind::Specification && !kindOf(column.heading)))
            foreign.push_back(at);
        ++at;
    }
    return foreign;
}

void TableColumns::leaveOut(const std::vector<int> &foreign, const TriedCells &cells, const FigureColumns &figures)
{
    for (Column &column : columns)
        if (column.kind >= Kind::Quantity && column.kind <= Kind::Amount && column.part == 0 &&
            !figures.have(column.group))
            column.kind.reset();
    if (arePartsElsewhere || cells.sums(figures.quantity, foreign) + cells.sums(figures.amount, foreign) > 0)
        for (const int at : foreign)
            columns[size_t(at)].kind.reset();
}

bool TableColumns::has(Kind kind) const
{
    return std::ranges::find(columns, std::optional(kind), &Column::kind) != columns.end();
}

bool TableColumns::nameParts() const
{
    return std::ranges::any_of(columns, [](const Column &it) { return it.part > 0; });
}

int TableColumns::known() const
{
    const auto kinds = std::views::iota(0, int(Kind::Note) + 1);
    return int(std::ranges::count_if(kinds, [this](int kind) { return has(Kind(kind)); }));
}

bool TableColumns::Column::isForeign() const
{
    return !kind && !isNumbering(heading);
}

// "工事名称 | 第一小学校 | 見積金額" is the title of a table.
bool TableColumns::describeTable(const QStringList &below) const
{
    const auto isFilled = [&](const Column &column) {
        return column.kind == Kind::Amount && figureIn(below.value(&column - columns.data()));
    };
    const auto figures = std::ranges::count_if(columns, [](const Column &column) {
        return column.kind >= Kind::Quantity && column.kind <= Kind::Amount && !column.heading.isEmpty();
    });
    return has(Kind::Name) && figures > 0 &&
           (known() > 2 || figures > 1 || std::ranges::none_of(columns, &Column::isForeign) ||
            std::ranges::any_of(columns, isFilled));
}

// A row that has no name may be the title of a section, which begins in the column of the numbers.
size_t TableColumns::nameColumn(const QStringList &cells) const
{
    const size_t count = std::min(columns.size(), size_t(cells.size()));
    for (const bool isTitle : {false, true})
        for (size_t at = 0; at < count && !(isTitle && columns[at].kind == Kind::Name); ++at)
            if (const QString &cell = cells[qsizetype(at)];
                !cell.isEmpty() && (isTitle ? !figureIn(cell) : columns[at].kind == Kind::Name))
                return at;
    return count;
}

QString TableColumns::taxed() const
{
    for (const Column &column : columns)
        if (column.kind >= Kind::Price && column.kind <= Kind::Amount && column.heading.contains("税込"))
            return column.heading;
    return {};
}

TableRow TableColumns::arrange(const QStringList &cells) const
{
    TableRow row;
    row.parts.resize(arePartsElsewhere);
    const size_t nameAt = nameColumn(cells);
    const QString name = cells.value(qsizetype(nameAt));
    const auto begin = std::ranges::find_if_not(name, [](QChar c) { return c.isSpace(); });
    row.indent = {name.isEmpty() ? 0 : nameAt, begin - name.begin()};
    for (size_t at = 0; at < std::min(columns.size(), size_t(cells.size())); ++at) {
        const Column &column = columns[at];
        const QString &cell = cells[qsizetype(at)];
        if (column.part > 0) {
            row.parts.resize(std::max(row.parts.size(), size_t(column.part)));
            row.parts[size_t(column.part) - 1][*column.kind] = cell;
        }
        if (cell.isEmpty() || column.part > 0)
            continue;
        auto kind = at == nameAt ? Kind::Name : column.kind;
        if (kind == Kind::Name && column.group != columns[nameAt].group) // 種別 behind 工種
            kind = Kind::Specification;
        const bool isText = kind < Kind::Unit || kind == Kind::Note;
        const QString &heading = columns[size_t(column.group)].heading;
        if (kind && isText)
            row[*kind] += (row[*kind].isEmpty() ? "" : " ") + cell;
        else if (kind && row[*kind].isEmpty())
            row[*kind] = heading.contains("千円") && figureIn(cell) ? generalText(*figureIn(cell) * 1000) : cell;
        else if (!heading.isEmpty() && !isNumbering(heading))
            row.leftOut += heading;
    }
    return row;
}

namespace {

// The second of two heading rows divides what the first has named.
bool isDivided(const TableColumns &above, const QStringList &below)
{
    const bool isNamed = !above.arrange(below)[Kind::Name].isEmpty();
    return std::ranges::all_of(
        below, [&](const QString &cell) { return cell.isEmpty() || kindOf(cell) || (!isNamed && !figureIn(cell)); });
}

// and how many rows they take; 0: there are none.
std::pair<TableColumns, int> headingsAt(const QList<QStringList> &rows, qsizetype at, const QStringList &parts)
{
    static const QRegularExpression unit(R"(^単\s*位$)"); // Flats may be called 101 and 102.
    if (std::ranges::any_of(
            rows[at], [&](const QString &cell) { return figureIn(cell) && !parts.contains(basQuillon::A2Z(cell)); }) &&
        rows[at].indexOf(unit) < 0)
        return {TableColumns(QStringList()), 0};
    const QStringList below = rows.value(at + 1);
    const TableColumns one(rows[at], parts), two(merged(rows[at], below), parts);
    if (isDivided(one, below) && two.describeTable(rows.value(at + 2)) && two.known() > TableColumns(below).known())
        return {two, 2};
    return {one, one.describeTable(below)};
}

// "御見積金額 | 1,138,500 | 円（税込）" belongs to the letter above a table.
bool isItem(const TableRow &row)
{
    static const QRegularExpression money(R"([\\¥￥円])");
    const QString &unit = row[Kind::Unit], &quantity = row[Kind::Quantity];
    return !row[Kind::Name].isEmpty() && !unit.isEmpty() && figureIn(quantity) && !(quantity + unit).contains(money);
}

}

std::vector<TableSection> sectionsOf(const QList<QStringList> &rows, QStringList parts)
{
    for (QString &part : parts)
        part = partIn(part).first;
    std::vector<TableSection> sections;
    for (qsizetype at = 0; at < rows.size(); ++at) {
        const auto [columns, count] = headingsAt(rows, at, parts);
        if (count == 0 || at + count == rows.size())
            continue;
        if (sections.empty())
            sections.push_back({columns, 0, at, true});
        sections.back().end = at;
        at += count - 1;
        sections.push_back({columns, at + 1, rows.size()});
    }
    if (sections.empty())
        sections.push_back({TableColumns(std::ranges::max(rows, {}, &QStringList::size).size()), 0, rows.size()});
    for (TableSection &section : sections)
        section.columns.choose(rows.mid(section.first, section.end - section.first));
    if (sections.size() == 1)
        return sections;

    // Whoever copies from the middle of one page to the next has lines above the headings.
    TableSection &above = sections.front();
    above.columns = sections[1].columns;
    above.isTitle = std::none_of(rows.begin(), rows.begin() + above.end,
                                 [&](const QStringList &cells) { return isItem(above.columns.arrange(cells)); });
    return sections;
}
