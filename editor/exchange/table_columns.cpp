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
    const QString plain = plainHeading(heading);
    return plain.startsWith("Ｎｏ", Qt::CaseInsensitive) || plain.startsWith(u'№') || plain.endsWith("番号") ||
           plain.endsWith("コード");
}

std::optional<Kind> kindOf(const QString &heading)
{
    static const std::pair<Kind, QRegularExpression> kinds[] = {
        {Kind::Unit, QRegularExpression("単位$")},
        {Kind::Quantity, QRegularExpression("(?:数量|員数)$")},
        {Kind::Price, QRegularExpression("単価$")},
        {Kind::Amount, QRegularExpression("(?:金額|価格|合価|工事費|出来高|^[小合総]?計)$")},
        {Kind::Name, QRegularExpression("名称|品[名目]|項目|工種|種別|細[別目]|[科費]目|工事区分")},
        {Kind::Specification, QRegularExpression("内容|規格|仕様|形状|寸法")},
        {Kind::Note, QRegularExpression("備考|摘要")}};
    const QString plain = plainHeading(heading);
    const auto named = std::ranges::find_if(kinds, [&](const auto &it) { return plain.contains(it.second); });
    return isNumbering(heading) || named == std::end(kinds) ? std::nullopt : std::optional(named->first);
}

// The second of two heading rows divides what the first has named.
bool isPartOfHeading(const QString &cell)
{
    static const QRegularExpression part(
        "^(?:(?:当初|変更|今回|前回|増減|設計|契約|実施|材料|労務)[前後費]?|円|千円)?$");
    return kindOf(cell) || part.match(plainHeading(cell)).hasMatch();
}

QStringList merged(const QStringList &above, const QStringList &below)
{
    QStringList headings;
    QString group; // "材料費" above 単価 and 金額, or 数量 above 変更前 and 変更後
    for (qsizetype column = 0; column < std::max(above.size(), below.size()); ++column) {
        const QString upper = above.value(column), lower = below.value(column);
        if (!upper.isEmpty())
            group = upper;
        headings += lower.isEmpty() || group.isEmpty() ? upper + lower
                    : kindOf(lower)                    ? lower + u'（' + group + u'）'
                                                       : group + u'（' + lower + u'）';
    }
    return headings;
}

constexpr int none = -1;

// Which columns hold the figures of a table without headings
struct Arrangement {
    int unit = 2, quantity = 3, price = 4, amount = 5; // as in the grid

    bool operator==(const Arrangement &) const = default;
    bool holdsFigure(int column) const { return column == quantity || column == price || column == amount; }
};

// The cells of a table, to try which columns hold which figures
class TriedCells {
public:
    explicit TriedCells(const QList<QStringList> &table)
    {
        for (const QStringList &texts : table) {
            std::vector<Cell> &row = rows.emplace_back();
            for (const QString &text : texts)
                row.push_back(read(text));
            width = std::max(width, int(row.size()));
        }
    }

    bool holdsText(int column) const { return holds(column, &Cell::isText); }
    bool holdsFigure(int column) const { return holds(column, &Cell::isFigure); }
    bool holdsQuantity(int column) const { return holdsFigure(column) || holds(column, &Cell::isQuantity); }

    // The rows that the three make right. Without a quantity a row counts once. An amount is a yen at least: 0.02 m3
    // proves nothing.
    int right(int quantity, int price, int amount) const
    {
        const OnError skip{Answer::Next};
        return count([&](const std::vector<Cell> &row) {
            const Money given = at(row, quantity).figure, worth = at(row, amount).figure;
            return abs(worth) >= 1 && abs((given ? given : Money(1)) * at(row, price).figure - worth) < 1;
        });
    }

    // Those where it is the sum of the others
    int sums(int column, const std::vector<int> &columns) const
    {
        return columns.size() < 3 ? 0 : count([&](const std::vector<Cell> &row) {
            Money sum;
            for (const int each : columns)
                sum += at(row, each).figure;
            return sum && sum == at(row, column).figure * 2;
        });
    }

