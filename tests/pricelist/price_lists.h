// A folder with a price list in it, and the stations that open it.
#pragma once

#include "pricelist/prices/price_book.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"

#include "full_disk.h"
#include "home.h"

#include <QScopedValueRollback>

using namespace Prices;

inline void PrintTo(const QuoteLine &it, std::ostream *out)
{
    const QStringList texts{it.name,     it.specification, it.unit,      it.costPrice,
                            it.costName, it.price,         it.listPrice, it.costSpecification};
    *out << texts.join(u'|').toStdString();
}

using Cells = std::map<PriceRow::Column, QString>;

inline PriceRow rowOf(const Cells &cells, int columns = PriceRow::usualColumns)
{
    PriceRow row(columns);
    for (const auto &[column, text] : cells)
        row.set(column, text);
    return row;
}

inline PriceRow rowOf(const QString &name, const QString &content = {}, const QString &price = {})
{
    return rowOf(Cells{{PriceRow::Name, name}, {PriceRow::Content, content}, {PriceRow::FirstPrice, price}});
}

inline PriceItem itemOf(const QString &name, int list = 0, int level = PriceItem::noHeading)
{
    PriceItem item{.list = list, .level = level};
    item.name.setText(name);
    return item;
}

// "name:content" of each row, with blanks between them.
inline QString listed(const PriceList &list)
{
    QStringList rows;
    for (const PriceRow &row : list.rows.all())
        rows += row[PriceRow::Name] + ':' + row[PriceRow::Content];
    return rows.join(' ');
}

struct PriceStation : PriceQuestions {
    bool overwrites = false;
    bool savesFew = true;
    QStringList asked;
    PriceBook book{*this};

    PriceStation() { book.open(folders.PricePath); }

    bool mayOverwrite(const QString &path) override
    {
        asked += "overwrite " + path.section('\\', -1);
        return overwrites;
    }
    bool maySaveFew(int) override { return savesFew; }
    void tellDamage(const QString &path) override { asked += "damaged " + path.section('\\', -1); }

    Outcome down(int row)
    {
        book.SetCurRow(row);
        return book.level() == Level::Items ? book.ui2ud({}) : book.followLink();
    }
};

struct PriceLists {
    Home home;
    const QString path = Folder::program();
    QList<int> errors;
    Answer errorAnswer = Answer::Leave;

    QScopedValueRollback<Folders> ownFolders{folders, {.ProgFolder = path, .ProgPath = path, .PricePath = path}};
    QScopedValueRollback<Membership> noMembers{members, {}};
    QScopedValueRollback<bool> wideLists{company.DosCompat, false};
    int day = 7;
    QScopedValueRollback<decltype(now)> clock{now, [this] { return QDate(2026, 5, day).startOfDay(); }};
    QScopedValueRollback<decltype(reportError)> reporter{reportError, [this](const Error &error, const Where &, int) {
                                                             errors += error.number;
                                                             return errorAnswer;
                                                         }};

    PriceLists() { basQuillon::beginSettings(basQuillon::MemberFileName()); }

    void write(const QList<PriceItem> &items, int counter = 0) const
    {
        File::replace(path + "Price.dt", PriceIndex{counter, PriceTable(items)}.bytes(PriceHeader::free()));
    }
    void write(int number, const QList<PriceRow> &rows) const
    {
        const PriceList list{.number = number, .columns = rows.value(0).columns(), .rows = PriceTable(rows)};
        File::replace(path + PriceList::fileName(number), list.bytes());
    }
    PriceIndex storedIndex() const { return PriceIndex::ofBytes(File::content(path + "Price.dt")); }
    PriceList stored(int number) const
    {
        return PriceList::ofBytes(number, File::content(path + PriceList::fileName(number)));
    }
    QByteArray header() const // A day lock also names its station.
    {
        const PriceHeader found(File::content(path + "Price.dt"));
        return found.bytes().left(found.isDayLock() ? 6 : PriceHeader::length).trimmed();
    }
    bool exists(const QString &name) const { return File::exists(path + name); }

    QMap<QString, QByteArray> files() const
    {
        QMap<QString, QByteArray> all;
        for (const QString &name : Folder::list(path + "pr*"))
            all[name] = File::content(path + name);
        return all;
    }

    // The first item has two plain rows, one with variants and a supplier's; the third has no list.
    void writeUsual() const
    {
        write({itemOf("内装", 1), itemOf("外装", 2), itemOf("予備")}, 4);
        write(1, {rowOf("床", "合板", "1200"), rowOf("壁", "塗装", "800"), rowOf("扉", ">3"),
                  rowOf({{PriceRow::Name, "建材店"}, {PriceRow::Content, "}4"}, {PriceRow::Supplier, "KZ"}})});
        write(2, {rowOf("屋根", "瓦", "9000")});
        write(3, {rowOf("扉", "片開き", "30000"), rowOf("", "両開き", "55000")});
        write(4, {rowOf("巾木", "H60", "400")});
    }
};
