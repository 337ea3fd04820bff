// The help texts as they are shipped, held against the sources that name them.
#include "platform/core/application.h"
#include "platform/dialogs/help.h"

#include <gmock/gmock.h>
#include <QDirIterator>
#include <QRegularExpression>
#include <QSet>
#include <QTextDocument>
#include <QUrl>

namespace {

const QString root = TESTS_FOLDER "/../";

QSet<int> numbersIn(const QString &text, const QString &pattern)
{
    QSet<int> numbers;
    for (const QRegularExpressionMatch &match : QRegularExpression(pattern).globalMatch(text))
        numbers.insert(match.captured(1).toInt());
    return numbers;
}

QSet<int> linksIn(const HelpTopic &topic)
{
    return numbersIn(topic.text, R"(\]\((\d+)[#)])");
}

struct ShippedHelp : testing::Test {
    const QList<HelpTopic> topics = helpTopics(root + "program/help");

    bool exists(int number) const { return std::ranges::count(topics, number, &HelpTopic::number) == 1; }
};

}

TEST_F(ShippedHelp, EveryLinkLeadsToATopicAndEveryTopicIsLinkedTo)
{
    ASSERT_FALSE(topics.isEmpty());
    QSet<int> linked{topics.first().number};
    for (const HelpTopic &topic : topics)
        for (const int link : linksIn(topic)) {
            EXPECT_TRUE(exists(link)) << topic.number << " links to " << link;
            linked.insert(link);
        }
    for (const HelpTopic &topic : topics)
        EXPECT_TRUE(linked.contains(topic.number)) << topic.number;
}

TEST_F(ShippedHelp, EveryTopicThatAWindowOrMessageNamesExists)
{
    int named = 0;
    for (const char *folder : {"editor", "input", "lists", "pricelist", "printing", "settings", "shell"})
        for (QDirIterator files(root + folder, {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            QFile file(files.next());
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            for (const int number : numbersIn(QString::fromUtf8(file.readAll()), R"(\b(41\d{3})\b)")) {
                EXPECT_TRUE(exists(number)) << qPrintable(file.fileName()) << " names " << number;
                ++named;
            }
        }
    EXPECT_GT(named, 0);
}

TEST_F(ShippedHelp, EveryLinkToAHeadingFindsIt)
{
    const QRegularExpression link(R"(\]\((\d+)#([^)]+)\))");
    for (const HelpTopic &topic : topics)
        for (const QRegularExpressionMatch &match : link.globalMatch(topic.text)) {
            const auto target = std::ranges::find(topics, match.captured(1).toInt(), &HelpTopic::number);
            ASSERT_NE(target, topics.end());
            const QString heading = QUrl::fromPercentEncoding(match.captured(2).toUtf8());
            EXPECT_TRUE(target->text.contains("\n## " + heading + '\n')) << qPrintable(match.captured());
        }
}

TEST_F(ShippedHelp, AWordIsMarkedInEitherWidth)
{
    const QList<TextPlace> places = placesOf("ファイル", "「ﾌｧｲﾙ」、ファイル、ファイ");
    ASSERT_EQ(places.size(), 2);
    EXPECT_EQ(places[0].start, 1);
    EXPECT_EQ(places[1].start, 7);
    EXPECT_EQ(placesOf("ガ", "ｶﾞ ガ").first().length, 2);
}

TEST_F(ShippedHelp, ASentenceFindsWhatItIsAbout)
{
    const QList<HelpTopic> few{{1, "税", "消費税を変えるには、税率を選びます。"},
                               {2, "印刷", "ﾌﾟﾘﾝﾀを選び、印刷します。"}};
    for (const auto &[typed, found] :
         std::initializer_list<std::pair<const char *, const char *>>{{"消費税を変えたい", "消費税を変え"},
                                                                      {"どうすれば印刷できる", "印刷"},
                                                                      {"プリンタがない 印刷", "プリンタ 印刷"},
                                                                      {"印刷 税率", "印刷"}, // never together
                                                                      {"消費税", "消費税"},
                                                                      {"足場", ""}})
        EXPECT_EQ(foundOf(typed, few), found) << typed;
}

// Beside Japanese punctuation Markdown does not always take two stars for emphasis.
TEST_F(ShippedHelp, NoMarkupShows)
{
    needApplication();
    for (const HelpTopic &topic : topics) {
        QTextDocument page;
        page.setMarkdown(topic.text);
        EXPECT_FALSE(page.toPlainText().contains(QRegularExpression(R"(\*\*|\]\(|\|)"))) << topic.number;
    }
}
