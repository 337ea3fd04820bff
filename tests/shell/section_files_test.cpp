#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

#include "home.h"
#include "print.h"

#include <gmock/gmock.h>
#include <map>
#include <QScopedValueRollback>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

using namespace basQuillon;
using testing::ElementsAre;

namespace {

const QString path = "C:\\EST\\Name.dt";

struct SectionFiles : testing::Test {
    Home home;
    QStringList asked;
    int answer = Msg::yesPressed;
    QScopedValueRollback<decltype(msgBoxReply)> reply{msgBoxReply,
                                                      [this](const QString &text, int, const QString &title) {
                                                          asked.append(title + ": " + text);
                                                          return answer;
                                                      }};
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    QScopedValueRollback<Membership> keptMembers{members};

    static void make(const QString &text, const QString &name = path)
    {
        File::replace(name, Sjis::encode(QString(text).replace("\n", "\r\n")));
    }
    static QString content(const QString &name = path)
    {
        return Sjis::decode(File::content(name)).replace("\r\n", "\n");
    }
    static QStringList section(const QString &name, const QString &file = path)
    {
        QStringList values;
        const int last = Exload(file, name, values);
        EXPECT_EQ(last, values.size() - 1);
        return values;
    }
};

}

TEST_F(SectionFiles, Reads)
{
    make("Quillon Data\nstray\n[A]\n 1 \n;no value\n\n12円\n［データ転送］\nx\n[A]\n2\n[last]");
    EXPECT_EQ(section("A"), (QStringList{"1", "", "12円"}));
    EXPECT_EQ(section(" ［A］ "), section("[A]"));
    EXPECT_EQ(section("データ転送"), QStringList{"x"});
    for (const char *missing : {"a", "last", "stray", "B"})
        EXPECT_EQ(section(missing), QStringList()) << missing;
    EXPECT_EQ(section("A", "C:\\EST\\none.dt"), QStringList());

    QList<int> numbers(2);
    EXPECT_EQ(Exload(path, "A", numbers), 1);
    EXPECT_THAT(numbers, ElementsAre(1, 0));
    QList<QByteArray> raw;
    File file = File::binary(path, File::Read);
    EXPECT_EQ(Exload(file, "A", raw), 2);
    EXPECT_EQ(raw[0], " 1 ");
    EXPECT_TRUE(file);
}

TEST_F(SectionFiles, WritesOneSectionAndLeavesTheRest)
{
    // clang-format off
    struct { const char *before, *name; QStringList values; const char *after; } const cases[] = {
        {"Quillon Data\n[A]\n1\n", "B", {"x", "", ""}, "Quillon Data\n[A]\n1\n[B]\nx\n\n"},
        {"Quillon Data\n[A]\n1\n\n", "B", {"x"}, "Quillon Data\n[A]\n1\n\n[B]\nx\n\n"},
        {"[A]\n1\n2\n3\n[B]\nx", "A", {"4"}, "[A]\n4\n[B]\nx\n"},
        {"［A］\n1\n[B]\n[A]\n2\n[C]\n", "A", {"4", "5"}, "[A]\n4\n5\n[B]\n[C]\n\n"},
        {"[A]\n1\n[B]\n2\n", "A", {}, "[B]\n2\n\n"},
        {"[A]\n1\n", "B", {}, "[A]\n1\n"},
        {"[A]\n;one\n1\n2\n\n;of B\n[B]\n", "A", {"3", "4", "5"}, "[A]\n;one\n3\n4\n5\n;of B\n[B]\n\n"},
        {"[A]\n1\n", "A", {"[TEL] 03", "［x］", ";c"}, "[A]\n [TEL] 03\n ［x］\n ;c\n\n"},
        {"[AB]\nsee [A]\n[A]\n1\n", "A", {"2"}, "[AB]\nsee [A]\n[A]\n2\n\n"},
    };
    // clang-format on
    for (const auto &c : cases) {
        make(c.before);
        exSave(path, c.name, c.values);
        EXPECT_EQ(content(), c.after);
    }
    EXPECT_EQ(section("B"), QStringList());

    File::replace(path, "Quillon Data\n[A]\n1\n\n2\n[B]\n3\n");
    EXPECT_EQ(section("A"), (QStringList{"1", "", "2"}));
    exSave(path, "B", {"4"});
    EXPECT_EQ(section("A"), (QStringList{"1", "", "2"}));
    EXPECT_EQ(section("B").value(0), "4");
}

