#include "table_columns.h"

#include "sum_names.h"
#include "written_figure.h"

#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;

constexpr int none = -1, ofGrid = 7;

QString plainHeading(const QString &cell)
{
    return basQuillon::A2Z(cell).remove(u'　').section(u'（', 0, 0); // "金　額（円）"
}

bool isNumbering(const QString &heading)
{
    static const QRegularExpression number("^(?:Ｎ[ｏＯ]|№)|(?:番号|コード)$");
    return plainHeading(heading).contains(number);
}

bool isSum(const QString &heading)
{
    static const QRegularExpression sum("^[小合総]?計$");
    return plainHeading(heading).contains(sum);
}

bool isFigure(std::optional<Kind> kind)
{
    return kind >= Kind::Quantity && kind <= Kind::Amount;
}

std::optional<Kind> kindOf(const QString &heading)
{
    static const QRegularExpression ofOneUnit("当た?り|坪|㎡");
    static const std::pair<Kind, QRegularExpression> kinds[] = {
        {Kind::Unit, QRegularExpression("単位$")},
        {Kind::Quantity, QRegularExpression("(?:数量|員数|[個台枚本人]数)$|^数$")},
        {Kind::Price, QRegularExpression("単価$|^＠$")},
        {Kind::Amount,
         QRegularExpression("(?:金額|見積額|(?<!御)見積|予算|価格|[合売]価|工事費|出来高|^税[抜込]|^[小合総]?計)$")},
        {Kind::Name, QRegularExpression("名称|品[名目]|項目|工種|種別|細[別目]|[科費種]目|工事区分|工事名")},
        {Kind::Specification, QRegularExpression("内容|規格|仕様|形状|寸法")},
        {Kind::Note, QRegularExpression("備考")}};
    const QString plain = plainHeading(heading);
    const auto named = std::ranges::find_if(kinds, [&](const auto &it) { return plain.contains(it.second); });
    const bool isOther = isNumbering(heading) || plain.contains(ofOneUnit);
    return isOther || named == std::end(kinds) ? std::nullopt : std::optional(named->first);
}

int namedFigures(const QStringList &cells)
{
    const auto isNamed = [&](Kind kind) {
        return std::ranges::find(cells, std::optional(kind), kindOf) != cells.end();
    };
    return isNamed(Kind::Unit) + isNamed(Kind::Quantity) + isNamed(Kind::Price) + isNamed(Kind::Amount);
}

// "101号室", "１０１号室 数量", "数量（101号室）" and "1階（101号室）" name a part, and perhaps the figure.
std::pair<QString, std::optional<Kind>> partIn(const QString &heading)
{
    static const QRegularExpression figure("（?(数量|員数|単価|金額)(?:（(?:円|税.)）)?）?");
    const QString name = basQuillon::A2Z(heading).remove(u'　');
    return {QString(name).remove(figure), kindOf(figure.match(name).captured(1))};
}

bool isWord(const QString &cell)
{
    return !cell.isEmpty() && !figureIn(cell) && !countedUnitIn(cell) && !cell.startsWith(u'=');
}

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
    }

    int width = 0;

    int count(int column, bool Cell::*what) const
    {
        return count([&](const Row &row) { return at(row, column).*what; });
    }

    // In how many rows quantity × price is the amount. Less than a yen proves nothing.
    int right(int quantity, int price, int amount) const
    {
        return count([&](const Row &row) {
            const OnError skip{Answer::Next};
            const Money worth = at(row, amount).figure;
            return abs(worth) >= 1 && abs(at(row, quantity).figure * at(row, price).figure - worth) < 1;
        });
    }

    // Most things cost more yen than there are of them. Above 0: it is so in most rows.
    int dearer(int price, int quantity) const
    {
        int balance = 0;
        for (const Row &row : rows)
            if (const Money cost = at(row, price).figure, number = at(row, quantity).figure; cost && number)
                balance += cost > number ? 1 : -1;
        return balance;
    }

    // wherever one of the others is filled
    bool isSumOfOthers(int column, const std::vector<int> &all) const
    {
        bool isSum = false;
        for (const Row &row : rows) {
            const Money figure = at(row, column).figure;
            Money others = -figure;
            for (const int each : all)
                others += at(row, each).figure;
            if (others && others != figure)
                return false;
            isSum = isSum || others;
        }
        return isSum;
    }

