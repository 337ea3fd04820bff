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
    const QString questions = [] {
        QFile file(root + "program/help/questions.txt");
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }();

    bool exists(int number) const { return std::ranges::count(topics, number, &HelpTopic::number) == 1; }
    const HelpAnswers &help() const
    {
        static const HelpAnswers learned(topics, questions);
        return learned;
    }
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
            EXPECT_TRUE(target->text.contains("\n## " + heading + '\n') ||
                        target->text.contains("\n- **" + heading + "**:"))
                << qPrintable(match.captured());
        }
}

// What offices typed, and the answer that they then have before their eyes, without turning the page.
TEST_F(ShippedHelp, AQuestionFindsItsAnswerInTheWordsOfWhoeverAsks)
{
    struct Question {
        const char *typed, *answer; // empty: nothing is found
    };
    // clang-format off
    constexpr Question asked[] = {
        {"行を削除", "行を削除する"},
        {"明細を一行消したい", "行を削除する"},
        {"行を間違えて消した", "行を間違えて削除した"},
        {"途中に行を入れる", "行を追加する"},
        {"項目を追加したい", "行を追加する"},
        {"前の画面に戻りたい", "前の画面に戻る"},
        {"行の順番を変える", "行の順番を変える"},
        {"10m3当りの代価表", "10 m3 あたりの代価表を入れる"},
        {"並べ替え", "行の順番を変える"},
        {"社員を追加", "社員を登録する"},
        {"新入社員が入った", "社員を登録する"},
        {"スタッフを増やす", "社員を登録する"},
        {"退職した人を消す", "担当者が辞めた"},
        {"昨日に戻す", "昨日の状態に戻す"},
        {"前のファイルに戻す", "昨日の状態に戻す"},
        {"３つの案", "二つの案を作る"},
        {"二通りの見積を作る", "二つの案を作る"},
        {"見積書を複製", "前の見積書を使い回す"},
        {"去年の見積を使いたい", "前の見積書を使い回す"},
        {"見積書の修正版", "金額を変えてもう一度出す"},
        {"今月の合計", "今月の合計を出す"},
        {"売上を集計したい", "今月の合計を出す"},
        {"未入金の一覧", "未入金の請求書を見る"},
        {"まだもらっていないお金", "未入金の請求書を見る"},
        {"業者に単価を聞く", "下請に見積もりを頼む"},
        {"協力会社に見積もりを頼む", "下請に見積もりを頼む"},
        {"下請けの見積を取り込む", "業者の見積もりを取り込む"},
        {"見られたくない", "見積書や請求書を見せない"},
        {"原価を見せたくない", "原価をお客様に見せない"},
        {"日付を変える", "発行日を変える"},
        {"表紙だけ", "表紙だけ印刷する"},
        {"1枚だけ印刷したい", "部数を変える"},
        {"2部印刷する", "部数を変える"},
        {"自宅で仕事したい", "家で続きをする"},
        {"消費税が1円違う", "消費税が1円違う"},
        {"１ 円ずれる", "消費税が1円違う"},
        {"税率を10%にする", "消費税率を変える"},
        {"計算がおかしい", "合計が電卓と合わない"},
        {"値引したい", "値引きをする"},
        {"千円未満切り捨て", "合計の端数をなくす"},
        {"値上げ", "単価を一括で上げる"},
        {"現場経費10%", "諸経費を率で入れる"},
        {"印刷されない", "印刷できない"},
        {"ﾒｰﾙで見積を送る", "メールで送る"},
        {"PDFﾄﾞﾗｲﾊﾞの設定が必要です", "「PDFﾄﾞﾗｲﾊﾞの設定が必要です」「メールアドレスの設定が必要です」と出る"},
        {"ボタンが灰色", "ボタンやメニューが灰色で選べない"},
        {"見積書が開けない", "書き換えられない"},
        {"他の人が開いている", "ほかの人が開いていて書けない"},
        {"カタカナになる", "漢字が出ない"},
        {"暗証番号を忘れた", "暗証コードを忘れた"},
        {"口座", "振込先を載せる"},
        {"会社の住所が変わった", "自社の住所を変える"},
        {"分割で請求する", "代金の一部を請求する"},
        {"Excelから貼り付け", "エクセル（Excel）の表を入れる"},
        {"ハンコを押す", "承認する"},
        {"文字を大きくする", "画面の字が小さい"},
        {"金額が####になる", "数字が####になる"},
        {"削除した見積を戻したい", "削除した見積書を戻す"},
        {"見積書が消えた", "削除した見積書を戻す"},
        {"請求書がなくなった", "削除した見積書を戻す"},
        {"間違って消してしまった", "削除した見積書を戻す"},
        {"上書きしてしまった", "昨日の状態に戻す"},
        {"お客さんの名前で探す", "見積書を探す"},
        {"誰が直した", "誰が直したかを調べる"},
        {"メッセージの意味", "メッセージの意味を調べる"},
        {"パソコンを買い換えた", "パソコンを買い替えた"},
        {"二人で同時に使う", "複数人で使う"},
        {"NASが故障した", "サーバーが壊れた"},
        {"元に戻したい", "元に戻す"},
        {"見積書が見つからない", "見積書を探す"},
        {"承認を取り消す", "承認を取り消す"},
        {"保存し忘れた", "保存しないで閉じた"},
        {"電話番号が違う", "自社の住所を変える"},
        {"プリンターが変わった", "プリンタを変える"},
        {"USBに保存", "USBメモリにバックアップする"},
        {"工事台帳を開きたい", "台帳"},
        {"請求書の番号を変えたい", "見積書の番号を変える"},
        {"ページ番号を付けたい", "ページ番号を付ける"},
        {"上司に見てもらいたい", "承認してもらう"},
        {"まだ払ってもらってない請求", "未入金の請求書を見る"},
        {"先月の売上を見たい", "今月の合計を出す"},
        {"バックアップ取りたい", "バックアップを取る"},
        {"㎡が打てない", "㎡を入れる"},
        {"ファイルが見つからない", "見積書を探す"},
        {"よく使う材料を登録したい", "単価リストに登録する"},
        {"請求書の日付を月末にする", "発行日を変える"},
        {"見積の有効期限を30日にしたい", "有効期限を書く"},
        {"値段を書かずに業者に渡す", "下請に見積もりを頼む"},
        {"誤って上書きした", "昨日の状態に戻す"},
        {"得意先ごとの請求額", "お客様ごとの売上を見る"},
        {"出張先で見積を開きたい", "家で続きをする"},
        {"印刷のフォントを変えたい", "印刷の文字を変える"},
        {"5%引きにしたい", "値引きを率で入れる"},
        {"消した行を元に戻したい", "行を間違えて削除した"},
        {"画面が動かなくなった", "画面が動かない"},
        {"単価を5%下げたい", "単価を一括で上げる"},
        {"未払いのお客さんを知りたい", "未入金の請求書を見る"},
        {"見積書を鍵かけたい", "ロックする"},
        {"印刷できなくなった", "印刷できない"},
        {"請求書を出したい", "見積書を請求書にする"},
        {"ファックス", "FAXで送る"},
        {"ファックスで送る", "FAXで送る"},
        {"領収書を発行する", "領収書を作る"},
        {"写真を貼る", "図面や写真を付ける"},
        {"スマホで見る", "スマホで見る"},
        {"足場の行を一番上にもっていきたい", "行の順番を変える"},
        {"シリコンとフッ素の2通りで出したい", "二つの案を作る"},
        {"お客さんに半額しか払ってもらえん", "請求と違う額が入った"},
        {"見積を断られた", "受注の印を付ける"},
        {"テンキーがきかん", "テンキーで数字が打てない"},
        {"番号が黒い", "行や番号の色の意味"},
        {"赤い字で出た", "行や番号の色の意味"},
        {"一覧の行が赤い", "一覧の赤い行や印の意味"},
        {"金額の横の印はなに", "一覧の赤い行や印の意味"},
        {"はいを押してしまった", "間違えて「はい」を押した"},
        {"見積書が開かへん", "書き換えられない"},
        {"違う見積を送ってしまった", "違う見積書を送った"},
        {"お客様に送ったのと違う", "お客様の金額と違う"},
    };
    // clang-format on
    for (const auto &[typed, answer] : asked) {
        QStringList first;
        for (const HelpAnswer &found : help().to(typed))
            if (first.size() < 3)
                first.append(found.caption);
        EXPECT_TRUE(first.contains(answer)) << typed << " finds " << qPrintable(first.join(" | "));
    }
}