TEST_F(SectionFiles, AnyOrderOfWritesLeavesEveryOtherByte)
{
    const QByteArray raw = "[\x92\x50\x88\xCA]\r\n\xB1\xB2\r\n\x6B\x67\xFF\xFF\xFE\x00\x85\x60\r\n";
    File::replace(path, "Quillon Data\r\n;keep me\r\n" + raw);
    std::mt19937 random(3);
    std::map<QString, QStringList> truth;
    for (int round = 0; round < 300; ++round) {
        const QString name = QString("S%1").arg(random() % 6);
        QStringList values;
        for (int i = int(random() % 4); i > 0; --i)
            values.append(QStringList{"", "見積", "[x] y", "12", ";"}[random() % 5]);
        exSave(path, name, values);
        while (!values.isEmpty() && values.last().isEmpty())
            values.removeLast();
        truth[name] = values;
        for (const auto &[section_, expected] : truth) {
            QStringList found = section(section_);
            while (!found.isEmpty() && found.last().isEmpty())
                found.removeLast();
            ASSERT_EQ(found, expected) << round;
        }
        ASSERT_TRUE(File::content(path).contains(";keep me\r\n" + raw)) << round;
    }
}

TEST_F(SectionFiles, StationsLoseNothing)
{
    make("Quillon Data\n");
    constexpr int stations = 4, sections = 12;
    for (int station = 0; station < stations; ++station) {
        if (::fork() == 0) {
            for (int i = 0; i < sections; ++i)
                exSave(path, QString("S%1-%2").arg(station).arg(i), {QString::number(i)});
            ::_exit(0);
        }
    }
    while (::wait(nullptr) > 0) {}
    for (int station = 0; station < stations; ++station)
        for (int i = 0; i < sections; ++i)
            EXPECT_EQ(section(QString("S%1-%2").arg(station).arg(i)).value(0), QString::number(i));
}

TEST_F(SectionFiles, NewFilesWaitForAnotherStation)
{
    double clock = 0;
    const QScopedValueRollback<decltype(monotonic)> jumps(monotonic, [&] { return clock += 2; });
    make("");
    exSave("C:\\EST\\new.dt", "A", {});
    EXPECT_FALSE(File::exists("C:\\EST\\new.dt"));
    exSave("C:\\EST\\new.dt", "A", {"1"});
    EXPECT_EQ(content("C:\\EST\\new.dt"), "Quillon Data\n[A]\n1\n");
}

TEST_F(SectionFiles, FindsTheMembersFile)
{
    Folder::makeAll("C:\\NET");
    make("[A]\nall\n[B]\nall\n[N]\n1\n2\n");
    make("[A]\nmember\n[N]\n3\n", "C:\\NET\\Win12.dt");
    folders.NetPath = "C:\\NET\\";
    members.ChergeNum = 12;
    members.NetWork = true;

    QStringList values;
    EXPECT_EQ(ExWork("A", values), 0);
    EXPECT_EQ(values, QStringList{"member"});
    values.clear();
    EXPECT_EQ(ExWork("B", values), 0);
    EXPECT_EQ(values, QStringList{"all"});
    QList<int> numbers;
    EXPECT_EQ(InputMode("N", numbers), 1);
    EXPECT_THAT(numbers, ElementsAre(1, 2));
    WorkSave("C", {"x"});
    EXPECT_EQ(section("C", "C:\\NET\\Win12.dt").value(0), "x");
    members.ChergeNum = 0;
    WorkSave("C", {"y"});
    EXPECT_EQ(section("C").value(0), "y");

    exSave("C:\\NET\\Win.dt", "A", {});
    make("", "C:\\NET\\Win.dt");
    exSave("C:\\NET\\Win.dt", "D", {"z"});
    EXPECT_EQ(section("D", "C:\\EST\\WIN.DT").value(0), "z");
}

TEST_F(SectionFiles, RepairsOnceWhenTheUserAgrees)
{
    const QString win = "C:\\EST\\Win3.dt", damaged = "[A]\n1\n[ENVIRON\n2\n3\n[TEL] 03\n[B]\n4\n";
    make(damaged, win);
    answer = Msg::noPressed;
    EXPECT_EQ(section("B", win), QStringList{"4"});
    EXPECT_EQ(section("B", win), QStringList{"4"});
    EXPECT_EQ(asked, QStringList{"Win([ENVIRON): データに異常があります。修復しますか？\r[ENVIRON"});
    EXPECT_EQ(content(win), damaged);

    answer = Msg::yesPressed;
    make(damaged, "C:\\EST\\Win4.dt");
    EXPECT_EQ(section("A", "C:\\EST\\Win4.dt"), QStringList{"1"});
    EXPECT_EQ(content("C:\\EST\\Win4.dt"), "[A]\n1\n[B]\n4\n");

    asked.clear();
    make("[A] \n1\n[B‐\n2\n[C]\n3\n", "C:\\EST\\Win5.dt"); // ‐ is 81 5D, and 5D is ]
    EXPECT_EQ(section("C", "C:\\EST\\Win5.dt"), QStringList{"3"});
    EXPECT_EQ(asked, QStringList{"Win([B‐): データに異常があります。修復しますか？\r[B‐"});
    EXPECT_EQ(content("C:\\EST\\Win5.dt"), "[A] \n1\n[C]\n3\n");
}

