#include "table_columns.h"

#include "table_words.h"

#include "document/data/unit_words.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;
using Columns = QList<int>;

constexpr int none = -1;

QString plainHeading(const QString &cell)
{
    static const QRegularExpression remark("（[^）]*）?|　");
    return basQuillon::A2Z(cell).remove(remark); // "金　額（円）"
}

}

std::optional<Kind> columnKind(const QString &heading)
{
    static const std::pair<std::optional<Kind>, QRegularExpression> kinds[] = {
        {Kind::Attributes, QRegularExpression("^Ｎ[ｏＯ]|^№|(?:番号|コード)$")}, // numbers of the rows
        {std::nullopt, QRegularExpression("当た?り|坪|㎡|別途")},                // prices of one unit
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

namespace {

bool isSum(const QString &heading)
{
    static const QRegularExpression sum("^[小合総]?計$");
    return plainHeading(heading).contains(sum);
}

bool isFigure(std::optional<Kind> kind)
{
    return kind >= Kind::Quantity && kind <= Kind::Amount;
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
    const int named = hasFigures(cells) ? 0 : namedFigures(cells);
    if (named != 1 || !areFirst)
        return named > 1;
    const auto below = std::find_if(rows.begin() + at + 1, rows.end(), [](const QStringList &row) {
        return std::ranges::any_of(row, [](const QString &it) { return figureIn(it).has_value(); });
    });
    const auto isAboveFigure = [&](const QString &cell) {
        const qsizetype column = &cell - cells.data(); // "小計" may stand above a thing called 3.
        return column > 0 && isFigure(columnKind(cell)) && figureIn(below->value(column));
    };
    return below != rows.end() && std::ranges::any_of(cells, isAboveFigure);
}

// The second of two rows of headings stands below the figures of the first: it divides some of them, or says what they
// are. A title of the lines may stand below them, too.
bool isDivision(const QStringList &titles, const QStringList &headings, const QStringList &cells)
{
    const auto isBelowBlank = [&](const QString &cell) {
        return !cell.isEmpty() && headings.value(&cell - cells.data()).isEmpty();
    };
    const auto isBelowFigure = [&](const QString &cell) {
        qsizetype at = &cell - cells.data();
        const auto above = [&] { return headings.value(at).isEmpty() ? titles.value(at) : headings[at]; };
        while (at > 0 && above().isEmpty()) // Each holds until the next one.
            --at;
        const auto kind = columnKind(above());
        return cell.isEmpty() || (kind ? kind == Kind::Unit || isFigure(kind) : at > 0);
    };
    const auto saysWhatItIs = [&](const QString &cell) {
        const bool isKnown = columnKind(headings.value(&cell - cells.data())) || columnKind(cell);
        return cell.isEmpty() || (isKnown && !figureIn(cell) && !countedUnitIn(cell));
    };
    return !hasFigures(cells) && !cells.join(QString()).isEmpty() && std::ranges::all_of(cells, isBelowFigure) &&
           (std::ranges::any_of(cells, isBelowBlank) || std::ranges::all_of(cells, saysWhatItIs));
}

// "101号室", "１０１号室 数量" and "数量（101号室）" name a part, and perhaps the figure.
QString partIn(const QString &heading)
{
    static const QRegularExpression others("(?:数量|員数|単価|金額)(?:（(?:円|税.)）)?|[　（）]");
    return basQuillon::A2Z(heading).remove(others);
}

QList<TableColumn> columnsBelow(const QStringList &titles, const QStringList &headings, const QStringList &parts)
{
    const bool isDivided = namedFigures(titles) > 1;
    const auto names = [all = titles + headings](Kind kind) {
        return std::ranges::find(all, std::optional(kind), columnKind) != all.end();
    };
    QList<TableColumn> columns;
    QString title;
    for (qsizetype at = 0; at < headings.size(); ++at) {
        const QString upper = titles.value(at), &lower = headings[at];
        title = upper.isEmpty() ? title : upper; // It holds until the next one.
        TableColumn column{.heading = lower.isEmpty() ? upper : (title + ' ' + lower).trimmed(),
                           .kind = columnKind(lower.isEmpty() ? upper : lower)};
        if (isDivided && !lower.isEmpty() && (!column.kind || isSum(lower)) && isFigure(columnKind(title)))
            column.kind = columnKind(title);
        else if (isSum(lower) && names(Kind::Unit) && names(Kind::Price) && !names(Kind::Quantity))
            column.kind = Kind::Quantity; // that of all floors or flats
        const Kind figure = isFigure(column.kind) ? *column.kind : names(Kind::Unit) ? Kind::Quantity : Kind::Amount;
        for (int part = 1; part <= parts.size() && column.part == 0; ++part) {
            const QString name = partIn(parts[part - 1]);
            const auto isTaken = [&](const TableColumn &it) { return it.part == part && it.kind == figure; };
            if (!name.isEmpty() && (name == partIn(lower) || name == partIn(column.heading)) &&
                std::ranges::none_of(columns, isTaken)) // The next one may have the same name.
                column = {column.heading, figure, part};
        }
        columns += column;
    }
    return columns;
}

// What a column holds
struct Held {
    bool areFigures() const { return figures > 0 && figures >= texts; }
    bool areShares() const { return figures > 0 && figures == shares; }
    bool areUnits() const { return units > 0 && units == texts; }
    bool countRows() const; // 1, 2, 3, perhaps anew on each page
    bool hasUnitsApart(const Held &beside) const;

    QList<double> numbers; // also those of "12㎡" and "一式"; 0: none
    double sum = 0;
    QStringList cells;
    int figures = 0, shares = 0, texts = 0, units = 0, lumpSums = 0;
};

bool Held::countRows() const
{
    double last = 0;
    return std::ranges::all_of(numbers, [&](double number) {
        const bool isNext = number == 0 || number == last + 1 || (number == 1 && last > 1);
        last = number == 0 ? last : number;
        return isNext;
    });
}

// "12枚" stands beside 桧.
bool Held::hasUnitsApart(const Held &beside) const
{
    return std::ranges::any_of(cells, [&](const QString &cell) {
        const QString other = beside.cells[&cell - cells.data()];
        const auto counted = countedUnitIn(cell);
        return counted && !other.isEmpty() && basQuillon::A2Z(counted->unit) != basQuillon::A2Z(other);
    });
}

QList<Held> heldBy(const QList<QStringList> &rows, qsizetype width)
{
    constexpr qsizetype longestUnit = 4;
    QList<Held> columns(width);
    for (const QStringList &row : rows)
        for (qsizetype at = 0; at < width; ++at) {
            const QString cell = row.value(at);
            const bool isText = !cell.isEmpty() && !figureIn(cell);
            const auto counted = isText ? countedUnitIn(cell) : std::nullopt;
            const double number = figureIn(counted ? counted->quantity : cell).value_or(Money()).number();
            const bool isFormula = cell.startsWith(u'=');
            Held &held = columns[at];
            held.cells += cell;
            held.numbers += number;
            held.sum += number;
            held.figures += number != 0 || isFormula;
            held.shares += number != 0 && (cell.endsWith(u'%') || cell.endsWith(u'％'));
            held.texts += isText;
            held.units += isText && !counted && !isFormula && cell.size() <= longestUnit;
            held.lumpSums += cell == UnitWords().lumpSum;
        }
    return columns;
}

struct Figures {
    int quantity = none, price = none, amount = none;
};

// Where quantity × price is the amount in most rows. If it could be the other way round, the prices are the higher
// figures.
std::optional<Figures> productIn(const QList<Held> &held, const Columns &quantities, const Columns &prices,
                                 const Columns &amounts)
{
    std::optional<Figures> product;
    std::pair most(1, false);
    for (const int amount : amounts)
        for (const int quantity : quantities)
            for (const int price : prices) {
                int right = 0, complete = 0;
                for (qsizetype row = 0; row < held[amount].numbers.size(); ++row)
                    if (const double worth = held[quantity].numbers[row] * held[price].numbers[row],
                        said = held[amount].numbers[row];
                        worth != 0 && said != 0) {
                        ++complete;
                        right += std::abs(worth - said) < 1 || std::abs(worth / 100 - said) < 1; // ％
                    }
                const std::pair reached(right, held[quantity].sum < held[price].sum);
                if (quantity != price && quantity != amount && price != amount && 2 * right > complete &&
                    reached >= most) {
                    most = reached;
                    product = {quantity, price, amount};
                }
            }
    return product;
}

// The texts before the figures belong to the 内容, and so do sizes and models before the quantity. Others are notes.
TableColumns wayWith(QList<TableColumn> columns, const QList<Held> &held, const Figures &figures, const QString &name)
{
    static const QRegularExpression money("[価率比額円％]"), numbering("^(?:項|＃|Ｎ[ｏＯ]．?)?$");
    const auto &[quantity, price, amount] = figures;
    const auto text = std::ranges::find_if(held, [](const Held &it) { return it.texts > it.figures; });
    const int last = std::max({quantity, price, amount});
    const bool haveSizes = quantity != none && !isSum(columns[quantity].heading); // and no floors
    for (int at = 0; at < columns.size(); ++at) {
        auto &[heading, kind, part] = columns[at];
        const bool isSize = haveSizes && at < quantity && !plainHeading(heading).contains(money);
        const bool isNumber = at < text - held.begin() && held[at].areFigures() &&
                              (held[at].countRows() || plainHeading(heading).contains(numbering));
        if (part == 0 && isFigure(kind))
            kind.reset();
        else if (!kind && isNumber)
            kind = Kind::Attributes;
        else if (!kind && (isSize || !held[at].areFigures() || (heading.isEmpty() && held[at].areShares())))
            kind = at < last || last == none ? Kind::Specification : Kind::Note;
    }
    for (const auto &[column, kind] :
         {std::pair(quantity, Kind::Quantity), {price, Kind::Price}, {amount, Kind::Amount}})
        if (column != none)
            columns[column].kind = kind;
    for (const int beside : {quantity + 1, quantity - 1})
        if (haveSizes && beside > 0 && held.value(beside).areUnits() && !held[quantity].hasUnitsApart(held[beside]) &&
            !std::ranges::count(columns, Kind::Unit, &TableColumn::kind))
            columns[beside].kind = Kind::Unit;
    return {.columns = std::move(columns), .name = name};
}

void findWaysByHeadings(TableSection &section, const QList<TableColumn> &columns, const QList<Held> &held)
{
    const auto columnsOf = [&](std::optional<Kind> kind) {
        Columns empty, filled;
        for (int at = 0; at < columns.size(); ++at)
            if (columns[at].kind == kind && columns[at].part == 0)
                (held[at].figures > 0 ? filled : empty) += at;
        return filled.isEmpty() ? empty.first(std::min(empty.size(), qsizetype(1))) : filled;
    };
    const auto isOfAll = [&](int at) { return isSum(columns[at].heading); };
    const auto isPlain = [&](int at) { return isOfAll(at) || plainHeading(columns[at].heading) == "金額"; };
    const auto only = [](const Columns &all) { return all.size() == 1 ? all.front() : none; };

    const Columns quantities = columnsOf(Kind::Quantity), prices = columnsOf(Kind::Price), others = columnsOf({});
    Columns amounts = columnsOf(Kind::Amount);
    if (amounts.size() > 2 && std::ranges::count_if(amounts, isPlain) == 1)
        amounts = {*std::ranges::find_if(amounts, isPlain)}; // It is the sum of the others.
    else if (!std::ranges::all_of(amounts, isOfAll))
        amounts.removeIf(isOfAll);

    for (const int amount : amounts) {
        const auto product = productIn(held, quantities.isEmpty() ? others : quantities, // "人工" and "日当"
                                       prices.isEmpty() ? others : prices, {amount});
        section.ways.push_back(wayWith(columns, held, product.value_or(Figures{only(quantities), only(prices), amount}),
                                       columns[amount].heading));
    }
    const auto nameOf = [&](const Columns &of, int at) {
        return of.size() > 1 ? columns[at].heading + ' ' : QString();
    };
    const auto orNone = [](const Columns &all) { return all.isEmpty() ? Columns{none} : all; };
    for (const int price : amounts.isEmpty() ? orNone(prices) : Columns())
        for (const int quantity : orNone(quantities))
            section.ways.push_back(
                wayWith(columns, held, {quantity, price, none}, nameOf(prices, price) + nameOf(quantities, quantity)));
    const QString kind = !amounts.isEmpty() ? "金額" : prices.size() > 1 ? "単価" : "数量";
    section.question = QString("%1の列が%2つあります。どちらを入れますか。").arg(kind).arg(section.ways.size());
}

// In the order of this program, unless the figures stand elsewhere
void findWaysByFigures(TableSection &section, const QList<Held> &held)
{
    const QList<Kind> ours{Kind::Name,  Kind::Specification, Kind::Unit, Kind::Quantity,
                           Kind::Price, Kind::Amount,        Kind::Note};
    const auto text = std::ranges::find_if(held, &Held::texts);
    const int name = text == held.end() ? 0 : int(text - held.begin());
    Columns figures;
    for (int at = name + 1; at < held.size(); ++at)
        if (held[at].areFigures() && !held[at].areShares())
            figures += at;
    const bool isWide = held.size() == ours.size() || (held.size() == ours.size() - 1 && name == 0);
    const auto own = isWide ? productIn(held, {3}, {4}, {5}) : std::nullopt;
    const auto product = own ? own : productIn(held, figures, figures, figures);
    const bool isOurs = own || figures.isEmpty() || (isWide && !product);
    QList<TableColumn> columns(held.size()); // Those before the name only number the rows.
    for (int at = 0; at < (isOurs ? held.size() : name + 1); ++at)
        columns[at].kind = isOurs ? ours.value(at, Kind::Note) : at < name ? Kind::Attributes : Kind::Name;
    if (figures.isEmpty())
        return section.ways.push_back({.columns = columns, .isOurs = true});
    const auto add = [&](const Figures &way, const QString &called = {}) {
        section.ways.push_back(wayWith(columns, held, way, called));
        section.ways.back().isOurs = isOurs;
    };
    const int last = figures.back(), quantity = figures.size() > 1 ? figures.front() : none;
    const auto isCounted = [&](int unit) { // 式 counts once.
        const Held it = held.value(unit);
        return quantity == none && unit > name && it.areUnits() &&
               (it.lumpSums < it.units || held[last].sum == held[last].figures);
    };
    section.question = "見出しがありません。最後の数字はどちらですか。";
    if (product)
        return add(*product);
    if (isOurs && (figures.size() > 1 || isCounted(2)))
        return add({3, 4, 5});
    if (isCounted(last - 1) || isCounted(last + 1))
        return add({.quantity = last});
    if (isOurs && last == 3)
        add({.quantity = last}, "数量");
    else if (quantity != none || (isOurs && last == 4))
        add({quantity, last, none}, "単価");
    add({quantity, none, last}, "金額");
}

void findWays(TableSection &section, const QStringList &parts)
{
    QStringList headings = section.headings;
    headings.resize(std::ranges::max(section.rows + QList{headings, section.titles}, {}, &QStringList::size).size());
    const QList<Held> held = heldBy(section.rows.sliced(section.above), headings.size());
    if (section.headings.isEmpty())
        findWaysByFigures(section, held);
    else
        findWaysByHeadings(section, columnsBelow(section.titles, headings, parts), held);
}

bool hasAmounts(const TableSection &section)
{
    return std::ranges::any_of(section.rows, [&](const QStringList &row) {
        return std::ranges::any_of(row, [&](const QString &cell) {
            const auto kind = columnKind(section.headings.value(&cell - row.data()));
            return (kind == Kind::Price || kind == Kind::Amount) && figureIn(cell);
        });
    });
}

// On the next page. Without amounts a title that names no column stays, or a column of prices would miss its lines.
bool areRepeated(const TableSection &above, const QStringList &row)
{
    return row == above.headings || (row == above.titles && (namedFigures(row) > 0 || hasAmounts(above)));
}

// Another list may stand beside this one. It comes below all others.
void moveListBeside(QList<QStringList> &table, qsizetype at)
{
    const QStringList headings = table[at];
    const auto first = std::ranges::find_if_not(headings, &QString::isEmpty);
    const qsizetype second = headings.indexOf(*first, first - headings.begin() + 1), end = table.size();
    if (second < 0 || isFigure(columnKind(*first)) || namedFigures(headings.first(second)) == 0)
        return;
    for (qsizetype row = at; row < end; ++row) {
        table += table[row].mid(second);
        table.last().resize(std::max(second, table.last().size())); // Its headings may be the same.
        table[row].resize(std::min(second, table[row].size()));
    }
}

}

int namedFigures(const QStringList &headings)
{
    const auto isNamed = [&](Kind kind) {
        return std::ranges::find(headings, std::optional(kind), columnKind) != headings.end();
    };
    return isNamed(Kind::Unit) + isNamed(Kind::Quantity) + isNamed(Kind::Price) + isNamed(Kind::Amount);
}

TableRow TableColumns::arrange(const QStringList &cells) const
{
    // The first text or model is the name if there is none. That of a sum may stand right beside its amount.
    const auto isName = [&](const QString &cell) {
        const auto kind = columns[&cell - cells.data()].kind;
        const bool isText = !cell.isEmpty() && !figureIn(cell) && !countedUnitIn(cell);
        return kind == Kind::Specification ? !cell.isEmpty() : isText && kind != Kind::Unit && kind != Kind::Note;
    };
    const auto isBelowName = [&](const QString &cell) {
        return !cell.isEmpty() && columns[&cell - cells.data()].kind == Kind::Name;
    };
    auto name = std::ranges::find_if(cells, isBelowName);
    if (name == cells.end() && !isOurs)
        name = std::ranges::find_if(cells, isName);
    TableRow arranged;
    for (auto cell = cells.begin(); cell != cells.end(); ++cell) {
        const TableColumn &column = columns[cell - cells.begin()];
        const auto kind = cell == name ? Kind::Name : column.kind == Kind::Name ? Kind::Specification : column.kind;
        const auto figure = kind == Kind::Price || kind == Kind::Amount ? figureIn(*cell) : std::nullopt;
        if (column.part > 0) {
            arranged.parts.resize(std::max(arranged.parts.size(), size_t(column.part)));
            arranged.parts[size_t(column.part) - 1][*column.kind] = *cell;
        }
        else if (!cell->isEmpty() && !kind)
            arranged.leftOut +=
                column.heading.isEmpty() ? QString("%1列目").arg(&*cell - cells.data() + 1) : column.heading;
        else if (figure && column.heading.contains("千円"))
            arranged[*kind] = generalText(*figure * 1000);
        else if (!cell->isEmpty() && kind && kind != Kind::Attributes)
            arranged[*kind] += (arranged[*kind].isEmpty() ? "" : " ") + *cell;
    }
    return arranged;
}

std::vector<TableSection> sectionsOf(QList<QStringList> table, const QStringList &parts)
{
    std::vector<TableSection> sections(1);
    for (qsizetype at = 0; at < table.size(); ++at) {
        const bool isFirst = sections.back().headings.isEmpty();
        if (!isFirst && areRepeated(sections.back(), table[at]))
            continue;
        if (at + 1 == table.size() || !areHeadings(table, at, isFirst)) {
            sections.back().rows += table[at];
            continue;
        }
        moveListBeside(table, at);
        TableSection &section = isFirst ? sections.back() : sections.emplace_back();
        section.above = section.rows.size();
        if (isDivision(at > 0 ? table[at - 1] : QStringList(), table[at], table[at + 1]))
            section.titles = table[at++];
        else if (at > 0 && !hasFigures(table[at - 1]) && !isBlankOrSum(table[at - 1]))
            section.titles = table[at - 1];
        section.headings = table[at];
    }
    for (TableSection &section : sections) {
        findWays(section, parts);
        section.columns = section.ways.front();
    }
    return sections;
}
