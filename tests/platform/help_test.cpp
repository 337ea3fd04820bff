// The help texts as they are shipped, held against the sources that name them.
#include "platform/core/application.h"
#include "platform/dialogs/help_answers.h"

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
    for (const char *folder : {"editor", "input", "lists", "platform", "pricelist", "printing", "settings", "shell"})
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

TEST_F(ShippedHelp, AQuestionFindsItsAnswerInTheWordsOfWhoeverAsks)
{
    struct Question {
        const char *typed, *answer; // a part of its heading; empty: nothing is found
    };
    // clang-format off
    constexpr Question asked[] = {
        {"行を削除", "行を削除する"},
        {"明細を一行消したい", "行を削除する"},
        {"行を間違えて消した", "行を間違えて"},
        {"途中に行を入れる", "行を追加する"},
        {"項目を追加したい", "行を追加する"},
        {"前の画面に戻りたい", "前の画面"},
        {"行の順番を変える", "行の順番"},
        {"並べ替え", "行の順番"},
        {"社員を追加", "社員を登録する"},
        {"新入社員が入った", "社員を登録する"},
        {"スタッフを増やす", "社員を登録する"},
        {"退職した人を消す", "辞めた"},
        {"昨日に戻す", "昨日の状態"},
        {"前のファイルに戻す", "昨日の状態"},
        {"３つの案", "三つの案"},
        {"二通りの見積を作る", "三つの案"},
        {"見積書を複製", "前の見積書を使い回す"},
        {"去年の見積を使いたい", "前の見積書を使い回す"},
        {"見積書の修正版", "改訂版"},
        {"今月の合計", "今月の合計"},
        {"売上を集計したい", "今月の合計"},
        {"未入金の一覧", "まだ受け取っていない"},
        {"まだもらっていないお金", "まだ受け取っていない"},
        {"業者に単価を聞く", "業者"},
        {"協力会社に見積もりを頼む", "業者"},
        {"下請けの見積を取り込む", "業者"},
        {"見られたくない", "見られないように"},
        {"原価を見せたくない", "原価を隠す"},
        {"日付を変える", "発行日"},
        {"表紙だけ", "表紙だけ"},
        {"1枚だけ印刷したい", "部数"},
        {"2部印刷する", "部数"},
        {"自宅で仕事したい", "家で続き"},
        {"消費税が1円違う", "1円"},
        {"１ 円ずれる", "1円"},
        {"税率を10%にする", "消費税を付ける"},
        {"計算がおかしい", "計算が合わない"},
        {"値引したい", "値引き"},
        {"千円未満切り捨て", "値引き"},
        {"値上げ", "単価を一括で上げる"},
        {"現場経費10%", "諸経費"},
        {"印刷されない", "印刷できない"},
        {"ﾒｰﾙで見積を送る", "メールで送る"},
        {"PDFﾄﾞﾗｲﾊﾞの設定が必要です", "PDFﾄﾞﾗｲﾊﾞ"},
        {"ボタンが灰色", "灰色で選べない"},
        {"見積書が開けない", "見積書が開けない"},
        {"他の人が開いている", "ほかの人が開いている"},
        {"カタカナになる", "漢字が出ない"},
        {"暗証番号を忘れた", "暗証コードを忘れた"},
        {"口座", "振込先"},
        {"会社の住所が変わった", "自社の住所"},
        {"分割で請求する", "分割請求"},
        {"Excelから貼り付け", "エクセル"},
        {"ハンコを押す", "印鑑"},
        {"文字を大きくする", "文字が小さい"},
        {"金額が####になる", "####"},
        {"削除した見積を戻したい", "削除した見積書を戻す"},
        {"見積書が消えた", "削除した見積書を戻す"},
        {"請求書がなくなった", "削除した見積書を戻す"},
        {"間違って消してしまった", "削除した見積書を戻す"},
        {"上書きしてしまった", "昨日の状態"},
        {"お客さんの名前で探す", "見積書を探す"},
        {"誰が直した", "誰が直したか"},
        {"メッセージの意味", "メッセージの意味"},
        {"パソコンを買い換えた", "パソコンの買い替え"},
        {"二人で同時に使う", "複数人で使う"},
        {"NASが故障した", "サーバが壊れた"},
        {"元に戻したい", "元に戻す"},
        {"見積書が見つからない", "見積書を探す"},
        {"承認を取り消す", "承認する"},
        {"保存し忘れた", "保存し忘れた"},
        {"電話番号が違う", "電話番号"},
        {"プリンターが変わった", "プリンタを変える"},
        {"USBに保存", "USBメモリ"},
        {"工事台帳を開きたい", "台帳"},
        {"請求書の番号を変えたい", "番号を変える"},
        {"ページ番号を付けたい", "ページ番号"},
        {"上司に見てもらいたい", "承認する"},
        {"まだ払ってもらってない請求", "まだ受け取っていない"},
        {"先月の売上を見たい", "今月の合計"},
        {"バックアップ取りたい", "バックアップを取る"},
        {"㎡が打てない", "㎡"},
        {"ファイルが見つからない", "見積書を探す"},
        {"よく使う材料を登録したい", "単価の登録"},
        {"請求書の日付を月末にする", "日付を変える"},
        {"見積の有効期限を30日にしたい", "有効期限"},
        {"値段を書かずに業者に渡す", "業者"},
        {"誤って上書きした", "上書き"},
        {"得意先ごとの請求額", "お客様や担当者ごと"},
        {"出張先で見積を開きたい", "家で続き"},
        {"印刷のフォントを変えたい", "フォントを変える"},
        {"5%引きにしたい", "値引き"},
        {"消した行を元に戻したい", "行を間違えて"},
        {"画面が動かなくなった", "画面が動かない"},
        {"単価を5%下げたい", "単価を一括"},
        {"未払いのお客さんを知りたい", "まだ受け取っていない"},
        {"見積書を鍵かけたい", "ロックする"},
        {"印刷できなくなった", "印刷できない"},
        {"請求書を出したい", "請求書を作る"},
        {"ファックス", ""},
        {"ファックスで送る", ""},
        {"領収書を発行する", ""},
        {"写真を貼る", ""},
        {"スマホで見る", ""},
        {"給料計算", ""},
        {"CADを読み込む", ""},
        {"うまくいかない", ""},
        {"を", ""},
    };
    // clang-format on
    QFile words(root + "program/help/words.txt");
    ASSERT_TRUE(words.open(QIODevice::ReadOnly));
    const HelpAnswers help(topics, QString::fromUtf8(words.readAll()));
    for (const auto &[typed, answer] : asked) {
        const QList<HelpAnswer> found = help.to(typed);
        const QString first = found.isEmpty() ? "" : found.first().caption;
        EXPECT_TRUE(*answer ? first.contains(answer) : found.isEmpty()) << typed << " finds " << qPrintable(first);
    }
}

TEST_F(ShippedHelp, AMessageFindsThePageThatQuotesIt)
{
    const HelpAnswers help(
        {{1, "目次", ""}, {2, "困ったとき", "\n- **「ﾌﾟﾘﾝﾀ…につながりません」と出る**: 電源を確かめます。"}}, "");
    const HelpAnswer *const found = help.about("プリンタ HP に\rつながりません。");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->topic, 2);
    EXPECT_FALSE(help.about("プリンタがありません"));
}

TEST_F(ShippedHelp, WhatWasAskedIsMarkedHoweverItIsWritten)
{
    const HelpAnswers help({{1, "目次", ""}, {2, "ファイル", "取消"}}, "担当者 社員");
    const auto marked = [&](const QString &question, const QString &text) {
        QStringList parts;
        for (const TextPlace &place : help.placesOf(question, text))
            parts += text.mid(place.start, place.length);
        return parts.join(u'|');
    };
    EXPECT_EQ(marked("ファイル", "「ﾌｧｲﾙ」、ファイル、ファイ"), "ﾌｧｲﾙ|ファイル");
    EXPECT_EQ(marked("社員を取り消す", "担当者の取消し"), "担当者|取消");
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
