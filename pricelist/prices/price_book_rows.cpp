// Changing, moving and marking the rows of the open level.
#include "price_book.h"

#include "document/data/clsEstData.h"
#include "document/data/formula.h"
#include "document/data/unit_words.h"
#include "shell/text/number_format.h"

namespace Prices {

Outcome PriceBook::store(int row, const PriceRow &changed)
{
    if (isReadOnly())
        return Outcome::ReadOnly;
    const bool hadName = !list().rowOrBlank(row)[PriceRow::Name].isEmpty();
    const QString below = list().nameOf(row + 1);
    if (!rows().set(row, changed))
        return Outcome::Full;
    if (!hadName)
        keepName(row + 1, below);
    refreshMarks();
    return Outcome::Done;
}

Outcome PriceBook::store(int row, const PriceItem &changed)
{
    if (isReadOnly())
        return Outcome::ReadOnly;
    if (!priceIndex.items.set(row, changed))
        return Outcome::Full;
    refreshMarks();
    return Outcome::Done;
}

Outcome PriceBook::storeEntered(int row, PriceRow entered)
{
    if (level() == Level::Names && !linkAt(row))
        entered.keepFromLinking();
    return store(row, entered);
}

void PriceBook::nameParent(const QString &name)
{
    if (isReadOnly())
        return;
    if (level() == Level::Names && item().name.isEmpty())
        priceIndex.items.change(itemRow, [&](PriceItem &owner) { owner.name.setText(name); });
    if (level() == Level::SubList && list().owner->name.isEmpty()) {
        names().rows.change(opened.first().row, [&](PriceRow &link) { link.set(PriceRow::Name, name); });
        opened.last().list.owner->name = name;
    }
}

void PriceBook::setLineName(int line, const QString &name)
{
    if (Locked() || name == priceIndex.lineNames[size_t(line)].text())
        return;
    priceIndex.lineNames[size_t(line)].setText(name);
    priceIndex.items.changed = true;
}

void PriceBook::setSuppliers(const QList<Supplier> &suppliers)
{
    if (!Locked())
        priceIndex.setSuppliers(suppliers);
}

// ------------------------------------------------------------------------------------------------ moving rows

// Where other rows have come or gone above it, a row without a name would belong to another one.
void PriceBook::keepName(int row, const QString &name)
{
    while (rows().has(row) && rows()[row] == list().blankRow())
        ++row;
    if (rows().has(row) && rows()[row][PriceRow::Name].isEmpty() && list().nameOf(row) != name)
        rows().change(row, [&](PriceRow &kept) { kept.set(PriceRow::Name, name); });
}

Outcome PriceBook::mayMoveRows() const
{
    if (isReadOnly())
        return Outcome::ReadOnly;
    return quoteMarks.isEmpty() ? Outcome::Done : Outcome::Marked;
}

Outcome PriceBook::LineIns(RowRange range)
{
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    const bool fits = opened.isEmpty() ? priceIndex.items.insert(range.first, QList<PriceItem>(range.count))
                                       : rows().insert(range.first, QList<PriceRow>(range.count, list().blankRow()));
    return fits ? Outcome::Done : Outcome::Full;
}

Outcome PriceBook::LineDel(RowRange range)
{
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    if (range.first > RowCount())
        return Outcome::Nothing;
    QList<int> owned;
    for (int row = range.first; row < range.first + range.count && row <= RowCount(); ++row)
        owned += listBehind(row);
    deleted = {.from = openNumber()};
    if (opened.isEmpty()) {
        deleted.items = priceIndex.items.remove(range.first, range.count);
    }
    else {
        deleted.name = list().nameOf(range.first);
        const QString below = list().nameOf(range.first + range.count);
        deleted.rows = rows().remove(range.first, range.count);
        keepName(range.first, below);
    }
    SetCurRow(std::min(range.first, RowCount()));

    for (const int number : std::as_const(owned))
        if (number > 0 && files.putAside(number)) {
            deleted.putAside += number;
            hasPutAside = true;
        }
    return Outcome::Done;
}

std::optional<PriceList> PriceBook::behind(int row)
{
    const int number = listBehind(row);
    std::optional<PriceList> below = number > 0 ? files.udGet(number, columns) : std::nullopt;
    if (const std::optional<Link> link = linkAt(row); below && link)
        below->owner = {link->kind, list().rows[row][PriceRow::Name]};
    return below;
}

int PriceBook::rowsBehind(RowRange range)
{
    int count = 0;
    for (int row = range.first; row < range.first + range.count && row <= RowCount(); ++row)
        if (const std::optional<PriceList> below = behind(row))
            count += below->rows.count();
    return count;
}

int PriceBook::deletedCount() const
{
    return deleted.from == openNumber() ? int(deleted.items.size() + deleted.rows.size()) : 0;
}

Outcome PriceBook::revive()
{
    if (deletedCount() == 0)
        return Outcome::Nothing;
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    if (!opened.isEmpty() &&
        std::ranges::any_of(list().rows.all().mid(CurRow() - 1, deletedCount()), &PriceRow::isSupplierRow))
        return Outcome::SponsorRow;
    const QString below = opened.isEmpty() ? QString() : list().nameOf(CurRow());
    if (!(opened.isEmpty() ? priceIndex.items.insert(CurRow(), deleted.items) : rows().insert(CurRow(), deleted.rows)))
        return Outcome::Full;
    if (!opened.isEmpty()) {
        keepName(CurRow(), deleted.name);
        keepName(CurRow() + int(deleted.rows.size()), below);
    }
    for (const int number : std::exchange(deleted, {}).putAside)
        files.takeBack(number);
    return Outcome::Done;
}

Outcome PriceBook::group()
{
    if (level() != Level::Names)
        return Outcome::Nothing;
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    if (linkAt(CurRow()))
        return Outcome::Link;
    if (currentRow().isSupplierRow())
        return Outcome::SponsorRow;

    const QString name = currentRow() == list().blankRow() ? QString() : list().nameOf(CurRow());
    const auto belongs = [&](const PriceRow &row) {
        return !row.link() && (row[PriceRow::Name] == name || row[PriceRow::Name].isEmpty());
    };
    int next = CurRow() + 1;
    while (rows().has(next) && belongs(rows()[next]))
        ++next;
    if (!name.isEmpty()) // Only a link with a name can be dissolved.
        rows().change(CurRow(), [&](PriceRow &first) { first.set(PriceRow::Name, name); });
    return branch(Link::Variants, next - CurRow());
}

Outcome PriceBook::makeSupplierRow()
{
    if (level() != Level::Names)
        return Outcome::Nothing;
    if (isReadOnly())
        return Outcome::ReadOnly;
    return linkAt(CurRow()) ? Outcome::Link : branch(Link::Products, 0);
}

// The current row becomes the link to a new sub-list, which takes so many rows from there on, and is opened.
Outcome PriceBook::branch(Link::Kind kind, int rowsToMove)
{
    const int row = CurRow();
    const QString content = currentRow()[PriceRow::Content];
    PriceList parent = names();
    if (!parent.rows.set(row, currentRow()))
        return Outcome::Full;
    PriceList below{
        .number = NewListNumber(), .columns = parent.columns, .owner = {{kind, parent.rows[row][PriceRow::Name]}}};
    if (below.number == 0)
        return Outcome::NoNumber;
    below.rows = PriceTable(parent.rows.all().mid(row - 1, rowsToMove));
    if (rowsToMove > 1)
        parent.rows.remove(row + 1, rowsToMove - 1);
    parent.rows.change(row, [&](PriceRow &link) { link.setLink({kind, below.number}); });

    if (!files.udSave(below))
        return Outcome::Failed;
    if (!udPut(parent)) {
        removeList(below.number);
        return Outcome::Failed;
    }
    udRemove();
    names() = parent;
    below.rows.changed = rowsToMove == 0; // If it is left without a row, the link goes again.
    opened.append({.list = below, .replaced = rowsToMove == 0 ? content : QString()});
    return Outcome::Done;
}

Outcome PriceBook::dissolve()
{
    if (level() != Level::SubList || linkRow().link()->kind != Link::Variants || linkRow()[PriceRow::Name].isEmpty())
        return Outcome::Nothing;
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;

    const int number = list().number;
    const int row = opened.first().row;
    PriceList parent = names();
    parent.widen(list().columns);
    QList<PriceRow> variants = list().rows.all();
    if (variants.isEmpty()) {
        variants += parent.rows[row];
        variants[0].set(PriceRow::Content, "");
    }
    for (PriceRow &variant : variants) {
        variant.widen(parent.columns);
        variant.set(PriceRow::Name, linkRow()[PriceRow::Name]);
        variant.keepFromLinking();
    }
    if (!parent.rows.set(row, variants.first()) || !parent.rows.insert(row + 1, variants.sliced(1)))
        return Outcome::Full;

    if (!files.mayRemove(number) || !udPut(parent))
        return Outcome::Failed;
    opened.removeLast();
    names() = parent;
    removeList(number);
    return Outcome::Done;
}

// ------------------------------------------------------------------------------------------------ raising

// A formula counts as in an estimate. What it reads of other lines is only there.
static std::optional<Money> figureOf(const QString &price)
{
    if (!price.startsWith(u'='))
        return toMoney(price);
    clsEstData sheet;
    sheet.price(1, Side::Estimate, price);
    const Money figure = Formula::refers(price) ? Money() : Formula(sheet).figure(1, DataColumn::Price, Side::Estimate);
    return figure ? std::optional(figure) : std::nullopt;
}

// It keeps its decimals, and has at least three digits, or a small price would stay where it is.
static QString raised(Money price, Money percent)
{
    const Money now = price * percent / 100;
    const int needed = abs(now) >= 100 ? 0 : abs(now) >= 10 ? 1 : abs(now) >= 1 ? 2 : 3;
    return generalText(basQuillon::RoundDec(now, std::max(int(generalText(price).section(u'.', 1).size()), needed)));
}

// Percents follow the list price.
static PriceRow raised(PriceRow row, const PriceBook::Raise &raise, const QString &called, ChangeAccount &account)
{
    const PriceRow before = row;
    QStringList staying;
    const auto apply = [&](PriceRow::Column column, const QString &word = {}) {
        const QString price = row[column];
        const bool isShown = price.startsWith(u'=') || leadingNumber(price) != 0;
        if (!isShown || price.endsWith(u'%'))
            return;
        const std::optional<Money> figure = figureOf(price);
        if (UnitWords::isPercent(row[PriceRow::Unit]))
            staying += word + price + "（％の率）";
        else if (!figure)
            staying += word + price;
        else
            row.set(column, raised(*figure, raise.percent));
    };
    apply(PriceRow::ListPrice, "定価 ");
    if (raise.withCosts)
        apply(PriceRow::Cost, "原価 ");
    for (int line = 0; line < priceLines; ++line)
        apply(PriceRow::price(line));
    row.datePrices(before);
    if (row.link()) // The list shows none of its prices.
        return row;
    if (!staying.isEmpty())
        account.stays(called, staying.join("、"));
    else if (row != before)
        ++account.lines;
    return row;
}

// Only the rows of a names list lead further.
std::optional<QList<PriceList>> PriceBook::listsOf(RowRange range)
{
    QList<int> numbers;
    const auto add = [&](int number) {
        if (number > 0 && !numbers.contains(number))
            numbers += number;
    };
    for (int row = range.first; row < range.first + range.count && row <= RowCount(); ++row)
        add(listBehind(row));
    QList<PriceList> lists;
    for (qsizetype next = 0, direct = opened.isEmpty() ? numbers.size() : 0; next < numbers.size(); ++next) {
        const std::optional<PriceList> found = files.udGet(numbers[next], columns);
        if (!found || !isSound(*found))
            return {};
        lists += *found;
        for (const PriceRow &row : next < direct ? found->rows.all() : QList<PriceRow>())
            add(row.link() ? row.link()->list : 0);
    }
    if (!opened.isEmpty())
        lists += list();
    return lists;
}

Outcome PriceBook::raise(const QList<PriceList> &before, RowRange range, const Raise &change, ChangeAccount &account)
{
    if (const Outcome refusal = mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    account.rest = "次の%1行には、そのままの数字があります。";
    QList<PriceList> after = before;
    for (PriceList &list : after)
        for (int row = 1; row <= list.rows.count(); ++row)
            if (list.number != openNumber() || (row >= range.first && row < range.first + range.count))
                list.rows.change(row, [&](PriceRow &each) {
                    const QString called = list.nameOf(row) + ' ' + each[PriceRow::Content];
                    each = raised(each, change, called.trimmed(), account);
                });
    const auto rowsOf = [](const PriceList &list) { return list.rows.all(); };
    if (std::ranges::equal(before, after, {}, rowsOf, rowsOf))
        return Outcome::Nothing;
    for (qsizetype i = 0; i < after.size(); ++i)
        if (!files.udSave(after[i])) {
            while (--i >= 0)
                (void)files.udSave(before[i]);
            return Outcome::Failed;
        }
    if (!opened.isEmpty()) {
        opened.last().list = after.last();
        rows().changed = false;
    }
    return Outcome::Done;
}

// ------------------------------------------------------------------------------------------------ quoting

QuoteMarks::Mark PriceBook::markOf(int row, int line) const
{
    const QuoteLine quoted = record(row, line);
    return opened.isEmpty() ? QuoteMarks::Mark{keyOf(row), line, quoted, quoted.name}
                            : QuoteMarks::Mark{keyOf(row), line, quoted, item().name.text(), list().owner};
}

// Its row may stand elsewhere by now.
void PriceBook::markAgain(const QuoteMarks::Mark &mark)
{
    QList<QuoteLine> lines;
    if (mark.key.list == 0)
        for (const PriceItem &each : priceIndex.items.all())
            lines += oneData(each);
    else if (std::optional<PriceList> stored = files.udGet(mark.key.list, columns)) {
        stored->owner = mark.owner;
        for (int row = 1; row <= stored->rows.count(); ++row)
            lines += oneData(*stored, row, mark.line);
    }

    const auto wordsOf = [](const QuoteLine &line) { return QStringList{line.name, line.specification, line.unit}; };
    std::optional<QuoteMarks::Mark> found;
    for (int row = 1; row <= lines.size(); ++row)
        if (wordsOf(lines[row - 1]) == wordsOf(mark.record) &&
            (!found || std::abs(row - mark.key.row) < std::abs(found->key.row - mark.key.row)))
            found = {{mark.key.list, row}, mark.line, lines[row - 1], mark.item, mark.owner};
    if (found)
        (void)quoteMarks.set(*found);
}

// A row without a name follows the one above it.
void PriceBook::refreshMarks()
{
    for (const QList<QuoteMarks::Mark> marks = quoteMarks.all(); const QuoteMarks::Mark &mark : marks)
        if (mark.key.list == openNumber() && linkAt(mark.key.row))
            quoteMarks.remove(mark.key);
        else if (mark.key.list == openNumber())
            (void)quoteMarks.set(markOf(mark.key.row, mark.line));
}

Outcome PriceBook::udTake()
{
    const int row = CurRow();
    if (row > RowCount())
        return Outcome::Nothing;
    if (linkAt(row))
        return Outcome::Link;
    const std::optional<int> marked = markedLine(row);
    const int line = marked ? (*marked + 1) % priceLines : udPos;
    if (marked && (level() == Level::Items || line == udPos)) {
        udRemove();
        return Outcome::Done;
    }
    return quoteMarks.set(markOf(row, line)) ? Outcome::Done : Outcome::Full;
}

// The variants of a name are quoted in its place; a supplier's products are not.
std::optional<QList<QuoteLine>> PriceBook::records(const QList<int> &rows, const std::function<void(int)> &progress)
{
    QList<QuoteLine> lines;
    for (const int row : rows) {
        const std::optional<Link> link = linkAt(row);
        if (!link) {
            lines += record(row, udPos);
        }
        else if (link->kind == Link::Variants) {
            const std::optional<PriceList> below = behind(row);
            if (!below || !isSound(*below))
                return {};
            for (int variant = 1; variant <= below->rows.count(); ++variant)
                lines += oneData(*below, variant, udPos);
        }
        if (progress)
            progress(int(lines.size()));
    }
    return lines;
}

}
