#include "document/file/block_file.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

TEST(BlockFile, PlacesTableAndBlocksByClass)
{
    struct {
        int sizeClass;
        qsizetype blocks, second;
    } const cases[] = {
        {1, 2560, 2816}, {2, 2560, 3072}, {8, 2560, 4608}, {12, 7424, 7936}, {28, 12544, 14592}, {129, 63744, 66048},
    };
    for (const auto &c : cases) {
        BlockFile file(c.sizeClass);
        const int second = file.GetNewSec();
        ASSERT_TRUE(file.write(0, "first") && file.write(second, "second"));
        EXPECT_EQ(file.bytes().indexOf("first"), c.blocks) << c.sizeClass;
        EXPECT_EQ(file.bytes().indexOf("second"), c.second) << c.sizeClass;
    }
    for (const int sizeClass : {0, 10, 20, 120, 130, 131, 255, -1})
        EXPECT_FALSE(BlockFile::valid(sizeClass)) << sizeClass;
}

TEST(BlockFile, KeepsEveryTextThroughRandomWritesAndReleases)
{
    std::mt19937 random(1);
    for (const int sizeClass : {1, 2, 4, 8, 11, 12, 18}) {
        BlockFile file(sizeClass);
        std::map<int, QByteArray> texts{{0, {}}};
        for (int round = 0; round < 600; ++round) {
            auto some = std::next(texts.begin(), random() % texts.size());
            if (random() % 3 == 0) {
                const int first = file.GetNewSec();
                if (first < 0)
                    continue;
                some = texts.insert({first, {}}).first;
            }
            else if (random() % 3 == 0 && some->first != 0) {
                file.FatKill(some->first);
                texts.erase(some);
                continue;
            }
            const int whole = int(random() % 4) * file.blockSize();
            const QByteArray text(whole + int(random() % 3) * int(random() % 200), char('a' + round % 26));
            BlockFile next = file;
            if (!next.write(some->first, text))
                continue;
            file = BlockFile(sizeClass, next.bytes());
            some->second = text;
            EXPECT_FALSE(file.isCrossLinked({}));
            for (const auto &[first, expected] : texts) {
                QByteArray stored = file.read(first);
                stored.resize(expected.size());
                ASSERT_EQ(stored, expected) << sizeClass << " " << first;
            }
        }
        file.keepOnly({texts.rbegin()->first});
        EXPECT_EQ(file.read(0).left(texts[0].size()), texts[0]);
        EXPECT_EQ(file.read(texts.rbegin()->first).left(texts.rbegin()->second.size()), texts.rbegin()->second);
        file.FatKill(0);
        file.keepOnly({});
        EXPECT_EQ(file.freeBlocks(), file.entries() - 2);
    }
}

TEST(BlockFile, NothingIsLeftOfWhatWasGivenBack)
{
    BlockFile file(2);
    const int kept = file.GetNewSec(), gone = file.GetNewSec();
    ASSERT_TRUE(file.write(kept, "kept" + QByteArray(600, 'x')) && file.write(gone, "gone" + QByteArray(600, 'y')));
    file.keepOnly({kept});
    EXPECT_TRUE(file.bytes().contains("kept"));
    EXPECT_FALSE(file.bytes().contains("gone") || file.bytes().contains('y'));
}

TEST(BlockFile, FullTableRefusesAndNeverUsesItsLastBlock)
{
    BlockFile file(1);
    while (file.GetNewSec() > 0) {}
    EXPECT_EQ(file.freeBlocks(), 0);
    EXPECT_FALSE(file.isUsed(255));
    EXPECT_FALSE(file.write(0, QByteArray(300, 'a')));
    EXPECT_TRUE(file.write(0, QByteArray(256, 'a')));
}

TEST(BlockFile, BrokenChainsEnd)
{
    const auto withTable = [](std::map<int, int> entries) {
        QByteArray bytes = BlockFile(1).bytes() + QByteArray(8 * 256, 'x');
        for (const auto &[block, next] : entries)
            bytes[BlockFile::headSize + block] = char(next);
        return BlockFile(1, bytes);
    };
    BlockFile loop = withTable({{5, 6}, {6, 5}});
    EXPECT_FALSE(loop.isCrossLinked({5}));
    EXPECT_EQ(loop.read(5).size(), 512);
    EXPECT_TRUE(loop.write(5, QByteArray(700, 'y')));
    EXPECT_EQ(loop.read(5).left(700), QByteArray(700, 'y'));
    loop.FatKill(5);
    EXPECT_FALSE(loop.isUsed(5) || loop.isUsed(6));

    BlockFile given = withTable({{5, 6}}); // goes on in a free block
    EXPECT_EQ(given.read(5).size(), 512);
    EXPECT_FALSE(given.isUsed(6));
    given.claim({5});
    EXPECT_TRUE(given.isUsed(6));
    EXPECT_FALSE(withTable({{5, 6}, {6, 255}}).isCrossLinked({6})); // 5 is left over from a sheet that is gone
    EXPECT_EQ(withTable({{5, 200}, {200, 255}}).read(5).size(), 257) << "a zero ends what the file no longer has";
    EXPECT_TRUE(withTable({{5, 7}, {6, 7}, {7, 255}}).isCrossLinked({}));
    EXPECT_TRUE(withTable({{5, 6}, {6, 255}}).isCrossLinked({5, 6}));
    EXPECT_EQ(BlockFile(1, QByteArray(100, 'x')).read(0), QByteArray(1, '\0'));
}