private:
    using Row = std::vector<Cell>;

    static Cell read(const QString &text)
    {
        constexpr int longestUnit = 4;
        const auto figure = figureIn(text);
        const bool isFormula = text.size() > 1 && text.startsWith(u'='), isFigure = figure || isFormula,
                   isText = !figure && !text.isEmpty(); // A name may begin like a formula.
        const auto counted = isText ? countedUnitIn(text) : std::nullopt;
        const bool isCounted = counted && counted->unit.size() <= longestUnit;
        return {(isCounted ? figureIn(counted->quantity) : figure).value_or(Money()), isFigure, isText,
                isFigure || isCounted, isText && !isFormula && text.size() <= longestUnit};
    }

    static const Cell &at(const Row &row, int column)
    {
        static const Cell blank;
        return column >= 0 && column < int(row.size()) ? row[size_t(column)] : blank;
    }

    int count(const auto &isMeant) const { return int(std::ranges::count_if(rows, isMeant)); }

    std::vector<Row> rows;
};

TableColumns::TableColumns(const QStringList &titles, const QStringList &headings, const QStringList &parts)
    : isNamed(true)
{
    const bool isDivided = namedFigures(titles) > 1;
    const auto has = [this](Kind kind) {
        return std::ranges::find(columns, std::optional(kind), &Column::kind) != columns.end();
    };
    QString title;
    for (qsizetype at = 0; at < std::max(titles.size(), headings.size()); ++at) {
        const QString upper = titles.value(at), lower = headings.value(at), heading = lower.isEmpty() ? upper : lower;
        if (!upper.isEmpty())
            title = upper;
        if (heading.isEmpty() && at > 0) { // It lies below the heading before it, as a unit behind its quantity.
            Column merged = columns.back();
            if (merged.kind == Kind::Quantity && !has(Kind::Unit))
                merged.kind = Kind::Unit;
            columns.push_back(merged);
            continue;
        }
        auto kind = kindOf(heading);
        if (isDivided && !lower.isEmpty() && (!kind || isSum(lower)) && isFigure(kindOf(title)))
            kind = kindOf(title);
        columns.push_back({kind, heading, lower.isEmpty() ? QString() : title, int(at)});
    }
    const auto isOfAll = [](const Column &it) { return it.kind == Kind::Amount && isSum(it.heading); };
    const auto isMoney = [&](const Column &it) { return it.kind == Kind::Price || it.kind == Kind::Amount; };
    if (has(Kind::Unit) && !has(Kind::Quantity) &&
        std::ranges::count_if(columns, isMoney) > std::ranges::count_if(columns, isOfAll))
        for (Column &column : columns) // 計 of floors or flats
            if (isOfAll(column))
                column.kind = Kind::Quantity;
    addParts(parts);
}

void TableColumns::addParts(const QStringList &parts)
{
    const bool haveUnits = std::ranges::find(columns, std::optional(Kind::Unit), &Column::kind) != columns.end();
    for (int at = 0; Column & column : columns) {
        if (column.group != at++)
            continue;
        for (const QString &text : {column.heading, column.title}) {
            const auto [name, figure] = partIn(text);
            const Kind kind = figure                  ? *figure
                              : isFigure(column.kind) ? *column.kind
                              : haveUnits             ? Kind::Quantity
                                                      : Kind::Amount;
            for (int part = 1; part <= parts.size() && column.part == 0; ++part) {
                const QString &own = parts[part - 1];
                const auto isTaken = [&](const Column &it) { return it.part == part && it.kind == kind; };
                if (!own.isEmpty() && (name == own || name.endsWith(u'（' + own + u'）')) &&
                    std::ranges::none_of(columns, isTaken)) { // The next one may have the same name.
                    column.part = part;
                    column.kind = kind;
                }
            }
        }
    }
}