    // Those where it is the only figure, and the sum of rows above that have more of them
    int totals(int column) const
    {
        Money section, all;
        return count([&](const std::vector<Cell> &row) {
            const Money figure = at(row, column).figure;
            const bool isAlone = figure && std::ranges::count(row, true, &Cell::isFigure) == 1;
            const bool isTotal = isAlone && (figure == section || figure == all);
            section = isTotal ? Money() : section + (isAlone ? Money() : figure);
            all += isAlone ? Money() : figure;
            return isTotal;
        });
    }

    // How many cells are where they belong, less those that are not
    int fitting(const Arrangement &tried) const
    {
        int fitting = 0;
        for (const std::vector<Cell> &row : rows) {
            fitting += at(row, tried.unit).isUnit && !at(row, tried.quantity).isBlank();
            for (int column = 1; column < int(row.size()); ++column) {
                const Cell &cell = row[size_t(column)];
                const bool isFigure = cell.isFigure || (column == tried.quantity && cell.isQuantity);
                if (!cell.isBlank() && isFigure != tried.holdsFigure(column))
                    fitting -= isFigure ? 2 : 1; // "別途" may stand for a price.
            }
        }
        return fitting;
    }

    int width = 0;

private:
    struct Cell {
        Money figure;
        bool isFigure = false, isText = false;
        bool isQuantity = false; // "12㎡", "一式"
        bool isUnit = false;

        bool isBlank() const { return !isFigure && !isText; }
    };

    static Cell read(const QString &text)
    {
        constexpr int longestUnit = 4;
        const auto figure = figureIn(text);
        const bool isFigure = figure || text.startsWith(u'='), isText = !isFigure && !text.isEmpty();
        const auto counted = isText ? countedUnitIn(text) : std::nullopt;
        const bool isQuantity = counted && counted->unit.size() <= longestUnit;
        return {(isQuantity ? figureIn(counted->quantity) : figure).value_or(Money()), isFigure, isText, isQuantity,
                isText && text.size() <= longestUnit};
    }

    static const Cell &at(const std::vector<Cell> &row, int column)
    {
        static const Cell blank;
        return column >= 0 && column < int(row.size()) ? row[size_t(column)] : blank;
    }

    int count(const auto &isMeant) const { return int(std::ranges::count_if(rows, isMeant)); }
    bool holds(int column, bool Cell::*what) const
    {
        return std::ranges::any_of(rows, [&](const std::vector<Cell> &row) { return at(row, column).*what; });
    }

    std::vector<std::vector<Cell>> rows;
};

}

TableColumns::TableColumns(const QList<QStringList> &rows) : isNamed(false)
{
    constexpr int ofGrid = 7, enough = 200;
    const TriedCells cells(rows.first(std::min<qsizetype>(rows.size(), enough)));
    const bool mayBeCopy = cells.width == ofGrid; // of lines of this program
    const auto proofs = [&](const Arrangement &tried) {
        return cells.right(tried.quantity, tried.price, tried.amount) + cells.totals(tried.amount);
    };
    const auto worth = [&](const Arrangement &tried) {
        const int own = tried != Arrangement() ? 0 : mayBeCopy ? int(rows.size()) : 1;
        return 4 * proofs(tried) + cells.fitting(tried) + own;
    };
    Arrangement best;
    int most = worth(best);
    std::vector<int> quantities{none}, figures{none};
    for (int column = 1; column < cells.width; ++column) {
        if (cells.holdsQuantity(column))
            quantities.push_back(column);
        if (cells.holdsFigure(column))
            figures.push_back(column);
    }
    int name = 0;
    while (name < cells.width && !cells.holdsText(name))
        ++name;
    for (const int quantity : quantities)
        for (const int price : figures | std::views::reverse)
            for (const int amount : figures) {
                const bool isPriced = price == none || (quantity != none && quantity != price);
                if (!isPriced || (amount != none && (amount == quantity || amount == price)))
                    continue;
                for (const int beside : {quantity + 1, quantity - 1}) {
                    const bool mayBeUnit = quantity != none && beside > name && beside != price && beside != amount;
                    const Arrangement tried{mayBeUnit ? beside : none, quantity, price, amount};
                    if (const int reached = worth(tried); reached > most) {
                        best = tried;
                        most = reached;
                    }
                }
            }
    const bool isGrid = best == Arrangement();
    const bool isQuantityAlone = best.unit != none && best.price == none && best.amount == none;
    isSure = proofs(best) > 0 || (isGrid && mayBeCopy) || ((isGrid || isQuantityAlone) && cells.fitting(best) >= 0);

    for (int column = 0; column < std::max(cells.width, ofGrid); ++column) {
        std::optional<Kind> kind;
        if (column == best.unit)
            kind = Kind::Unit;
        else if (best.holdsFigure(column))
            kind = column == best.quantity ? Kind::Quantity : column == best.price ? Kind::Price : Kind::Amount;
        else if (has(Kind::Name) && (column < ofGrid || !isGrid))
            kind = column > std::max({best.quantity, best.price, best.amount}) ? Kind::Note : Kind::Specification;
        else if (!has(Kind::Name) && (isGrid || cells.holdsText(column)))
            kind = Kind::Name;
        columns.push_back({kind, {}, column});
    }
}

