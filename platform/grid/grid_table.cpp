#include "grid_table.h"

#include "platform/values/sjis.h"
#include "platform/values/value.h"

#include <algorithm>
#include <climits>

void GridAxis::setFixed(int n)
{
    const bool scrolled = first > frozen();
    fixed = std::max(n, 0);
    if (!scrolled)
        first = frozen();
}

int GridAxis::sum(int from, int to) const
{
    int total = 0;
    for (int i = from; i < to; ++i)
        total += size(i);
    return total;
}

int GridAxis::start(int i) const
{
    if (i < frozen())
        return sum(0, i);
    return sum(0, frozen()) + (i >= first ? sum(first, i) : -sum(i, first));
}

int GridAxis::at(int pixel) const
{
    int shown = 0;
    const auto passed = [&](int i) {
        if (size(i) == 0)
            return false;
        shown = i;
        pixel -= size(i);
        return pixel < 0;
    };
    for (int i = 0; i < frozen(); ++i)
        if (passed(i))
            return i;
    for (int i = std::max(first, frozen()); i < count(); ++i)
        if (passed(i))
            return i;
    return shown;
}

int GridAxis::last(int room) const
{
    int end = sum(0, frozen()), shown = std::min(first, count() - 1);
    for (int i = std::max(first, frozen()); i < count() && end < room; ++i) {
        if (size(i) > 0)
            shown = i;
        end += size(i);
    }
    return shown;
}

bool GridAxis::fits(int room) const
{
    for (int i = 0; i < count() && room >= 0; ++i)
        room -= size(i);
    return room >= 0;
}

int GridAxis::limit(int room) const
{
    room -= sum(0, frozen());
    int shown = count() - 1;
    for (int i = count() - 1; i >= frozen(); --i) {
        room -= size(i);
        if (room < 0)
            break;
        if (size(i) > 0)
            shown = i;
    }
    return std::max(shown, frozen());
}

int GridAxis::next(int from, int step) const
{
    for (int i = from + step; has(i); i += step)
        if (i >= frozen() && size(i) > 0)
            return i;
    return from;
}

int GridAxis::page(int from, int step, int room) const
{
    int to = from;
    for (int i = next(from, step); i != to && room >= 2 * size(i); i = next(i, step)) {
        room -= size(i);
        to = i;
    }
    return to == from ? next(from, step) : to;
}

int GridAxis::revealing(int i, int room) const
{
    if (i < frozen())
        return first;
    int top = std::min(first, i);
    for (int end = sum(0, frozen()) + sum(top, i + 1); end > room && top < i; ++top)
        end -= size(top);
    return top < i ? next(top - 1, 1) : i;
}

const Grid::Table::Cell &Grid::Table::cell(int r, int c) const
{
    static const Cell none;
    const auto &cells = rows[size_t(r)].cells;
    return size_t(c) < cells.size() ? cells[size_t(c)] : none;
}

Grid::Table::Cell &Grid::Table::written(int r, int c)
{
    auto &cells = rows[size_t(r)].cells;
    if (cells.size() <= size_t(c))
        cells.resize(size_t(across.count()));
    return cells[size_t(c)];
}

Align Grid::Table::align(int r, int c) const
{
    const Align own = cell(r, c).align;
    return own == Align::Default ? colAligns[size_t(c)] : own;
}

bool Grid::Table::selected(int r, int c) const
{
    const auto [top, bottom] = std::minmax(row, rowSel);
    const auto [left, right] = std::minmax(col, colSel);
    return highlight && r >= std::max(top, down.frozen()) && r <= bottom && c >= std::max(left, across.frozen()) &&
           c <= right;
}

std::pair<int, int> Grid::Table::merged(int r, int c) const
{
    const QString &text = cell(r, c).text;
    int from = c, to = c;
    if (rows[size_t(r)].merged && !text.isEmpty() && c >= across.frozen()) {
        while (from > across.frozen() && cell(r, from - 1).text == text)
            --from;
        while (to + 1 < across.count() && cell(r, to + 1).text == text)
            ++to;
    }
    return {from, to};
}