bool TableColumns::nameFigures(const QStringList &headings)
{
    return namedFigures(headings) > 0;
}

void TableColumns::fit(const QList<QStringList> &rows)
{
    constexpr qsizetype enough = 200;
    tried = rows.first(std::min(rows.size(), enough));
    const TriedCells cells(tried);
    isNamed ? decide(cells) : fitWithoutHeadings(cells);
}

void TableColumns::choose(const Option &option)
{
    at(option.kind) = option.column;
    open.clear();
    if (isNamed) {
        separateLists(option.column);
        decide(TriedCells(tried));
    }
}

std::vector<int> TableColumns::columnsOf(Kind kind, const TriedCells &cells) const
{
    std::vector<int> named, filled;
    for (int at = 0; at < int(columns.size()); ++at)
        if (const Column &column = columns[size_t(at)]; column.kind == kind && column.group == at && column.part == 0) {
            named.push_back(at);
            if (cells.count(at, &TriedCells::Cell::isQuantity) > 0)
                filled.push_back(at);
        }
    if (filled.empty() && !named.empty())
        filled.push_back(named.front());
    return filled;
}

// A sum of the others is meant where its heading says no more than that.
std::vector<int> TableColumns::amounts(const TriedCells &cells) const
{
    const std::vector<int> all = columnsOf(Kind::Amount, cells);
    std::vector<int> plain, taxed, sums;
    for (const int at : all) {
        const Column &column = columns[size_t(at)];
        const bool isPlain =
            column.title.isEmpty() && (isSum(column.heading) || plainHeading(column.heading) == "金額");
        if (isPlain && all.size() > 2 && cells.isSumOfOthers(at, all))
            return {at};
        (isSum(column.heading) ? sums : column.heading.contains("税込") ? taxed : plain).push_back(at);
    }
    return !plain.empty() ? plain : !sums.empty() ? sums : taxed;
}

bool TableColumns::decideBetween(Kind kind, const std::vector<int> &all)
{
    if (all.size() > 1)
        for (const int at : all) {
            const Column &column = columns[size_t(at)];
            open.push_back({kind, at, (column.title + ' ' + column.heading).trimmed()});
        }
    else
        at(kind) = all.empty() ? none : all.front();
    return open.empty();
}

// The amount decides which quantity and price belong to it.
void TableColumns::decide(const TriedCells &cells)
{
    if (!at(Kind::Amount) && !decideBetween(Kind::Amount, amounts(cells)))
        return;
    std::vector<int> quantities = columnsOf(Kind::Quantity, cells), prices = columnsOf(Kind::Price, cells), others;
    for (int at = 1; at < int(columns.size()); ++at)
        if (const Column &column = columns[size_t(at)]; !column.kind && column.part == 0 &&
                                                        !isNumbering(column.heading) &&
                                                        cells.count(at, &TriedCells::Cell::isQuantity) > 0)
            others.push_back(at); // "人工" and "日当"
    const int amount = columnOf(Kind::Amount);
    int most = 0;
    std::pair best{none, none};
    for (const int quantity : quantities.empty() ? others : quantities)
        for (const int price : prices.empty() ? others : prices)
            if (const int right = quantity == price ? 0 : cells.right(quantity, price, amount); right > most) {
                most = right;
                best = {quantity, price};
            }
    if ((quantities.empty() || prices.empty()) && 2 * most <= cells.count(amount, &TriedCells::Cell::isFigure))
        most = 0; // It happened by chance.
    if (most > 0) {
        quantities = {best.first};
        prices = {best.second};
    }
    else if (amount != none && prices.size() > 1) {
        prices.clear(); // The amounts make them.
    }
    if ((at(Kind::Price) || decideBetween(Kind::Price, prices)) && !at(Kind::Quantity))
        decideBetween(Kind::Quantity, quantities);
}

