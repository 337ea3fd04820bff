// The commands that change single entries: ﾛｯｸ, 削除 and its undoing, 交換.
#pragma once

#include "book_commands.h"

class EntryCommands : public ListCommands {
public:
    EntryCommands(const ListParts &, BookCommands &);

    void forget(); // The window turns to another book.

    // A swap waits for its second entry until that is picked, or the swap is ended.
    bool isSwapping() const { return activity.mode() == ListActivity::Swapping; }
    void pickSecond();
    void endSwap();

private:
    void mnuLock_Click();
    void mnuDel_Click();
    void mnuUndel_Click();
    void mnuSwap_Click();
    struct Relatives { // of a bill that is to go
        QList<Book::Account> former,
            next; // What it took along goes back to the first; the others may go on from there.
        bool mayFollow = true;
    };
    std::optional<QString> whatGoesWith(int number, const ListedCover &, Relatives &);
    void EstDelete(const PickEntry &, const Relatives &);
    void takeAgain(int number, const Book::Account &given);
    void EstSwap(const PickEntry &second);
    std::optional<PickEntry> markedFor(const QString &command);
    bool hasFreeFile(const PickEntry &, const QString &command); // It is in reach, and nobody has approved it.
    bool tellRefusal(ListOutcome, const QString &label, const QString &command) const;

    BookCommands &bookCommands;
    int lastDeleted = 0;
    QList<Book::Account> givenBack; // with it
    std::optional<Money> givenOut;  // what had come for it when it went out
    PickEntry firstPick;
};
