#include "input/dictionary_file.h"

#include "home.h"
#include "platform/files/file.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/backup_table.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DictionaryTest : public testing::Test {
protected:
    DictionaryTest()
    {
        folders = {};
        folders.ProgPath = "C:\\EST\\", folders.NetPath = "C:\\NET\\", folders.BackupTo = "C:\\BK\\";
        for (const char *folder : {"C:\\EST", "C:\\NET", "C:\\BK"})
            Folder::makeAll(folder);
        members = {}, dictionary = {};
        reportError = [this](const Error &error, const Where &, int) {
            reported += error.number;
            return Answer::Leave;
        };
    }
    ~DictionaryTest() override { folders = {}, members = {}, dictionary = {}, reportError = {}; }
    void signIn(int member) { members.NetWork = true, members.ChergeNum = member; }

    static QStringList words()
    {
        QStringList all;
        for (const DicEntry &entry : dictionary.DicTable())
            for (const DicWord &word : entry.words)
                all += entry.reading + '/' + word.word;
        return all;
    }
    Home home;
    QList<int> reported;
};

TEST_F(DictionaryTest, OffersTheWordsOfAReadingInTurn)
{
    QString word;
    EXPECT_EQ(dictionary.DicSearch("ﾎﾝ", word), 0);
    dictionary.DicAppend("ﾎﾝ", {.word = "本", .number = true});
    dictionary.DicAppend("ﾎﾝ", {.word = "翻", .manual = true});
    dictionary.DicAppend("ﾎﾝ", {.word = "奔", .number = true});
    dictionary.DicAppend("ﾎﾝ", {"品"});
    dictionary.DicAppend("ｱ", {.word = "亜", .forced = true});
    EXPECT_EQ(words(), QStringList({"ｱ/亜", "ﾎﾝ/本", "ﾎﾝ/翻", "ﾎﾝ/奔", "ﾎﾝ/品"}));
    EXPECT_EQ(dictionary.DicCount(), 2);

    const auto offered = [&](const QString &text) {
        QStringList all;
        for (int found = dictionary.DicSearch(text, word); found; found = dictionary.DicSearch("", word))
            all += word + QString::number(found);
        return all;
    };
    EXPECT_EQ(offered("ﾎﾝ"), QStringList({"本17", "翻9", "奔17", "品1"}));
    EXPECT_EQ(word, "");
    EXPECT_EQ(dictionary.DicSearch("", word), 0); // no new round by itself
    EXPECT_EQ(offered("12ﾎﾝ"), QStringList({"12本16", "12奔16", "品1"}));
    EXPECT_EQ(offered("1,234.5ﾎﾝ"), QStringList({"1,234.5本16", "1,234.5奔16", "品1"}));
    EXPECT_EQ(offered("12ｱ"), QStringList());
    EXPECT_EQ(offered("12"), QStringList());
    EXPECT_EQ(offered("ｱ"), QStringList("亜5"));
}

TEST_F(DictionaryTest, KeepsTheRecordsOfItsFile)
{
    dictionary.DicAppend("ﾎﾝ", {.word = "見積書", .manual = true});
    dictionary.DicAppend("ﾎﾝ", {"A4判紙"});
    dictionary.DicAppend("ｱ", {"ｱA"});
    const QByteArray file = DicFile(dictionary.DicTable());
    EXPECT_EQ(file.toHex(' '), QByteArray("30 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
                                          "b1 00 00 00 00 00 00 00 00 b1 00 41 00 00 00 00 "
                                          "ce dd 00 00 00 00 00 00 8c a9 90 cf 8f 91 08 00 "
                                          "ce dd 00 00 00 00 00 00 00 41 00 34 94 bb 8e 86"));
    EXPECT_EQ(DicEntries(file), dictionary.DicTable());

    QByteArray old(16, '\0'); // a JIS pair, a record without a reading, readings out of order
    old += QByteArray::fromHex("cedd0000000000003021000000000000") + QByteArray(16, '\0') +
           QByteArray::fromHex("b1000000000000008caa10000000000000").first(16);
    const QList<DicEntry> read = DicEntries(old);
    ASSERT_EQ(read.size(), 2);
    EXPECT_EQ(read[0].reading, "ｱ");
    EXPECT_TRUE(read[0].words[0].number);
    EXPECT_EQ(read[1].words[0].word, "亜");
}