// Two lists may stand side by side, with the same headings. The other one stays out.
void TableColumns::separateLists(int chosen)
{
    const auto name = std::ranges::find(columns, std::optional(Kind::Name), &Column::kind);
    if (name == columns.end())
        return;
    const QString heading = name->heading;
    int first = 0, end = int(columns.size());
    bool hasFigures = false;
    for (int at = 0; at < int(columns.size()); ++at) {
        const Column &column = columns[size_t(at)];
        hasFigures = hasFigures || isFigure(column.kind);
        if (column.heading != heading || column.group != at || !hasFigures)
            continue;
        (at <= chosen ? first : end) = at;
        if (at > chosen)
            break;
    }
    for (int at = 0; at < int(columns.size()); ++at)
        if (at < first || at >= end)
            columns[size_t(at)] = {.heading = columns[size_t(at)].heading, .group = at, .isOfOtherList = true};
}

void TableColumns::fitWithoutHeadings(const TriedCells &cells)
{
    using Cell = TriedCells::Cell;
    for (int at = 0; at < std::max(cells.width, ofGrid); ++at)
        columns.push_back({.group = at});
    int name = 0;
    while (name < cells.width && cells.count(name, &Cell::isText) == 0)
        columns[size_t(name++)].heading = "№";
    std::vector<int> filled;
    for (int at = name + 1; at < cells.width; ++at)
        if (cells.count(at, &Cell::isQuantity) >= std::max(1, cells.count(at, &Cell::isText)))
            filled.push_back(at);
    const auto units = [&](int at) {
        const int count = at > name ? cells.count(at, &Cell::isUnit) : 0;
        return count == cells.count(at, &Cell::isText) ? count : 0;
    };
    const auto unitBeside = [&](int at) { return units(at - 1) > units(at + 1) ? at - 1 : at + 1; };

    int most = 0;
    std::tuple best(0, 0, 0);
    for (const int amount : filled)
        for (const int quantity : filled)
            for (const int price : filled) {
                if (quantity == price || quantity == amount || price == amount)
                    continue;
                const int right = cells.right(quantity, price, amount);
                const std::tuple reached(right, cells.dearer(price, quantity), units(unitBeside(quantity)));
                if (right > 0 && reached > best) {
                    best = reached;
                    most = right;
                    figures = {quantity, price, amount};
                }
            }
    const bool isElsewhere = filled.size() == 1 && (filled[0] < 3 || filled[0] > 5);
    const int quantity = cells.count(2, &Cell::isFigure) > cells.count(2, &Cell::isText) ? 2 : 3;
    const bool isWide = cells.width == ofGrid || (cells.width == ofGrid - 1 && name == 0);
    if (isWide && (name == 0 || cells.count(3, &Cell::isText) == 0) && !isElsewhere &&
        cells.right(quantity, 4, 5) >= most) {
        isGrid = true;
        figures = {3, 4, 5};
        most = cells.right(quantity, 4, 5);
        columns[0].heading.clear(); // A name may be a number.
        name = 0;
    }
    isSure = (isGrid && cells.width == ofGrid) ||
             (most > 0 && cells.dearer(columnOf(Kind::Price), columnOf(Kind::Quantity)) > 0);
    if (isGrid || most > 0)
        filled.clear();
    if (filled.size() == 1 && units(unitBeside(filled[0])) > 0)
        figures = {filled[0], none, none};
    else if (filled.size() == 1)
        figures = {none, none, filled[0]};
    else if (filled.size() > 1) {
        at(Kind::Quantity) = filled[0];
        open = {{Kind::Price, filled.back(), "単価"}, {Kind::Amount, filled.back(), "金額"}};
    }
    columns[size_t(name)].kind = Kind::Name;
    if (isGrid)
        for (const auto &[at, kind] : {std::pair(1, Kind::Specification), {2, Kind::Unit}, {6, Kind::Note}})
            columns[size_t(at)].kind = kind;
    else if (filled.empty() && most == 0 && units(2) > 0)
        columns[2].kind = Kind::Unit;
    else
        for (const int beside : {columnOf(Kind::Price), columnOf(Kind::Quantity)})
            if (beside != none && units(unitBeside(beside)) > 0)
                columns[size_t(unitBeside(beside))].kind = Kind::Unit;
}

