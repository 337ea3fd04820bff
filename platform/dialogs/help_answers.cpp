#include "help_answers.h"

#include <algorithm>
#include <cmath>
#include <QRegularExpression>

namespace {

// All kana become hiragana: our own input method leaves katakana where nothing was converted.
QString plain(const QString &text)
{
    static const QRegularExpression sign("[\\s、。?!「」()]");
    constexpr char16_t toHiragana = u'ア' - u'あ';
    QString letters = text.normalized(QString::NormalizationForm_KC).toLower().remove(sign);
    for (QChar &letter : letters)
        if (letter >= u'ァ' && letter <= u'ヶ')
            letter = QChar(letter.unicode() - toHiragana);
    return letters;
}

// A frightened question is not converted: いんさつできない.
QString converted(QString text)
{
    static const std::pair<QString, QString> words[] = {
        {"みつもり", "見積"},       {"せいきゅう", "請求"},   {"いんさつ", "印刷"},     {"うわがき", "上書き"},
        {"けいさんしき", "計算式"}, {"りえき", "利益"},       {"はすう", "端数"},       {"もじ", "文字"},
        {"ねびき", "値引き"},       {"おおき", "大き"},       {"ちいさ", "小さ"},       {"ついか", "追加"},
        {"しょうひぜい", "消費税"}, {"ごうけい", "合計"},     {"きんがく", "金額"},     {"たんか", "単価"},
        {"げんか", "原価"},         {"すうりょう", "数量"},   {"めいさい", "明細"},     {"うちわけ", "内訳"},
        {"ひょうし", "表紙"},       {"しょうにん", "承認"},   {"にゅうきん", "入金"},   {"ふりこみ", "振込"},
        {"ばんごう", "番号"},       {"ひづけ", "日付"},       {"さくじょ", "削除"},     {"ほぞん", "保存"},
        {"ふくしゃ", "複写"},       {"ふくげん", "復元"},     {"がめん", "画面"},       {"とりけ", "取り消"},
        {"もどす", "戻す"},         {"もどし", "戻し"},       {"きえ", "消え"},         {"けし", "消し"},
        {"見積しょ", "見積書"},     {"請求しょ", "請求書"},   {"おくる", "送る"},       {"ちが", "違"},
        {"見積もり", "見積"},       {"もうけ", "儲け"},       {"きのう", "昨日"},       {"くらべ", "比べ"},
        {"へや", "部屋"},           {"つくる", "作る"},       {"つくり", "作り"},       {"つくっ", "作っ"},
        {"かわる", "変わる"},       {"かわっ", "変わっ"},     {"めんせき", "面積"},     {"ねだん", "値段"},
        {"ぜいこみ", "税込み"},     {"ぜいぬき", "税抜き"},   {"うりあげ", "売上"},     {"おきゃく", "お客"},
        {"なおす", "直す"},         {"なおし", "直し"},       {"さがす", "探す"},       {"さがし", "探し"},
        {"みせ", "見せ"},           {"みえ", "見え"},         {"けいひ", "経費"},       {"げんば", "現場"},
        {"ひらけ", "開け"},         {"ひらか", "開か"},       {"いれたい", "入れたい"}, {"だしたい", "出したい"},
        {"ま違", "間違"},           {"わすれ", "忘れ"},       {"ことし", "今年"},       {"つかう", "使う"},
        {"つかい", "使い"},         {"みつから", "見つから"}, {"みあたら", "見当たら"}, {"はらっ", "払っ"},
    };
    for (const auto &[reading, word] : words)
        text.replace(reading, word);
    return text;
}

// People write as they speak: 開かん, 開かへん, 開いとる, 消しちゃった.
QString asWritten(QString spoken)
{
    static const std::pair<QRegularExpression, const char *> endings[] = {
        {QRegularExpression("([かたまらわえけげてでねべめれこ出]|でき|(?<!ま)せ)へ?ん(?=$|の|けど|から)"), "\\1ない"},
        {QRegularExpression("([っい])とる|(ん)どる"), "\\1\\2ている"},
        {QRegularExpression("しもう?た|(て)もう?た"), "\\1しまった"},
        {QRegularExpression("ちゃった"), "てしまった"},
    };
    for (const auto &[ending, written] : endings)
        spoken.replace(ending, written);
    return converted(spoken);
}

// Where a question begins and ends counts too, and a kanji says something even alone.
QSet<QString> pairsIn(const QString &text)
{
    const QString letters = '^' + asWritten(plain(text)) + '$';
    QSet<QString> pairs;
    for (qsizetype i = 1; i < letters.size(); ++i) {
        pairs.insert(letters.sliced(i - 1, 2));
        if (letters[i].script() == QChar::Script_Han)
            pairs.insert(letters[i]);
    }
    // What is wanted stands at the end: 見積書を消したい is not 見積書を直したい.
    static const QRegularExpression verb("[をが][^をが]*?(\\p{Han}+|[ぁ-ん]{3})[^をが\\p{Han}]*\\$$");
    if (const QString wanted = verb.match(letters).captured(1); !wanted.isEmpty())
        pairs.insert(u'>' + wanted);
    return pairs;
}

}

