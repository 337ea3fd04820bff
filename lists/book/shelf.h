// Where the files of a book lie: its list, its documents in the kind's folder and in the old one, and process charts.
#pragma once

#include "file_moves.h"
#include "list_file.h"

#include "document/file/file_head.h"
#include "shell/core/document_kind.h"

#include <map>
#include <optional>

// A book is a value. A copy or a transfer holds two of them, and never switches the program's own folders.
struct BookPlace {
    QString dataFolder;
    QString kindFolder;
    DocumentKind wk = DocumentKind::Estimate;
    int BS = 0;

    static BookPlace own(DocumentKind, int book);                              // in the program's data folder
    static BookPlace below(const QString &dataFolder, DocumentKind, int book); // in its folder "est" or "bil"

    QString listPath(const QString &ListExt = ".MIT") const;
    bool isSame(const BookPlace &) const; // One folder may be known under several names.
};

struct DocumentFiles {
    QString base;
    QString xf = ".mit"; // the cover's extension
    QString xd = ".mit"; // that of the details; the older pair has ".fc" and ".dt"

    static DocumentFiles pair(const QString &base) { return {base, ".fc", ".dt"}; }
    static std::optional<DocumentFiles> at(const QString &base);

    bool isPair() const { return xf.compare(xd, Qt::CaseInsensitive) != 0; }
    QString coverFile() const { return base + xf; }
    QString detailFile() const { return base + xd; }

    std::optional<ListedCover> cover() const { return FileHead::FaceRead(coverFile()); } // none: it is damaged
    bool isApproved() const;
    bool isWritable() const; // Nobody else writes it just now, and the disk lets its cover be replaced.
};

class Shelf {
public:
    Shelf(BookPlace, const PickHeader &);

    const BookPlace &place() const { return book; }
    QString OldFolder() const { return oldFolder; }
    int OldLast() const { return oldLast; }
    QString storedForm(const QString &folder) const; // as much of an old folder's path as the header has room for

    QString takeFileName(int number) const { return baseIn(foldersFor(number).first(), QString::number(number)); }
    QString baseIn(const QString &folder, const QString &name) const { return (folder + prefix() + name).toUpper(); }
    QString chart(int number) const { return book.kindFolder + "PE" + QString::number(number) + ".mit"; }
    bool hasCharts() const { return book.BS == 0; } // Their names carry no book.

    // A move that was cut short may have left a document in the other of the two folders.
    std::optional<DocumentFiles> find(int number) const;
    // The old folder may lie on a disk that is away. What it holds is unknown then, and not missing.
    bool isOutOfReach(int number) const;
    QStringList findDeleted(int number) const; // Its ".del" files: older versions may have left one in each folder.

    // These list the folders once, which is much faster than looking for each number.
    using Inventory = std::map<int, DocumentFiles>;
    Inventory inventory() const;
    Inventory inventoryOf(const QString &folder) const;

    void makeRoom(int number, FileMoves &) const; // What lies under the number becomes ".bak".
    void takeChart(const QString &source, int number, FileMoves &) const;

    // Two documents, or their charts, change places by way of names that say where each comes from and where it goes.
    // So whoever opens the list next can bring them on, or back, when the station has died in between. What takes the
    // place of a document's cover comes from 0.
    enum class Exchanged { Documents, Charts };
    void setOut(int first, int second, Exchanged, FileMoves &) const;
    void setOut(int number, const QByteArray &cover, FileMoves &) const;
    enum class Way { On, Back };
    void arrive(Way, QStringList &arrived) const; // It raises an error when some have not, behind all that can.

    QStringList move(int number, const QString &folder) const; // It answers the files that arrived.

private:
    QStringList foldersFor(int number) const;
    QString prefix() const;

    BookPlace book;
    QString oldFolder;
    int oldLast;
};