QString TableColumns::figureHeadings() const
{
    QString headings;
    for (const Kind kind : {Kind::Price, Kind::Amount})
        if (const int at = columnOf(kind); at != none && isNamed)
            headings += columns[size_t(at)].title + columns[size_t(at)].heading + ' ';
    return headings;
}

// The label of an amount may stand right beside it, below 数量 or 単価.
int TableColumns::nameIn(const QStringList &cells) const
{
    static const QRegularExpression japanese(R"([\p{Han}\p{Hiragana}\p{Katakana}])",
                                             QRegularExpression::UseUnicodePropertiesOption);
    const auto find = [&](const auto &isName) {
        for (int at = 0; at < int(std::min(qsizetype(columns.size()), cells.size())); ++at)
            if (const Column &column = columns[size_t(at)];
                !cells[at].isEmpty() && column.part == 0 && !column.isOfOtherList && isName(column, cells[at]))
                return at;
        return none;
    };
    int name = find([](const Column &column, const QString &) { return column.kind == Kind::Name; });
    if (name == none && !isGrid)
        name = find([&](const Column &column, const QString &cell) {
            return (!column.kind || column.kind == Kind::Specification) && isWord(cell) &&
                   (!isNumbering(column.heading) || cell.contains(japanese));
        });
    const auto amount = figureIn(cells.value(columnOf(Kind::Amount)));
    if (name == none && amount && *amount)
        name = find([&](const Column &column, const QString &cell) {
            const bool isOfFigure = std::ranges::find(figures, std::optional(column.group)) != figures.end();
            return isWord(cell) && (isOfFigure || calledBy(cell) != Called::Item);
        });
    return name;
}

TableRow TableColumns::arrange(const QStringList &cells) const
{
    static const QRegularExpression money("[価率比額円％]");
    TableRow row;
    const int nameAt = nameIn(cells), quantity = columnOf(Kind::Quantity);
    const bool mayBeSizes = quantity != none && !isSum(columns[size_t(quantity)].heading); // and no floors
    int firstFigure = int(columns.size());
    for (const auto &figure : figures)
        if (figure.value_or(none) != none)
            firstFigure = std::min(firstFigure, *figure);
    for (int at = 0; at < int(std::min(qsizetype(columns.size()), cells.size())); ++at) {
        const Column &column = columns[size_t(at)];
        const QString &cell = cells[at];
        if (column.part > 0) {
            row.parts.resize(std::max(row.parts.size(), size_t(column.part)));
            row.parts[size_t(column.part) - 1][*column.kind] = cell;
        }
        if (cell.isEmpty() || column.part > 0)
            continue;
        const auto chosen = std::ranges::find(figures, std::optional(column.group));
        const bool isText = !figureIn(cell), isKnownText = column.kind && !isFigure(column.kind);
        auto kind = column.kind == Kind::Name ? Kind::Specification : column.kind;
        if (at == nameAt)
            kind = Kind::Name;
        else if (column.isOfOtherList || isNumbering(column.heading))
            kind.reset();
        else if (chosen != figures.end() && column.kind != Kind::Unit)
            kind = Kind(size_t(Kind::Quantity) + size_t(chosen - figures.begin()));
        else if (isFigure(kind) || (!isKnownText && !isText &&
                                    (!mayBeSizes || at > quantity || plainHeading(column.heading).contains(money))))
            kind.reset();
        else if (!kind)
            kind = at < firstFigure ? Kind::Specification : Kind::Note;

        if (kind && (kind < Kind::Unit || kind == Kind::Note))
            row[*kind] += (row[*kind].isEmpty() ? "" : " ") + cell;
        else if (kind && row[*kind].isEmpty())
            row[*kind] = column.heading.contains("千円") && !isText ? generalText(*figureIn(cell) * 1000) : cell;
        else if (!column.heading.isEmpty() && !isNumbering(column.heading))
            row.leftOut += (column.title + ' ' + column.heading).trimmed();
    }
    if (isGrid && figureIn(row[Kind::Unit]) && isWord(row[Kind::Quantity])) // in the other order
        std::swap(row[Kind::Unit], row[Kind::Quantity]);
    return row;
}

