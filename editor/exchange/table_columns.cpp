#include "table_columns.h"

#include "written_figure.h"

#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;

constexpr bool isFigure(std::optional<Kind> kind)
{
    return kind >= Kind::Quantity && kind <= Kind::Amount;
}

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
    static const std::pair<Kind, QStringList> figures[] = {{Kind::Unit, {"単位"}},
                                                           {Kind::Quantity, {"数量", "員数"}},
                                                           {Kind::Price, {"単価"}},
                                                           {Kind::Amount, {"金額", "価格", "合価", "工事費"}}};
    static const std::pair<Kind, QStringList> texts[] = {
        {Kind::Name, {"名称", "品名", "品目", "項目", "工種", "種別", "細別", "細目", "科目", "費目", "工事区分"}},
        {Kind::Specification, {"内容", "規格", "仕様", "形状", "寸法"}},
        {Kind::Note, {"備考", "摘要"}}};
    if (isNumbering(heading))
        return {};
    const QString plain = plainHeading(heading);
    for (const auto &[kind, words] : figures)
        if (std::ranges::any_of(words, [&](const QString &word) { return plain.endsWith(word); })) // "見積金額"
            return kind;
    for (const auto &[kind, words] : texts)
        if (std::ranges::any_of(words, [&](const QString &word) { return plain.contains(word); })) // "名称・規格"
            return kind;
    return {};
}

// The second of two heading rows divides what the first has named.
bool isPartOfHeading(const QString &cell)
{
    static const QStringList words{"当初", "変更", "今回", "前回", "増減", "設計",
                                   "契約", "実施", "材料", "労務", "円"};
    return cell.isEmpty() || kindOf(cell) || plainHeading(cell).isEmpty() || words.contains(plainHeading(cell));
}

// "金額（労務費）"
bool isPart(const QString &heading)
{
    return heading.contains(u'（');
}

QStringList merged(const QStringList &above, const QStringList &below)
{
    QStringList headings;
    QString group; // "材料費" above 単価 and 金額, and then "労務費" above others
    for (qsizetype column = 0; column < std::max(above.size(), below.size()); ++column) {
        const QString upper = above.value(column), lower = below.value(column);
        if (!upper.isEmpty())
            group = kindOf(upper) ? QString() : upper;
        headings += !kindOf(lower)    ? (upper.isEmpty() ? lower : upper)
                    : group.isEmpty() ? lower
                                      : lower + u'（' + group + u'）';
    }
    return headings;
}

}

TableColumns::TableColumns() : isGrid(true)
{
    for (const Kind kind :
         {Kind::Name, Kind::Specification, Kind::Unit, Kind::Quantity, Kind::Price, Kind::Amount, Kind::Note})
        columns.push_back({kind, {}, int(kind)});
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
    if (kind == Kind::Amount && has(*kind) && !isPart(heading))
        leaveOutParts();
    if (kind && *kind >= Kind::Unit && *kind <= Kind::Amount && has(*kind)) // "変更数量"
        kind.reset();
    columns.push_back({kind, heading, int(columns.size())});
}

// Behind 材料費 and 労務費, each with a price and an amount, a 金額 of its own says what the line is worth.
void TableColumns::leaveOutParts()
{
    for (Column &column : columns)
        if ((column.kind == Kind::Price || column.kind == Kind::Amount) && isPart(column.heading))
            column.kind.reset();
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

// "工事名称 | 第一小学校 | 見積金額" is the title of a table.
bool TableColumns::describeTable() const
{
    const auto isForeign = [](const Column &column) { return !column.kind && !isNumbering(column.heading); };
    const bool hasFigures = has(Kind::Quantity) || has(Kind::Price) || has(Kind::Amount);
    return has(Kind::Name) && hasFigures && (known() > 2 || std::ranges::none_of(columns, isForeign));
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
        if (kind && (isText || row[*kind].isEmpty()))
            row[*kind] += (row[*kind].isEmpty() ? "" : " ") + cell;
        else if (const QString &heading = columns[size_t(column.group)].heading;
                 !heading.isEmpty() && !isNumbering(heading))
            row.leftOut += heading;
    }
    QString &unit = row[Kind::Unit], &quantity = row[Kind::Quantity];
    const bool isOtherWay = isGrid && !quantity.isEmpty() && !figureIn(quantity) && !quantity.startsWith(u'=') &&
                            (unit.isEmpty() || figureIn(unit));
    if (isOtherWay)
        std::swap(unit, quantity);
    return row;
}

namespace {

struct Headings {
    TableColumns columns;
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
        return {{TableColumns(), 0, rows.size()}};

    // Whoever copies from the middle of one page to the next has lines above the headings.
    TableSection &above = sections.front();
    above.isTitle = std::none_of(rows.begin(), rows.begin() + above.end,
                                 [&](const QStringList &cells) { return isItem(above.columns.arrange(cells)); });
    return sections;
}