TableColumns::TableColumns(const QStringList &headings)
{
    for (const QString &heading : headings)
        add(heading);
    const auto promote = [this](Kind from, Kind to) {
        const auto first = std::ranges::find(columns, std::optional(from), &Column::kind);
        for (auto column = first; column != columns.end() && column->group == first->group; ++column)
            column->kind = to;
    };
    if (!has(Kind::Name))
        promote(Kind::Specification, Kind::Name);
    if (!has(Kind::Name))
        promote(Kind::Note, Kind::Name); // "摘要" of a bill
    if (const auto name = std::ranges::find_if(columns, &Column::isForeign);
        !has(Kind::Name) && known() > 1 && name != columns.end())
        name->kind = Kind::Name;                 // "商品", "作業"
    if (has(Kind::Unit) && !has(Kind::Quantity)) // 計 of floors or flats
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

// Figures that others have replaced are left to choose from only where there are no others.
std::vector<int> TableColumns::candidates(Kind kind) const
{
    static const QRegularExpression replaced("当初|変更前|前回|増減|累計|契約|残|仕入|原価");
    std::vector<int> valid, all, unnamed;
    for (int at = 0; at < int(columns.size()); ++at) {
        const Column &column = columns[size_t(at)];
        if (column.group != at)
            continue;
        if (column.kind == kind)
            (column.heading.contains(replaced) ? all : valid).push_back(at);
        else if (kind != Kind::Amount && !kindOf(column.heading) && !isNumbering(column.heading))
            unnamed.insert(kind == Kind::Quantity ? unnamed.begin() : unnamed.end(), at); // "人工" and "日当"
    }
    unnamed.push_back(none);
    return !valid.empty() ? valid : !all.empty() ? all : unnamed;
}

void TableColumns::choose(const QList<QStringList> &rows)
{
    const std::vector<int> quantities = candidates(Kind::Quantity), prices = candidates(Kind::Price),
                           amounts = candidates(Kind::Amount);
    const TriedCells cells(rows);
    std::array chosen{none, none, none};
    int most = -1;
    bool isPriceRight = false;
    for (const int quantity : quantities)
        for (const int price : prices)
            for (const int amount : amounts) {
                const int right = cells.right(quantity, price, amount);
                const int reached = right + 2 * cells.sums(amount, amounts);
                if (reached < most)
                    continue;
                most = reached;
                chosen = {quantity, price, amount};
                isPriceRight = right > 0;
            }
    if (prices.size() > 1 && amounts.size() > 1 && !isPriceRight) // Each is that of a part.
        chosen[1] = none;
    for (Column &column : columns)
        if (column.kind >= Kind::Quantity && column.kind <= Kind::Amount &&
            column.group != chosen[size_t(*column.kind) - size_t(Kind::Quantity)])
            column.kind.reset();
    for (size_t figure = 0; figure < chosen.size(); ++figure)
        if (chosen[figure] != none)
            columns[size_t(chosen[figure])].kind = Kind(size_t(Kind::Quantity) + figure);
}

bool TableColumns::has(Kind kind) const
{
    return std::ranges::find(columns, std::optional(kind), &Column::kind) != columns.end();
}

int TableColumns::known() const
{
    int count = 0;
    for (int kind = 0; kind <= int(Kind::Note); ++kind)
        count += has(Kind(kind));
    return count;
}

bool TableColumns::Column::isForeign() const
{
    return !kind && !isNumbering(heading);
}

// "工事名称 | 第一小学校 | 見積金額" is the title of a table.
bool TableColumns::describeTable() const
{
    const auto figures = std::ranges::count_if(columns, [](const Column &column) {
        return column.kind >= Kind::Quantity && column.kind <= Kind::Amount && !column.heading.isEmpty();
    });
    return has(Kind::Name) && figures > 0 &&
           (known() > 2 || figures > 1 || std::ranges::none_of(columns, &Column::isForeign));
}

// A row that has no name may be the title of a section, which begins in the column of the numbers.
size_t TableColumns::nameColumn(const QStringList &cells) const
{
    const size_t count = std::min(columns.size(), size_t(cells.size()));
    size_t title = count;
    bool isInFront = true;
    for (size_t at = 0; at < count; ++at) {
        isInFront = isInFront && columns[at].kind != Kind::Name;
        const QString &cell = cells[qsizetype(at)];
        if (columns[at].kind == Kind::Name && !cell.isEmpty())
            return at;
        if (isInFront && title == count && !cell.isEmpty() && !figureIn(cell))
            title = at;
    }
    return title;
}

static int indentOf(const QStringList &cells, size_t column)
{
    constexpr int mostBlanks = 100;
    const QString name = cells.value(qsizetype(column));
    if (name.isEmpty())
        return 0;
    const auto first = std::ranges::find_if_not(name, [](QChar c) { return c.isSpace(); });
    return int(column) * mostBlanks + std::min(int(first - name.begin()), mostBlanks - 1);
}

QString TableColumns::taxed() const
{
    const auto isTaxed = [](const Column &column) {
        return column.kind >= Kind::Price && column.kind <= Kind::Amount && column.heading.contains("税込");
    };
    const auto found = std::ranges::find_if(columns, isTaxed);
    return found == columns.end() ? QString() : found->heading;
}

TableRow TableColumns::arrange(const QStringList &cells) const
{
    TableRow row;
    const size_t nameAt = nameColumn(cells);
    row.indent = indentOf(cells, nameAt);
    for (size_t at = 0; at < std::min(columns.size(), size_t(cells.size())); ++at) {
        const Column &column = columns[at];
        const QString &cell = cells[qsizetype(at)];
        if (cell.isEmpty())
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

struct Headings {
    TableColumns columns{QStringList()};
    int rows = 0; // 0: there are none.
};

Headings headingsAt(const QList<QStringList> &rows, qsizetype at)
{
    if (std::ranges::any_of(rows[at], [](const QString &cell) { return figureIn(cell).has_value(); }))
        return {};
    const QStringList below = rows.value(at + 1);
    const TableColumns one(rows[at]), two(merged(rows[at], below));
    if (std::ranges::all_of(below, isPartOfHeading) && two.describeTable() && two.known() > TableColumns(below).known())
        return {two, 2};
    return {one, one.describeTable()};
}

// "御見積金額 | 1,138,500 | 円（税込）" belongs to the letter above a table.
bool isItem(const TableRow &row)
{
    static const QRegularExpression money(R"(^\s*[\\¥￥円（(])");
    const QString &unit = row[Kind::Unit], &quantity = row[Kind::Quantity];
    return !row[Kind::Name].isEmpty() && !unit.isEmpty() && !unit.contains(money) && figureIn(quantity) &&
           !quantity.contains(money);
}

}

std::vector<TableSection> sectionsOf(const QList<QStringList> &rows)
{
    std::vector<TableSection> sections;
    for (qsizetype at = 0; at < rows.size(); ++at) {
        const Headings headings = headingsAt(rows, at);
        if (headings.rows == 0 || at + headings.rows == rows.size())
            continue;
        if (sections.empty())
            sections.push_back({headings.columns, 0, at, true});
        sections.back().end = at;
        at += headings.rows - 1;
        sections.push_back({headings.columns, at + 1, rows.size()});
    }
    if (sections.empty())
        return {{TableColumns(rows), 0, rows.size()}};
    for (TableSection &section : sections)
        section.columns.choose(rows.mid(section.first, section.end - section.first));

    // Whoever copies from the middle of one page to the next has lines above the headings.
    TableSection &above = sections.front();
    above.columns = sections[1].columns;
    above.isTitle = std::none_of(rows.begin(), rows.begin() + above.end,
                                 [&](const QStringList &cells) { return isItem(above.columns.arrange(cells)); });
    return sections;
}