HelpAnswers::HelpAnswers(const QList<HelpTopic> &topics, const QString &wordings)
{
    for (const QString &line : wordings.split(u'\n', Qt::SkipEmptyParts))
        if (!line.startsWith(u'#'))
            alsoAsked[line.section(": ", 0, 0)] = line.section(": ", 1).split(u'、', Qt::SkipEmptyParts);
    for (const HelpTopic &topic :
         topics.sliced(std::min<qsizetype>(1, topics.size()))) // The contents only name the others.
        read(topic);
    weigh();
}

void HelpAnswers::read(const HelpTopic &topic)
{
    static const QRegularExpression target(R"(\]\([^)]*\))"), question(R"(^- \*\*(.+?)\*\*)");
    const auto add = [this](const HelpAnswer &answer, const QStringList &asked, QString text) {
        Known entry{answer, {}, plain(text.remove(target))};
        for (const QString &wording : asked)
            entry.wordings.append({wording, pairsIn(wording)});
        known.append(entry);
    };
    HelpAnswer chapter{topic.number, "", topic.title, ""};
    QString title = topic.title, text;
    const auto finish = [&] {
        if (!text.isEmpty())
            add(chapter, {title}, text);
        text.clear();
    };
    for (const QString &line : topic.text.section(u'\n', 1).split(u'\n', Qt::SkipEmptyParts))
        if (line.startsWith("## ")) {
            finish();
            title = line.sliced(3);
            chapter = {topic.number, title, title + "（" + topic.title + "）", ""};
        }
        else if (const QString asked = question.match(line).captured(1); alsoAsked.contains(asked))
            add({topic.number, asked, asked, line}, QStringList(asked) + alsoAsked[asked], line);
        else
            text += line;
    finish();
}

void HelpAnswers::weigh()
{
    for (Known &entry : known) {
        for (const Wording &wording : entry.wordings)
            for (const QString &pair : wording.pairs)
                entry.common[pair] += 1.0 / double(entry.wordings.size());
        for (const QString &pair : entry.common.keys())
            ++weights[pair];
    }
    for (double &weight : weights)
        weight = std::log((double(known.size()) + 1) / (weight + 0.5));
    for (Known &entry : known) {
        for (Wording &wording : entry.wordings)
            wording.weight = weightOf(wording.pairs);
        for (const auto &[pair, share] : entry.common.asKeyValueRange())
            entry.weight += weights[pair] * share * share;
    }
}

double HelpAnswers::weightOf(const Pairs &pairs) const
{
    const double unknown = std::log(2 * (double(known.size()) + 1));
    double weight = 0;
    for (const QString &pair : pairs)
        weight += weights.value(pair, unknown);
    return weight;
}

// How close the question comes to one of the wordings, and to what all of them have in common; each from 0 to 1.
double HelpAnswers::likeness(const Known &entry, const Pairs &question) const
{
    double nearest = 0, common = 0;
    for (const Wording &wording : entry.wordings) {
        double shared = 0;
        for (const QString &pair : question)
            shared += wording.pairs.contains(pair) ? weights[pair] : 0;
        nearest = std::max(nearest, shared / std::sqrt(wording.weight));
    }
    for (const QString &pair : question)
        common += weights.value(pair) * entry.common.value(pair);
    return (nearest + common / std::sqrt(entry.weight)) / std::sqrt(weightOf(question));
}

HelpAnswers::Found HelpAnswers::to(const QString &question) const
{
    constexpr double least = 0.5;    // Below that it is about something else.
    constexpr double sure = 0.85;    // Below that three of four are.
    constexpr double chapter = 0.45; // says less than an answer
    constexpr qsizetype most = 6;
    const QString letters = asWritten(plain(question));
    if (letters.isEmpty())
        return {};
    const Pairs pairs = pairsIn(question);
    QList<std::pair<double, const HelpAnswer *>> found;
    for (const Known &entry : known) {
        double like = likeness(entry, pairs) * (entry.answer.text.isEmpty() ? chapter : 1);
        if (letters.size() > 1 && entry.letters.contains(letters))
            like = std::max(like, least);
        if (like >= least)
            found.append({like, &entry.answer});
    }
    std::ranges::stable_sort(found, std::ranges::greater(), &std::pair<double, const HelpAnswer *>::first);
    const HelpAnswer *const quoting = about(question);
    Found result{{}, quoting || (!found.isEmpty() && found.first().first >= sure)};
    if (quoting)
        result.answers.append(*quoting);
    for (const auto &[like, answer] : found)
        if (answer != quoting && like > found.first().first / 2 && result.answers.size() < most)
            result.answers.append(*answer);
    return result;
}

const HelpAnswer *HelpAnswers::about(const QString &message) const
{
    static const QRegularExpression quoted("「([^」]+)」");
    const QString said = plain(message);
    for (const Known &entry : known)
        for (const auto &[asked, pairs, weight] : entry.wordings)
            for (const QRegularExpressionMatch &quote : quoted.globalMatch(asked.endsWith("と出る") ? asked : "")) {
                qsizetype place = 0;
                for (const QString &part : quote.captured(1).split(u'…', Qt::SkipEmptyParts))
                    if (place >= 0)
                        place = said.indexOf(plain(part), place);
                if (place >= 0)
                    return &entry.answer;
            }
    return nullptr;
}
