#include "clsEstimate.h"

#include <algorithm>

static bool hasItem(const clsEstData &sheet, int line)
{
    return sheet.isPartHead() || sheet.isOldBreakdown() || sheet.hasSheetBelow(line);
}

int ItemTree::end(int item) const
{
    const auto after = std::find_if(items.begin() + item + 1, items.end(),
                                    [&](const clsTree &other) { return other.indent <= items[size_t(item)].indent; });
    return int(after - items.begin());
}

int ItemTree::parent(int item) const
{
    int above = item - 1;
    while (above > 0 && items[size_t(above)].indent >= items[size_t(item)].indent)
        --above;
    return std::max(above, 0);
}

int ItemTree::sheet(int item) const
{
    if (item <= 0)
        return item;
    const int above = sheet(parent(item));
    const int id = above < 0 ? -1 : document.estm(above).son(items[size_t(item)].num);
    return id > 0 ? id : -1;
}

std::vector<int> ItemTree::itemsOf(int sheet) const
{
    std::vector<int> found, path{0};
    if (sheet == 0)
        return path;
    for (int item = 1; item < count(); ++item) {
        const clsTree &it = items[size_t(item)];
        path.resize(size_t(it.indent));
        const int above = path.back();
        path.push_back(above < 0 ? -1 : document.estm(above).son(it.num));
        if (path.back() == sheet)
            found.push_back(item);
    }
    return found;
}

QString ItemTree::caption(int item) const
{
    if (item == 0)
        return "内訳書";
    const int above = sheet(parent(item)), line = items[size_t(item)].num;
    if (above < 0)
        return {};
    return document.sNumber(above, line) + u'.' + document.estm(above).Name(line, Side::Estimate);
}

void ItemTree::reset()
{
    items.assign(1, {});
    ListIndex = 0;
}

void ItemTree::select(int item)
{
    ListIndex = item;
    document.rows->selected(item);
}

int ItemTree::child(int item, const clsEstData &sheet, int line)
{
    const int last = end(item), indent = items[size_t(item)].indent + 1;
    int at = item + 1;
    while (at < last && (items[size_t(at)].indent > indent || items[size_t(at)].num < line))
        ++at;
    if (at < last && items[size_t(at)].num == line)
        return at;
    if (!hasItem(sheet, line))
        return -1;
    items.insert(items.begin() + at, {.num = line, .indent = indent});
    if (ListIndex >= at)
        ++ListIndex;
    document.rows->inserted(at, 1);
    return at;
}

bool ItemTree::TreeAppend(int item)
{
    int id = sheet(item);
    if (id < 0)
        id = document.LinePush(sheet(parent(item)), items[size_t(item)].num);
    if (id < 0)
        return false;
    const clsEstData &sheet = document.estm(id);
    std::vector<clsTree> made;
    if (!hasItems(item))
        for (int line = 1; line <= sheet.numEnd(); ++line)
            if (hasItem(sheet, line))
                made.push_back({.num = line, .indent = items[size_t(item)].indent + 1});
    if (!made.empty()) {
        items.insert(items.begin() + item + 1, made.begin(), made.end());
        if (ListIndex > item)
            ListIndex += int(made.size());
        document.rows->inserted(item + 1, int(made.size()));
    }
    return hasItems(item);
}

int ItemTree::TreeLookup(int sheet)
{
    return TreeLookup(sheet, document.estm(sheet).Bpos());
}

int ItemTree::TreeLookup(int sheet, int part)
{
    const clsEstData &wanted = document.estm(sheet);
    if (wanted.NonUse())
        return -1;
    int item = 0, at = 0;
    for (int level = 1; level <= wanted.mLebel(); ++level) {
        TreeAppend(item);
        const int line = wanted.hNumOf(level, part);
        const int next = child(item, document.estm(at), line);
        if (next < 0)
            return -1;
        expand(item);
        item = next;
        at = document.estm(at).son(line);
    }
    return item;
}

void ItemTree::expand(int item)
{
    if (!TreeAppend(item))
        return;
    items[size_t(item)].opened = items[size_t(item)].expanded = true;
    document.rows->changed(item);
    for (int below = item + 1; below < end(item); ++below) {
        clsTree &it = items[size_t(below)];
        if (!it.opened || it.expanded || !hasItems(below) || !items[size_t(parent(below))].expanded)
            continue;
        it.expanded = true;
        document.rows->changed(below);
    }
}

void ItemTree::collapse(int item)
{
    items[size_t(item)].opened = items[size_t(item)].expanded = false;
    document.rows->changed(item);
}

void ItemTree::TreeIns(int id, int first, int count)
{
    for (const int place : itemsOf(id))
        for (int item = place + 1; item < end(place); ++item)
            if (clsTree &it = items[size_t(item)]; it.indent == items[size_t(place)].indent + 1 && it.num >= first) {
                it.num += count;
                document.rows->changed(item);
            }
    for (int line = first; line < first + count; ++line)
        addItem(id, line);
}

void ItemTree::addItem(int id, int line)
{
    const auto places = itemsOf(id);
    for (auto place = places.rbegin(); place != places.rend(); ++place) // Going upwards keeps the places true.
        if (hasItems(*place))                                           // Otherwise all come when the item is expanded.
            child(*place, document.estm(id), line);
    if (id == 0 && !hasItems(0)) // The breakdown always shows its items, also when it has had none.
        expand(0);
}

void ItemTree::TreeDel(int id, int first, int last, bool renumber)
{
    const auto places = itemsOf(id);
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        const int indent = items[size_t(*place)].indent + 1;
        for (int item = end(*place) - 1; item > *place; --item) {
            clsTree &it = items[size_t(item)];
            if (it.indent != indent || it.num < first)
                continue;
            if (it.num > last) {
                if (renumber) {
                    it.num -= last - first + 1;
                    document.rows->changed(item);
                }
                continue;
            }
            const int size = end(item) - item;
            items.erase(items.begin() + item, items.begin() + item + size);
            if (ListIndex >= item)
                ListIndex = ListIndex < item + size ? item - 1 : ListIndex - size;
            document.rows->removed(item, size);
        }
        if (!hasItems(*place))
            items[size_t(*place)].opened = items[size_t(*place)].expanded = false;
    }
}

void ItemTree::TreeNumbering()
{
    for (int item = 1; item < count(); ++item)
        document.rows->changed(item);
}

void ItemTree::TreeCap(int id, int line)
{
    for (const int place : itemsOf(id))
        for (int item = place + 1; item < end(place); ++item)
            if (items[size_t(item)].indent == items[size_t(place)].indent + 1 && items[size_t(item)].num == line)
                document.rows->changed(item);
}