namespace {

// Flats may be called 101 and 102.
bool isFlat(const QString &cell)
{
    static const QRegularExpression number(R"(^\d{3,4}$)");
    return cell.contains(number);
}

bool hasFigures(const QStringList &cells)
{
    return std::ranges::any_of(cells, [](const QString &it) { return figureIn(it) && !isFlat(it); });
}

bool areHeadings(const QList<QStringList> &rows, qsizetype at, bool areFirst)
{
    const QStringList &cells = rows[at];
    if (hasFigures(cells) || namedFigures(cells) > 1 || !areFirst)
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
bool isDivision(const QStringList &above, const QStringList &cells)
{
    int filled = 0, flats = 0;
    for (qsizetype at = 0; at < cells.size(); ++at) {
        const auto kind = kindOf(above.value(at));
        if (!cells[at].isEmpty() && kind && !isFigure(kind))
            return false;
        filled += !cells[at].isEmpty();
        flats += isFlat(cells[at]);
    }
    return !hasFigures(cells) && (flats == 0 || flats == filled) && (filled > 1 || namedFigures(cells) > 0);
}

bool isBlank(const QStringList &cells)
{
    return std::ranges::all_of(cells, &QString::isEmpty);
}

}

SectionedTable::SectionedTable(const QList<QStringList> &rows, const QStringList &parts)
{
    std::vector<std::pair<QStringList, QStringList>> known; // the headings of each
    QStringList names;
    for (const QString &part : parts)
        names += partIn(part).first;
    qsizetype last = rows.size() - 1;
    while (last > 0 && isBlank(rows[last]))
        --last;
    for (qsizetype at = 0; at < last; ++at) {
        if (!areHeadings(rows, at, known.empty()))
            continue;
        const bool isDivided = isDivision(rows[at], rows[at + 1]);
        const QStringList above = at > 0 && !hasFigures(rows[at - 1]) ? rows[at - 1] : QStringList();
        std::pair headings = isDivided ? std::pair(rows[at], rows[at + 1]) : std::pair(above, rows[at]);
        auto same = std::ranges::find(known, headings);
        if (same == known.end())
            same = std::ranges::find(known, headings.second, &std::pair<QStringList, QStringList>::second);
        const bool hasTitles = same != known.end() && !isDivided && !above.isEmpty() && same->first == above;
        if (sections.empty())
            sections.push_back({0, at, 0, true});
        sections.back().end = at - hasTitles;
        sections.push_back({at + 1 + isDivided, rows.size(), size_t(same - known.begin())});
        if (same == known.end()) {
            columns.emplace_back(headings.first, headings.second, names);
            known.push_back(std::move(headings));
        }
        at += isDivided;
    }
    if (sections.empty()) {
        sections.push_back({0, rows.size(), 0});
        columns.emplace_back();
    }
    for (size_t each = 0; each < columns.size(); ++each) {
        QList<QStringList> below;
        for (const TableSection &section : sections)
            if (section.columns == each && !section.isTitle)
                below += rows.sliced(section.first, section.end - section.first);
        columns[each].fit(below);
    }
}