TEST_F(DictionaryTest, StationsKeepEachOthersWords)
{
    for (const int member : {0, 3}) { // the common file, and one member at two stations
        if (member)
            signIn(member);
        dictionary = {};
        for (const char *word : {"一", "二", "三"})
            dictionary.DicAppend("ｱ", {word});
        DicSave();
        DicLoad();
        const Dictionary other = dictionary;

        dictionary.DicAppend("ｱ", {"ここ"});
        dictionary.remove(0, 0);
        DicSave();
        dictionary = other;
        dictionary.DicAppend("ｱ", {"よそ"});
        dictionary.DicAppend("ｶ", {"化"});
        dictionary.remove(0, 1);
        DicSave();
        EXPECT_EQ(words(), QStringList({"ｱ/三", "ｱ/よそ", "ｱ/ここ", "ｶ/化"}));
        const QStringList shown = words();
        dictionary = {};
        DicLoad();
        EXPECT_EQ(words(), shown);
    }
    EXPECT_TRUE(File::exists("C:\\BK\\" + nameOfStation("Dic1.dt")));
}

TEST_F(DictionaryTest, NewMembersBeginWithTheCommonWords)
{
    dictionary.DicAppend("ｱ", {"前の人"});
    DicLoad();
    EXPECT_EQ(words(), QStringList());
    dictionary.DicAppend("ｱ", {"共通"});
    DicSave();
    signIn(5);
    dictionary = {};
    dictionary.DicAppend("ｲ", {"前の人"});
    DicLoad();
    EXPECT_EQ(words(), QStringList("ｱ/共通"));
    dictionary.DicAppend("ｳ", {"五"});
    DicSave();
    EXPECT_TRUE(File::exists("C:\\NET\\Dic5.dt"));
    dictionary = {};
    DicLoad();
    EXPECT_EQ(words(), QStringList({"ｱ/共通", "ｳ/五"}));
}

TEST_F(DictionaryTest, AFullDiskOrAMissingShareLosesNothing)
{
    dictionary.DicAppend("ｱ", {"亜"});
    DicSave();
    const QByteArray before = File::content("C:\\EST\\Dic1.dt");
    dictionary.DicAppend("ｲ", {"位"});

    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit full{20, limit.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    DicSave();
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(reported.size(), 1);
    EXPECT_TRUE(dictionary.DicChanged);
    EXPECT_EQ(File::content("C:\\EST\\Dic1.dt"), before);

    signIn(2);
    folders.NetPath = "\\\\GONE\\NET\\";
    reported.clear();
    DicSave(); // the member's file fails, the common one takes the words
    EXPECT_EQ(reported.size(), 1);
    EXPECT_TRUE(dictionary.DicChanged);
    dictionary = {};
    DicLoad();
    EXPECT_EQ(words(), QStringList({"ｱ/亜", "ｲ/位"}));
}

TEST_F(DictionaryTest, MarksOfTheBackupTargetAreNoPartOfIt)
{
    dictionary.DicAppend("ｱ", {"亜"});
    folders.BackupTo = "C:\\BK\\*@";
    DicWrite("C:\\EST\\Dic1.dt");
    EXPECT_THAT(Folder::list("C:\\BK\\*"), IsEmpty());
    folders.BackupTo = "C:\\BK\\@";
    DicWrite("C:\\EST\\Dic1.dt");
    EXPECT_THAT(Folder::list("C:\\BK\\*"), ElementsAre(nameOfStation("Dic1.dt"))); // Other stations have theirs there.
}

}
