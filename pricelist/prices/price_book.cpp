// Opening, saving, and the moves between the levels.
#include "price_book.h"

#include <ranges>

namespace Prices {

using Use = PriceFolder::Use;

PriceBook::PriceBook(PriceQuestions &user) : questions(user), files({}, user) {}

void PriceBook::open(const QString &path)
{
    if (path != files.path())
        files = PriceFolder(path, questions);
    take(Folder::exists(path) ? files.uiGet().value_or(PriceFolder::Opened()) : PriceFolder::Opened());
}

void PriceBook::take(const PriceFolder::Opened &fresh)
{
    files.mayWrite = fresh.writable;
    priceIndex = fresh.index;
    itemsAtFirst = priceIndex.items.count();
    itemRow = 1;
    opened.clear();
    deleted = {};
    quoteMarks.clear();
}

bool PriceBook::isReadOnly() const
{
    return Locked() || std::ranges::any_of(opened, [](const OpenList &open) { return open.list.damaged; });
}

QString PriceBook::told(const QString &refusal) const
{
    const QString why = files.whyReadOnly();
    return why.isEmpty() ? refusal : refusal + '\r' + why;
}

QString PriceBook::lineName(int line) const
{
    const QString name = priceIndex.lineNames[size_t(line)].text();
    return name.isEmpty() ? QString("%1行目").arg(line + 1) : name;
}

bool PriceBook::isChanged() const
{
    return priceIndex.items.changed ||
           std::ranges::any_of(opened, [](const OpenList &open) { return open.list.rows.changed; });
}

// ------------------------------------------------------------------------------------------------ saving

// An empty list is not written, and stays changed: whether it goes is decided when it is left.
bool PriceBook::udPut(PriceList &changed)
{
    if (!changed.rows.changed || changed.rows.count() == 0 || Locked())
        return true;
    if (!files.udSave(changed))
        return false;
    changed.rows.changed = false;
    priceIndex.items.changed = true;
    if (!hasShrunk()) // After a power cut nothing else would lead to these rows.
        (void)SaveIndex(Use::Passing);
    return true;
}

bool PriceBook::hasShrunk() const
{
    constexpr int fewItems = 3; // So short an index is more likely an accident than a price list.
    const int count = priceIndex.items.count();
    return count < fewItems && count < itemsAtFirst;
}

Outcome PriceBook::SaveIndex(Use use)
{
    if (Locked() && (use != Use::Forcing || priceIndex.damaged))
        return priceIndex.items.changed ? Outcome::ReadOnly : Outcome::Done;
    if (priceIndex.items.changed) {
        priceIndex.dropBlankEnd();
        itemRow = std::min(itemRow, priceIndex.items.count() + 1);
    }
    const int count = priceIndex.items.count();
    if (!priceIndex.items.changed || (hasShrunk() && !questions.maySaveFew(count)))
        return files.uiHead(use) ? Outcome::Done : Outcome::Failed;

    switch (files.uiSave(priceIndex, use)) {
    case PriceFolder::Saved::Done:
        priceIndex.items.changed = false;
        itemsAtFirst = count;
        return Outcome::Done;
    case PriceFolder::Saved::Locked: files.mayWrite = false; return Outcome::ReadOnly;
    case PriceFolder::Saved::Failed: break;
    }
    return Outcome::Failed;
}

bool PriceBook::putLists()
{
    return std::all_of(opened.rbegin(), opened.rend(), [this](OpenList &open) { return udPut(open.list); });
}

// What fails stays changed, and is told when the list is closed.
void PriceBook::keep()
{
    if (!PriceFolder::isSilent() && putLists() && priceIndex.items.changed && !hasShrunk())
        (void)SaveIndex(Use::Passing);
}

Outcome PriceBook::DataPut()
{
    if (!putLists())
        return Outcome::Failed;
    return SaveIndex(Use::Staying);
}

Outcome PriceBook::close(Use use)
{
    const Outcome left = goToItems();
    if (left == Outcome::Done && std::exchange(hasPutAside, false))
        (void)takeBackLists(); // A backup takes no list that was put aside. Whoever opens its row tries again.
    const Outcome saved = left == Outcome::Done ? SaveIndex(use) : left;
    if (saved == Outcome::Done)
        files.forgetDayLock();
    return saved;
}

void PriceBook::abandon()
{
    if (Locked() || files.uiHead(Use::Leaving))
        files.forgetDayLock();
    take({});
}

void PriceBook::keepHere() const
{
    QList<PriceList> lists;
    for (const OpenList &open : opened | std::views::reverse)
        if (open.list.rows.changed && open.list.rows.count() > 0)
            lists += open.list;
    files.keepHere(lists, priceIndex.items.changed && !hasShrunk() ? &priceIndex : nullptr);
}

Outcome PriceBook::lock()
{
    if (const Outcome saved = DataPut(); saved != Outcome::Done)
        return saved;
    if (priceIndex.items.changed || !files.lock())
        return Outcome::Failed;
    files.mayWrite = false;
    return Outcome::Done;
}

// Whoever held the lock may have changed everything.
Outcome PriceBook::unlock()
{
    if (!files.unlock())
        return Outcome::Failed;
    if (priceIndex.items.changed) { // Its save was refused, and these items are nowhere else.
        files.mayWrite = true;
        if (opened.isEmpty() || list().number != 0)
            return Outcome::Done;
        opened.removeLast(); // The item could not be given a list when it was opened.
        return ui2ud({});
    }
    return readAgain();
}

// All of it, down to the row where the user stands.
Outcome PriceBook::readAgain()
{
    const QList<OpenList> before = opened;
    const int itemBefore = itemRow;
    const std::optional<PriceFolder::Opened> fresh = files.uiGet();
    if (!fresh)
        return Outcome::Failed;
    take(*fresh);
    SetCurRow(itemBefore);
    for (const OpenList &was : before)
        if (!returnTo(was))
            break;
    return Outcome::Done;
}

bool PriceBook::isRenewed()
{
    if (priceIndex.damaged || isChanged())
        return false;
    QSet<int> lists;
    for (const OpenList &open : std::as_const(opened))
        lists += open.list.number;
    for (const QuoteMarks::Mark &mark : quoteMarks.all())
        lists += mark.key.list;
    const PriceFolder::News news = files.news(lists);
    if (news == PriceFolder::News::None || (news == PriceFolder::News::Free && !Locked()))
        return false;
    const auto rowsShown = [this] { return opened.isEmpty() ? QList<PriceRow>() : list().rows.all(); };
    const QuoteMarks marks = quoteMarks;
    const QList<PriceItem> items = priceIndex.items.all();
    const QList<PriceRow> rows = rowsShown();
    const int line = itemRow;
    if (readAgain() != Outcome::Done)
        return false;
    if (news == PriceFolder::News::Free)
        itemRow = line;
    for (const QuoteMarks::Mark &mark : marks.all())
        markAgain(mark);
    return quoteMarks.records() != marks.records() || priceIndex.items.all() != items || rowsShown() != rows;
}

bool PriceBook::returnTo(const OpenList &was)
{
    for (int row = 1; row <= RowCount(); ++row) {
        if (was.list.number == 0 || listBehind(row) != was.list.number)
            continue;
        SetCurRow(row);
        if ((opened.isEmpty() ? ui2ud({}) : followLink()) != Outcome::Done)
            return false;
        SetCurRow(was.row);
        return true;
    }
    return false;
}

// A kill between deleting a row and saving leaves its list put aside, and a copy takes no such files.
Outcome PriceBook::takeBackLists()
{
    for (const PriceItem &owner : priceIndex.items.all()) {
        const std::optional<PriceList> stored = owner.list > 0 ? files.udGet(owner.list, columns) : PriceList();
        if (!stored)
            return Outcome::Failed;
        for (const PriceRow &row : stored->rows.all())
            if (row.link() && !files.udGet(row.link()->list, columns))
                return Outcome::Failed;
    }
    return Outcome::Done;
}

Outcome PriceBook::rebuild(const std::function<void(int)> &progress)
{
    if (Locked() || level() != Level::Items)
        return Outcome::ReadOnly;
    const std::optional<QList<int>> numbers = files.lists();
    if (!numbers)
        return Outcome::Failed;
    QList<PriceItem> found;
    for (const int number : *numbers) {
        progress(number);
        const std::optional<PriceList> stored = files.udGet(number, columns);
        if (!stored)
            return Outcome::Failed;
        found += PriceItem{.list = number};
        found.last().name.setText("? " + stored->rowOrBlank(1)[PriceRow::Name]);
    }
    files.backUpIndex();
    PriceIndex rebuilt = priceIndex;
    rebuilt.counter = numbers->isEmpty() ? 0 : numbers->last();
    rebuilt.items = PriceTable(found);
    rebuilt.items.changed = true;
    take({.index = rebuilt, .writable = true});
    return Outcome::Done;
}

// ------------------------------------------------------------------------------------------------ what is open

int PriceBook::listBehind(int row) const
{
    if (opened.isEmpty())
        return priceIndex.items[row].list;
    const std::optional<Link> link = linkAt(row);
    return link ? link->list : 0;
}

// ------------------------------------------------------------------------------------------------ levels

bool PriceBook::FindMidleItem(const QString &name)
{
    for (itemRow = 1; itemRow <= priceIndex.items.count(); ++itemRow)
        if (item().name.text() == name)
            return true;
    itemRow = 1;
    return false;
}

bool PriceBook::isSound(const PriceList &read)
{
    if (read.damaged)
        questions.tellDamage(files.path() + PriceList::fileName(read.number));
    else
        columns = read.columns;
    return !read.damaged;
}

int PriceBook::NewListNumber()
{
    QSet<int> named{deleted.from};
    for (const PriceItem &item : priceIndex.items.all())
        named += item.list;
    for (const PriceItem &item : std::as_const(deleted.items))
        named += item.list;
    for (const PriceRow &row : (opened.isEmpty() ? QList<PriceRow>() : names().rows.all()) + deleted.rows)
        if (const std::optional<Link> link = row.link())
            named += link->list;
    const int number = files.NewListNumber(priceIndex.counter, named);
    if (number > 0) {
        priceIndex.counter = number;
        priceIndex.items.changed = true;
    }
    return number;
}

Outcome PriceBook::ui2ud(const QString &nameIfNone)
{
    const bool isFreeRow = itemRow > priceIndex.items.count();
    if (isFreeRow && (Locked() || room() == 0))
        return Locked() ? Outcome::ReadOnly : Outcome::Full;
    PriceItem chosen = isFreeRow ? PriceItem() : item();

    std::optional<PriceList> below = PriceList{.columns = columns};
    if (chosen.list > 0) {
        below = behind(itemRow);
        if (!below)
            return Outcome::Failed;
        (void)isSound(*below);
    }
    else if (!Locked()) {
        chosen.list = below->number = NewListNumber();
        below->rows.changed = true;
        if (chosen.list == 0)
            return Outcome::NoNumber;
    }
    if (chosen.name.isEmpty())
        chosen.name.setText(nameIfNone);
    store(itemRow, chosen);
    opened.append({*below});
    return Outcome::Done;
}

Outcome PriceBook::followLink()
{
    if (!linkAt(CurRow()))
        return Outcome::Nothing;
    const std::optional<PriceList> below = udPut(names()) ? behind(CurRow()) : std::nullopt;
    if (!below)
        return Outcome::Failed;
    (void)isSound(*below);
    opened.append({*below});
    return Outcome::Done;
}

Outcome PriceBook::goUp()
{
    if (opened.isEmpty())
        return Outcome::Nothing;
    PriceList &left = opened.last().list;
    const bool wasEmptied = left.rows.changed && left.rows.count() == 0 && !Locked();
    if (!(wasEmptied ? giveUpEmptyList() : udPut(left)))
        return Outcome::Failed;
    opened.removeLast();
    return Outcome::Done;
}

Outcome PriceBook::goToItems()
{
    while (!opened.isEmpty())
        if (goUp() != Outcome::Done)
            return Outcome::Failed;
    return Outcome::Done;
}

// An item in the stored index that still names the list opens an empty one, and keeps its number taken.
bool PriceBook::giveUpEmptyList()
{
    const int number = list().number;
    if (!files.mayRemove(number))
        return false;
    if (level() == Level::Names) {
        priceIndex.items.change(itemRow, [](PriceItem &owner) { owner.list = 0; });
    }
    else {
        PriceList parent = names();
        parent.rows.change(opened.first().row,
                           [&](PriceRow &link) { link.set(PriceRow::Content, opened.last().replaced); });
        if (!udPut(parent))
            return false;
        names() = parent;
    }
    removeList(number);
    return true;
}

// Nothing leads there any longer, so a file that cannot be removed does no harm.
void PriceBook::removeList(int number)
{
    if (!files.hasList(number) || !files.remove(number) || priceIndex.counter != number)
        return;
    const QList<int> left = files.lists().value_or(QList<int>());
    const auto above = std::ranges::lower_bound(left, number);
    priceIndex.counter = above == left.begin() ? 0 : *(above - 1);
    priceIndex.items.changed = true;
}

}
