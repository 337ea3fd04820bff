// The open price list: the index, the names list of one item, and perhaps the sub-list behind one of its rows.
//
// Rows are written in their new place before they leave the old one, and a sub-list before its link, so that a kill
// loses nothing that was saved. A list that cannot be saved is not left. Nothing here knows a control or a message.
#pragma once

#include "quote_marks.h"
#include "quoting.h"

#include "pricelist/files/price_folder.h"
#include "shell/text/change_account.h"

#include <algorithm>

namespace Prices {

enum class Level { Items, Names, SubList };

enum class Outcome {
    Done,
    Nothing, // There was nothing that the command could work on.
    ReadOnly,
    Marked, // Quote marks name rows by their places, so no row may move.
    Full,
    SponsorRow,
    Link,
    NoNumber,
    Failed, // The user has been told, or has said no himself.
};

struct RowRange {
    int first;
    int count;
};

class PriceBook {
public:
    explicit PriceBook(PriceQuestions &);

    int udPos = 0;                    // the price line that the station works with
    QString lineName(int line) const; // as the firm has called it
    // A row that is marked with another line shows and quotes that one.
    int shownLine(int row) const { return markedLine(row).value_or(udPos); }

    // Opening and saving
    void open(const QString &path); // forgets what was open; an index that cannot be read leaves it read-only
    void keep(); // What was typed or registered is saved at once: others quote it, and a kill would lose it.
    [[nodiscard]] Outcome DataPut();
    // Forcing saves the index and frees the day lock even on a read-only station.
    [[nodiscard]] Outcome close(PriceFolder::Use = PriceFolder::Use::Leaving);
    void abandon();        // gives the day lock back and saves nothing
    void keepHere() const; // until the list is opened again
    [[nodiscard]] Outcome lock();
    [[nodiscard]] Outcome unlock();
    // Finds what another station has changed since, also while the list stood open over night, and may write once that
    // one has left. True: the rows that are shown or marked here have changed.
    bool isRenewed();
    [[nodiscard]] Outcome takeBackLists(); // all that something still leads to; only at the item list
    [[nodiscard]] Outcome rebuild(const std::function<void(int list)> &progress);
    const PriceFolder &folder() const { return files; }
    QString told(const QString &refusal) const; // with who has the list open, if that is why
    bool Locked() const { return !files.mayWrite; }
    bool isReadOnly() const; // locked, or inside a damaged list
    bool isChanged() const;

    // What is open
    Level level() const { return Level(opened.size()); }
    const PriceIndex &index() const { return priceIndex; }
    const PriceList &list() const { return opened.last().list; }
    const PriceItem &item() const { return priceIndex.items[itemRow]; }                      // whose list is open
    const PriceRow &linkRow() const { return opened.first().list.rows[opened.first().row]; } // whose sub-list is open
    int RowCount() const { return opened.isEmpty() ? priceIndex.items.count() : list().rows.count(); }
    int room() const { return std::max(0, mostRows - RowCount()); }
    int CurRow() const { return opened.isEmpty() ? itemRow : opened.last().row; }
    int currentItem() const { return itemRow; }
    // It goes at most to the free row below the last one.
    void SetCurRow(int row) { (opened.isEmpty() ? itemRow : opened.last().row) = std::clamp(row, 1, RowCount() + 1); }
    PriceRow currentRow() const { return list().rowOrBlank(CurRow()); }
    std::optional<Link> linkAt(int row) const { return opened.isEmpty() ? std::nullopt : list().linkAt(row); }

    // Moving between the levels
    bool FindMidleItem(const QString &name); // Without one of that name the first item becomes current.
    [[nodiscard]] Outcome ui2ud(const QString &nameIfNone);
    [[nodiscard]] Outcome followLink();
    [[nodiscard]] Outcome goUp();
    [[nodiscard]] Outcome goToItems();