void Grid::Table::setRows(int count)
{
    rows.resize(size_t(count));
    down.sizes.resize(size_t(count), newHeight());
    if (folds)
        fold();
}

void Grid::Table::setCols(int count)
{
    if (count < across.count())
        for (Row &r : rows)
            if (r.cells.size() > size_t(count))
                r.cells.resize(size_t(count));
    across.sizes.resize(size_t(count), 64);
    colAligns.resize(size_t(count));
}

void Grid::Table::setHeight(int r, int pixels)
{
    down.sizes[size_t(r)] = pixels > 0 ? std::max(pixels, heightMin) : 0;
}

void Grid::Table::move(int from, int to)
{
    const auto turn = [&](auto &list) {
        const auto begin = list.begin();
        if (from < to)
            std::rotate(begin + from, begin + from + 1, begin + to + 1);
        else
            std::rotate(begin + to, begin + from, begin + from + 1);
    };
    turn(rows);
    turn(down.sizes);
    if (folds)
        fold();
}

// Numbers stand before texts, and texts in the order of the code page, where common kanji stand by their reading.
void Grid::Table::sort(int lastRow, int c, bool ascending)
{
    struct Key {
        int row;
        std::optional<Money> number;
        QByteArray text;
        auto order() const { return std::tuple(!number, number.value_or(0), text); }
    };
    std::vector<Key> keys;
    for (int r = down.frozen(); r <= lastRow && r < down.count(); ++r) {
        const QString &text = cell(r, c).text;
        const auto number = toMoney(text);
        keys.push_back({r, number, number ? QByteArray() : Sjis::encode(text)});
    }
    std::stable_sort(keys.begin(), keys.end(), [ascending](const Key &a, const Key &b) {
        return ascending ? a.order() < b.order() : b.order() < a.order();
    });
    std::vector<Row> sorted;
    std::vector<int> sizes;
    for (const Key &key : keys) {
        sorted.push_back(std::move(rows[size_t(key.row)]));
        sizes.push_back(down.sizes[size_t(key.row)]);
    }
    std::move(sorted.begin(), sorted.end(), rows.begin() + down.frozen());
    std::copy(sizes.begin(), sizes.end(), down.sizes.begin() + down.frozen());
    if (folds)
        fold();
}

void Grid::Table::fold()
{
    int closed = INT_MAX; // level of the collapsed heading above
    folds = false;
    for (size_t r = 0; r < rows.size(); ++r) {
        const Row &row = rows[r];
        if (row.heading && row.level <= closed)
            closed = INT_MAX;
        int &size = down.sizes[r];
        size = closed < INT_MAX ? -std::abs(size) : std::abs(size);
        folds |= row.collapsed;
        if (row.heading && row.collapsed && closed == INT_MAX)
            closed = row.level;
    }
}

int Grid::Table::depth(int r) const
{
    if (rows[size_t(r)].heading)
        return rows[size_t(r)].level;
    for (int above = r - 1; above >= 0; --above)
        if (rows[size_t(above)].heading)
            return rows[size_t(above)].level + 1;
    return 0;
}

bool Grid::Table::hasContents(int r) const
{
    const auto next = size_t(r) + 1;
    return rows[size_t(r)].heading && next < rows.size() &&
           (!rows[next].heading || rows[next].level > rows[size_t(r)].level);
}

QString Grid::Table::clip(int top, int left, int bottom, int right) const
{
    QString text;
    for (int r = top; r <= bottom; ++r)
        for (int c = left; c <= right; ++c) {
            text += cell(r, c).text;
            if (c < right)
                text += '\t';
            else if (r < bottom)
                text += '\r';
        }
    return text;
}

void Grid::Table::setClip(int top, int left, int bottom, int right, const QString &text)
{
    const QStringList lines = QString(text).replace("\r\n", "\r").split('\r');
    for (int r = top; r <= bottom; ++r) {
        const QStringList fields = lines.value(r - top).split('\t');
        for (int c = left; c <= right; ++c)
            written(r, c).text = fields.value(c - left);
    }
}