TEST_F(ShippedHelp, AFrightenedWordFindsItsAnswerFirst)
{
    constexpr std::pair<const char *, const char *> asked[] = {
        {"取り消したい", "元に戻す"},
        {"ハンコを押したい", "承認する"},
        {"もじをおおきく", "画面の字が小さい"},
        {"けいさんしきがきえた", "計算式が消えた"},
        {"数量だけ変えたい", "数量をまとめて変える"},
        {"下請の見積を原価に入れたい", "業者の見積もりを原価に入れる"},
        {"利益を15%のせたい", "原価から単価を出す"},
        {"消費税が合わない", "消費税がおかしい"},
        {"入れない", "暗証コードを忘れた"},
        {"コピーできない", "行をコピーする"},
        {"ファイルが開けない", "書き換えられない"},
        {"お客様の金額と違う", "お客様の金額と違う"},
        {"いんさつ", "印刷する"},
        {"ｳﾜｶﾞｷ", "昨日の状態に戻す"},
        {"せいきゅうしょがきえた", "削除した見積書を戻す"},
        {"せいきゅうしょをめーるでおくる", "メールで送る"},
        {"みつもりをくらべる", "業者の見積もりを比べる"},
        {"社長にもうけいくらか聞かれた", "利益を見る"},
        {"きのう作った見積もりがない", "一覧に見積書が出ない"},
        {"業者の金額が税込みだった", "税込みの金額で入れる"},
        {"材料だけ5%値上げ", "一部の単価だけ上げる"},
        {"きのう作った請求書がない", "一覧に見積書が出ない"},
        {"見積まちがって消しちゃった", "削除した見積書を戻す"},
        {"去年の見積もう一回つかう", "前の見積書を使い回す"},
        {"新しいパソコンでもつかいたい", "複数人で使う"},
        {"はんこを入れたい", "ロゴや社印を入れる"},
        {"請求書なおしたい", "出した請求書を取り消す"},
        {"配管だけ単価を1割上げたい", "一部の単価だけ上げる"},
        {"消耗品を材料費の5%で入れたい", "材料費の何%かを入れる"},
        {"便所の分を2階にもそのまま使いたい", "行をコピーする"},
        {"見積を丸ごとコピーしたい", "前の見積書を使い回す"}, // not 書類を削除する, which also speaks of 丸ごと
        {"見積書を直したい", "見積書を探す"},
        {"単価を全部見せたくない", "単価と金額を空欄にする"},
        {"古い見積を印刷したい", "印刷する"}, // What is wanted counts more than of what.
        {"間違えた見積を探したい", "見積書を探す"},
        {"全部消えた", "昨日の状態に戻す"},
        {"単価表の値段を全部5%上げたい", "単価リストをまとめて上げる"}, // not the open estimate's
        {"はりつけたら金額がへんになった", "貼り付けた列がずれる"},
    };
    for (const auto &[typed, answer] : asked) {
        const QList<HelpAnswer> answers = help().to(typed);
        EXPECT_EQ(answers.isEmpty() ? "" : answers.first().caption.toStdString(), answer) << typed;
    }
}

TEST_F(ShippedHelp, EveryAnswerIsKnownByOtherWordings)
{
    const QRegularExpression answer("\\n- \\*\\*([^*]+)\\*\\*:");
    QStringList onPages;
    for (const HelpTopic &topic : topics)
        if (topic.title.startsWith("こんなときは（"))
            for (const QRegularExpressionMatch &match : answer.globalMatch(topic.text))
                onPages.append(match.captured(1));
    QStringList known;
    for (const QString &line : questions.split(u'\n', Qt::SkipEmptyParts))
        if (!line.startsWith(u'#') && !line.startsWith(u' '))
            known.append(line);
    EXPECT_EQ(known.join(u'\n').toStdString(), onPages.join(u'\n').toStdString());
}

TEST_F(ShippedHelp, AMessageFindsTheAnswerThatQuotesIt)
{
    const HelpAnswers help({{1, "目次", ""}, {2, "困ったとき", "\n- **印刷できない**: 電源を確かめます。"}},
                           "印刷できない\n    「ﾌﾟﾘﾝﾀ…につながりません」と出る");
    const HelpAnswer *const found = help.about("プリンタ HP に\rつながりません。");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->topic, 2);
    EXPECT_FALSE(help.about("プリンタがありません"));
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
