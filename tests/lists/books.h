// A data folder, and documents to fill its books with.
#pragma once

#include "home.h"
#include "print.h"

#include "document/file/block_file.h"
#include "lists/book/book.h"
#include "platform/values/sjis.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/text/old_data.h"

using enum DocumentKind;

inline ListedCover coverOf(const QString &name, Money total = 1000, const QMap<Cover::Field, QString> &more = {})
{
    ListedCover cover{.fields = QStringList(Cover::fields + 1), .issueDate = {2024, 4, 1}, .rawSums = {total, 0}};
    cover.fields[Cover::Name] = name;
    for (const Cover::Field field : more.keys())
        cover.fields[field] = more[field];
    return cover;
}

// Two bills that ask for the same, one of them for a part of a larger job. To whoever reads a list, a paper or a file
// of it they are alike.
struct AlikeBills {
    ListedCover part, alone;

    static ListedCover bill(Money sum, const Payments &payments)
    {
        ListedCover cover = coverOf("工事", sum, {{Cover::Customer, "佐藤"}, {Cover::Tax, "外税 税率10%"}});
        cover.rawSums.cost = sum / 2;
        cover.agree(payments);
        return cover;
    }
    static AlikeBills agreed() { return {partlyPaid(), bill(1'000'000, {.total = 1'100'000, .paid = 440'000})}; }

private:
    static ListedCover partlyPaid()
    {
        return bill(4'000'000, {.total = 4'400'000, .before = 2'200'000, .later = 1'100'000, .paid = 440'000});
    }
};

inline void patch(const QString &path, qint64 position, const QByteArray &bytes)
{
    File::binary(path).put(position, bytes);
}

inline void approve(const QString &path)
{
    patch(path, 2172, QByteArray("P\0\7\0", 4));
}

// An older pair, of which only the name, the total and the next free sector are filled in.
inline void writePair(const QString &base, const QString &name, Money total = 1000)
{
    QByteArray cover(2304, 0);
    cover.replace(1, 8, basQuillon::MKDsub(total.number()));
    const QByteArray text = Sjis::encode(name) + '\xFE';
    cover.replace(130, text.size(), text);
    cover[248] = 23;
    File::replace(base + ".fc", cover);
    File::replace(base + ".dt", "details of " + name.toUtf8());
}

inline QString nameIn(const std::optional<DocumentFiles> &files)
{
    const auto cover = files ? files->cover() : std::nullopt;
    return cover ? cover->fields[Cover::Name] : "none";
}

// With a breakdown, in which nothing stands yet.
inline QByteArray fileOf(const ListedCover &cover)
{
    BlockFile file(cover.ex);
    file.head = FileHead::withCover({}, cover);
    file.write(0, "\r\r");
    return file.bytes();
}

struct DataFolder {
    Home home;
    const QString data = "C:\\EST\\DATA\\";

    DataFolder()
    {
        books = {};
        company = {};
        company.DosCompat = false;
        members = {};
        folders = {.ProgFolder = "\\EST",
                   .ProgPath = "C:\\EST\\",
                   .DataPath = data,
                   .EstPath = data + "est\\",
                   .BilPath = data + "bil\\"};
        Folder::makeAll(folders.EstPath);
        Folder::makeAll(folders.BilPath);
        basQuillon::beginSettings(basQuillon::NameFileName());
    }

    static void put(Book &book, int number, const ListedCover &cover)
    {
        book.add([&](int, const Shelf &shelf, FileMoves &moves) {
            moves.write(shelf.takeFileName(number) + ".mit", fileOf(cover));
            return EntryRules::entryOf(shelf.place().wk, number, cover);
        });
    }
    static void putPair(Book &book, int number, const QString &name)
    {
        book.add([&](int, const Shelf &shelf, FileMoves &) {
            writePair(shelf.takeFileName(number), name);
            return PickEntry{.number = number, .name = name, .amount = 1000};
        });
    }
    static void fill(Book &book, const QList<int> &numbers)
    {
        for (const int number : numbers)
            put(book, number, coverOf("工事" + QString::number(number)));
    }

    // "3.工事3" for each entry, and behind it "≠" and what its file says when that is something else.
    static QString contents(const Book &book)
    {
        const ListImage list = book.read().image();
        QStringList rows;
        for (int index = 1; index <= list.count(); ++index) {
            const PickEntry entry = list.entry(index);
            const QString inFile = nameIn(book.shelf().find(entry.number));
            rows.append(QString::number(entry.number) + '.' + entry.name + (inFile == entry.name ? "" : "≠" + inFile));
        }
        return rows.join(u' ');
    }
};