    // Changing one row. The free row is added by this.
    Outcome store(int row, const PriceRow &);
    Outcome store(int row, const PriceItem &);
    Outcome storeEntered(int row, PriceRow); // Its texts come from outside, and make no link of it.
    void nameParent(const QString &);        // the item or link row of the open list, unless it has a name
    void setLineName(int line, const QString &);
    void setSuppliers(const QList<Supplier> &);

    // Moving rows
    Outcome mayMoveRows() const;
    [[nodiscard]] Outcome LineIns(RowRange);
    [[nodiscard]] Outcome LineDel(RowRange);
    std::optional<PriceList> behind(int row); // None: the row leads nowhere, or there is no reading it.
    int rowsBehind(RowRange);                 // in the lists that go with these rows
    int deletedCount() const;                 // rows that can be revived in the open list
    [[nodiscard]] Outcome revive();
    [[nodiscard]] Outcome group();
    [[nodiscard]] Outcome dissolve();
    [[nodiscard]] Outcome makeSupplierRow();

    // All prices of these rows and of all lists behind them, or none: each comes to so many percent. The lists are read
    // before the user is asked, so that he hears of what another station has changed while he thought.
    struct Raise {
        Money percent;
        bool withCosts;
    };
    std::optional<QList<PriceList>> listsOf(RowRange);
    [[nodiscard]] Outcome raise(const QList<PriceList> &, RowRange, const Raise &, ChangeAccount &);

    // Quoting
    const QuoteMarks &marks() const { return quoteMarks; }
    std::optional<int> markedLine(int row) const { return quoteMarks.lineOf(keyOf(row)); }
    Outcome udTake(); // the priority line, the next one, the one after, none
    void udRemove() { quoteMarks.remove(keyOf(CurRow())); }
    void clearMarks() { quoteMarks.clear(); }
    QuoteLine record(int row, int line) const
    {
        return opened.isEmpty() ? oneData(priceIndex.items[row]) : oneData(list(), row, line);
    }
    std::optional<QList<QuoteLine>> records(const QList<int> &rows, const std::function<void(int)> &progress = {});

private:
    struct OpenList {
        PriceList list;
        int row = 1;
        QString replaced = {}; // the content of its row, which comes back if the list is given up
    };
    struct Deleted {
        QList<PriceItem> items;
        QList<PriceRow> rows;
        QString name; // that of the first row
        QList<int> putAside;
        int from = 0; // the list, 0: the items
    };

    void take(const PriceFolder::Opened &);
    Outcome readAgain();
    Outcome SaveIndex(PriceFolder::Use);
    bool udPut(PriceList &);
    bool putLists();
    bool hasShrunk() const;
    bool giveUpEmptyList();
    void removeList(int number);
    bool isSound(const PriceList &read); // The user is told if not.
    bool returnTo(const OpenList &);
    int openNumber() const { return opened.isEmpty() ? 0 : opened.last().list.number; }
    int listBehind(int row) const; // 0: the row leads nowhere
    int NewListNumber();
    Outcome branch(Link::Kind, int rowsToMove);

    PriceList &names() { return opened.first().list; }
    PriceTable<PriceRow> &rows() { return opened.last().list.rows; }
    RowKey keyOf(int row) const { return {openNumber(), row}; }
    QuoteMarks::Mark markOf(int row, int line) const;
    void markAgain(const QuoteMarks::Mark &);
    void keepName(int row, const QString &);
    void refreshMarks();

    PriceQuestions &questions;
    PriceFolder files;
    PriceIndex priceIndex;
    int itemRow = 1;
    int itemsAtFirst = 0;
    bool hasPutAside = false;             // A list whose row was deleted; another row may lead there too.
    QList<OpenList> opened;               // the names list, then the sub-list
    int columns = PriceRow::usualColumns; // of the list that was read last; new lists take them
    Deleted deleted;                      // the rows deleted last
    QuoteMarks quoteMarks;
};

}
