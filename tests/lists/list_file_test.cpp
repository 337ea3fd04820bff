#include "home.h"
#include "lists/book/shelf.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"

#include <gtest/gtest.h>

namespace {

struct Lists : testing::Test {
    Home home;
    QString path;

    void SetUp() override
    {
        books = {};
        company = {};
        folders = {};
        folders.EstPath = "C:\\EST\\DATA\\est\\";
        Folder::makeAll(folders.EstPath);
        path = BookPlace::own(DocumentKind::Estimate, 0).listPath();
    }

    void patch(int record, int offset, const QByteArray &bytes) const
    {
        constexpr int recordSize = 128;
        File::binary(path).put((record - 1) * recordSize + offset + 1, bytes);
    }
    PickEntry first() const { return ListFile::open(path).entry(1); }
};

}

TEST_F(Lists, AreNamedByKindAndBook)
{
    folders.BilPath = "D:\\bil\\";
    EXPECT_EQ(BookPlace::own(DocumentKind::Estimate, 0).listPath(), "C:\\EST\\DATA\\est\\File.MIT");
    EXPECT_EQ(BookPlace::own(DocumentKind::Estimate, 1).listPath(), "C:\\EST\\DATA\\est\\Filen.MIT");
    EXPECT_EQ(BookPlace::own(DocumentKind::Bill, 0).listPath(".TDR"), "D:\\bil\\Bill.TDR");
}

TEST_F(Lists, EntriesReadBackAndHaveTheirFixedPlaces)
{
    ListFile list = ListFile::open(path, File::WriteAlone);
    EXPECT_EQ(list.header().count, 0);
    const PickEntry entry{.number = 70000,
                          .name = "件名",
                          .customer = QString(20, u'客'),
                          .person = "担当",
                          .amount = Money(-1234),
                          .date = QDate(2024, 4, 1),
                          .tax = 50,
                          .rounding = Rounding::HalfUp,
                          .site = true,
                          .lock = 255,
                          .member = 300};
    EXPECT_EQ(list.add(entry), 1);
    EXPECT_EQ(list.header().count, 1);

    const PickEntry read = list.entry(1);
    EXPECT_EQ(std::tie(read.number, read.name, read.customer, read.person, read.amount, read.date),
              std::tie(entry.number, entry.name, entry.customer, entry.person, entry.amount, entry.date));
    EXPECT_EQ(std::tie(read.tax, read.rounding, read.site, read.lock, read.member),
              std::tie(entry.tax, entry.rounding, entry.site, entry.lock, entry.member));

    const QByteArray record = File::content(path).mid(256);
    EXPECT_EQ(record.first(8).toHex(' '), "70 11 8c 8f 96 bc ff 00");
    EXPECT_EQ(record.mid(62, 8).toHex(' '), "00 00 00 00 00 40 9a 8b");
    EXPECT_EQ(record.mid(110, 18).toHex(' '), "7c 04 01 92 53 93 96 ff 00 00 00 32 00 2c 01 ff 01 05");
}

TEST_F(Lists, OldAndForeignValuesMeanWhatTheyAlwaysDid)
{
    ListFile::open(path, File::Write).add({.number = 1, .tax = 101});
    EXPECT_EQ(first().tax, 0);
    EXPECT_FALSE(first().date.isValid());
    for (const auto &[year, meant] : {std::pair(24, 2024), {44, 2044}, {99, 1999}, {124, 2024}}) {
        patch(3, 110, QByteArray(1, char(year)) + "\x0C\x1F");
        EXPECT_EQ(first().date, QDate(meant, 12, 31));
    }
    patch(3, 2, QByteArray(59, 'x') + "\x95");
    EXPECT_EQ(first().name, QString(59, u'x')); // half a character at the end

    const auto header = [&] { return ListFile::open(path).header(); };
    patch(1, 0, QByteArray("\x01\x02") + "OLD\x1BH");
    EXPECT_EQ(header().DiskName, "");
    patch(1, 0, QByteArray("xyOLD\x1BH"));
    EXPECT_EQ(header().DiskName, "OLD");
    patch(1, 30, QByteArray("\x10\x27", 2));
    EXPECT_EQ(header().count, 0); // 10000 with the old programs in mind
    company.DosCompat = false;
    EXPECT_EQ(header().count, 10000);
    patch(1, 30, QByteArray("\x70\x11", 2));
    patch(1, 73, QByteArray("\x01\x00", 2));
    EXPECT_EQ(header().count, 70000);
}

TEST_F(Lists, ChangesOfTheHeaderKeepTheRest)
{
    ListFile::open(path, File::Write).change([](PickHeader &header) { header.DiskName = "本社"; });
    patch(1, 32, "kept!!");
    ListFile::open(path, File::Write).change([](PickHeader &header) {
        header.OldFolder = "D:\\old\\";
        header.OldLast = 70000;
        header.locks = 3;
        header.lockDay = 31;
    });
    const PickHeader header = ListFile::open(path).header();
    EXPECT_EQ(header.DiskName, "本社");
    EXPECT_EQ(header.OldFolder, "D:\\old\\");
    EXPECT_EQ(header.OldLast, 70000);
    EXPECT_EQ(header.locks, 3);
    EXPECT_EQ(File::content(path).mid(32, 6), "kept!!");
}

// Whoever locks an entry writes header and entry again.
TEST_F(Lists, KeepEveryByteThatWasNotChanged)
{
    QByteArray stored(3 * 128, 0);
    stored.replace(0, 9, "xyOLD\x1BH  ").replace(30, 2, QByteArray::fromHex("0090")).replace(42, 1, "P");
    stored.replace(256, 20, QByteArray("\x46\x00\xEB\xA1\x85\x40 name\xFE rest", 17).leftJustified(20, ' '));
    stored.replace(366, 3, "\x18\x02\x1E").replace(377, 2, "\xFF\x01");
    File::replace(path, stored);
    ListFile list = ListFile::open(path, File::Write);
    list.change([](PickHeader &header) { header.locks = 1; });
    PickEntry entry = list.entry(1);
    entry.lock = 26;
    list.setEntry(1, entry);
    stored[38] = 1;
    stored[381] = 26;
    EXPECT_EQ(File::content(path).toHex(' '), stored.toHex(' '));
    EXPECT_EQ(list.header().count, 0); // 36864 entries: nobody can read that
    EXPECT_EQ(list.add({.number = 1}), 0);
}

TEST_F(Lists, TakeNoMoreThanCanBeReadBack)
{
    ListFile list = ListFile::open(path, File::Write);
    list.change([](PickHeader &header) { header.count = 9999; });
    EXPECT_EQ(list.add({.number = 1}), 0);
    company.DosCompat = false;
    EXPECT_EQ(list.add({.number = 1}), 10000);
    list.change([](PickHeader &header) { header.count = 32767; });
    EXPECT_EQ(list.add({.number = 1}), 0);
}