TEST_F(SectionFiles, ShapesUpWhatHasGrown)
{
    make("[A]\n1\n\n\n");
    ShapeUp(path);
    EXPECT_EQ(content(), "[A]\n1\n\n\n");
    const QString lines = QString("value [B] \n").repeated(1500);
    make("Quillon Data\n[A]\n1\n\n\n[B]\n" + lines + "\n[A]\n2\n[C]\n3\n\n");
    Folder::enter("C:\\EST");
    ShapeUp(path);
    EXPECT_EQ(content(), "Quillon Data\n[A]\n1\n[B]\n" + lines + "[C]\n3\n");
    EXPECT_TRUE(File::exists("C:\\EST\\Name.bak"));
}

TEST_F(SectionFiles, AFileThatIsOutOfReachIsReportedOnceForSectionsSavedTogether)
{
    make("[A]\n1\n"); // Nothing is saved while the program folder is empty.
    const QString away = "C:\\Away\\Name.dt";
    QList<Answer> answers{Answer::Retry, Answer::Next, Answer::Leave, Answer::Leave};
    const QScopedValueRollback<decltype(reportError)> dialog(reportError, [&](const Error &, const Where &, int) {
        return answers.isEmpty() ? Answer::Leave : answers.takeFirst();
    });
    {
        const SavingTogether together;
        exSave(away, "[A]", {"1"});
        exSave(away, "[B]", {"2"});
        EXPECT_EQ(answers.size(), 2);
        exSave("C:\\Away\\Other.dt", "[A]", {"1"});
        EXPECT_EQ(answers.size(), 1);
    }
    exSave(away, "[A]", {"1"});
    EXPECT_EQ(answers.size(), 0);

    const QScopedValueRollback server(folders.NetPath, QString("C:\\Away\\"));
    answers = {Answer::Next, Answer::Next};
    const SavingTogether leaving;
    exSave(away, "[A]", {"1"});
    EXPECT_EQ(answers.size(), 2) << "whoever leaves knows that the server is away";
}

TEST_F(SectionFiles, OnlyWhatTheOfficeSharesIsMissedWhenItIsNotStored)
{
    QStringList reported;
    const QScopedValueRollback<decltype(reportError)> dialog(reportError, [&](const Error &error, const Where &, int) {
        reported.append(error.text);
        return Answer::Leave;
    });
    File::replace(path, "Quillon Data\r\n");
    File::setReadOnly(path, true);
    exSaveEdited(path, "見積書", {}, {"a window's place"});
    EXPECT_EQ(reported, QStringList());
    exSaveEdited(OfficeFile(path), "消費税", {}, {"100"});
    EXPECT_EQ(reported.size(), 1);
    File::setReadOnly(path, false);
}

TEST_F(SectionFiles, FieldsAndQuotedLines)
{
    const auto fields = [](const QString &text, const QString &separator) {
        QStringList all;
        for (int position = 0; position < text.size();)
            all.append(SplitField(text, position, separator));
        return all;
    };
    EXPECT_EQ(fields("a,\"b,c\", d", ","), (QStringList{"a", "b,c", " d"}));
    EXPECT_EQ(fields("a   b \"c d\"", " "), (QStringList{"a", "b", "c d"}));
    EXPECT_EQ(fields("a,,", ","), (QStringList{"a", ""}));

    make("[A]\n\"1\",\"2\"\n[B]\nx\n");
    iniPut(path, "[A]", {"3", "4,5"});
    iniPut(path, "[C]", {"6"});
    EXPECT_EQ(content(), "[A]\n\"3\",\"4,5\"\n[B]\nx\n[C]\n\"6\"\n");
    QStringList values;
    EXPECT_EQ(iniGet(path, "A", values), 2);
    EXPECT_EQ(values, (QStringList{"3", "4,5"}));
}

TEST_F(SectionFiles, LinesAddedWithoutCarriageReturnsAreRead)
{
    for (const QByteArray before : {"Quillon Data\r\n[A]\r\n1\r\n", "Quillon Data\n[A]\n1\n"}) {
        File::replace(path, before + "[MAILSERVER]\nsmtps://host\nlogin\n");
        forgetSections();
        EXPECT_THAT(section("[A]"), ElementsAre("1"));
        EXPECT_THAT(section("[MAILSERVER]"), ElementsAre("smtps://host", "login"));
    }
}

TEST_F(SectionFiles, WhatAnEditorHasStoredInUtf8IsReadAndWrittenAsBefore)
{
    const QString text = "[別会社]\r\n青空建設\r\nC:\\~\r\n";
    for (const QByteArray &stored : {text.toUtf8(), "\xEF\xBB\xBF" + text.toUtf8(), text.toUtf8().replace("\\", "¥")}) {
        File::replace(path, stored);
        forgetSections();
        EXPECT_THAT(section("[別会社]"), ElementsAre("青空建設", "C:\\~"));
        exSave(path, "B", {"1"});
        EXPECT_EQ(File::content(path), Sjis::encode(text + "[B]\r\n1\r\n\r\n"));
    }
    for (const QString ours : {"ﾃｽﾄ", "ﾃｽ", "aﾃ"}) { // The second could be UTF-8 by its bytes alone.
        make("[A]\n" + ours);
        forgetSections();
        EXPECT_THAT(section("[A]"), ElementsAre(ours));
    }
}
