// The items of the index, or the rows of a names list. They count from 1, as the grid shows them.
#pragma once

#include <algorithm>
#include <QList>

namespace Prices {

// Commands grow a table no further. One that is longer in its file is still read whole, and never shortened.
inline constexpr int mostRows = 250;

template<class Row> class PriceTable {
public:
    PriceTable() = default;
    explicit PriceTable(QList<Row> read) : rows(std::move(read)) {}

    bool changed = false; // since it was read or written

    int count() const { return int(rows.size()); }
    int room() const { return std::max(0, mostRows - count()); }
    bool has(int number) const { return number >= 1 && number <= count(); }
    const Row &operator[](int number) const { return rows[number - 1]; }
    const QList<Row> &all() const { return rows; }

    // False: they do not fit, and none was inserted.
    [[nodiscard]] bool insert(int before, const QList<Row> &added)
    {
        if (added.size() > room())
            return false;
        const int above = std::clamp(before - 1, 0, count());
        rows = rows.first(above) + added + rows.sliced(above);
        changed |= !added.isEmpty();
        return true;
    }

    // The free row below the last one is added by this.
    [[nodiscard]] bool set(int number, const Row &row)
    {
        if (!has(number))
            return insert(number, {row});
        changed |= rows[number - 1] != row;
        rows[number - 1] = row;
        return true;
    }

    template<class Change> void change(int number, Change apply)
    {
        Row row = (*this)[number];
        apply(row);
        (void)set(number, row);
    }

    QList<Row> remove(int first, int wanted)
    {
        const QList<Row> removed = rows.mid(first - 1, wanted);
        if (!removed.isEmpty())
            rows.remove(first - 1, removed.size());
        changed |= !removed.isEmpty();
        return removed;
    }

private:
    QList<Row> rows;
};

}
