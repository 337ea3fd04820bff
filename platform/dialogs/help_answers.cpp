#include "help_answers.h"

#include <algorithm>
#include <cmath>
#include <QRegularExpression>
#include <QSet>
#include <random>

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

// Where a question begins and ends counts too.
QSet<QString> signsIn(const QString &question)
{
    const QString letters = '^' + plain(question) + '$';
    QSet<QString> signs;
    for (qsizetype i = 1; i < letters.size(); ++i)
        signs << letters.sliced(i - 1, 2) << letters.sliced(i, 1);
    return signs;
}

}

HelpAnswers::HelpAnswers(const QList<HelpTopic> &topics, const QString &wordings)
{
    QHash<QString, QStringList> alsoAsked;
    for (const QString &line : wordings.split(u'\n', Qt::SkipEmptyParts))
        if (!line.startsWith(u'#'))
            alsoAsked[line.section(": ", 0, 0)] = line.section(": ", 1).split(u'、', Qt::SkipEmptyParts);
    for (const HelpTopic &topic :
         topics.sliced(std::min<qsizetype>(1, topics.size()))) // The contents only name the others.
        read(topic, alsoAsked);
    learn();
}

void HelpAnswers::read(const HelpTopic &topic, const QHash<QString, QStringList> &alsoAsked)
{
    static const QRegularExpression target(R"(\]\([^)]*\))"), question(R"(^- \*\*(.+?)\*\*)");
    HelpAnswer chapter{topic.number, "", topic.title, ""};
    QString title = topic.title, text;
    const auto finish = [&] {
        if (!text.isEmpty())
            known.append({chapter, {title}, plain(text.remove(target))});
        text.clear();
    };
    for (const QString &line : topic.text.section(u'\n', 1).split(u'\n', Qt::SkipEmptyParts))
        if (line.startsWith("## ")) {
            finish();
            title = line.sliced(3);
            chapter = {topic.number, title, title + "（" + topic.title + "）", ""};
        }
        else if (const QString asked = question.match(line).captured(1); alsoAsked.contains(asked))
            known.append({{topic.number, asked, asked, line},
                          QStringList(asked) + alsoAsked[asked],
                          plain(QString(line).remove(target))});
        else
            text += line;
    finish();
}

void HelpAnswers::learn()
{
    std::vector<std::pair<size_t, QString>> examples;
    for (size_t answer = 0; answer < size_t(known.size()); ++answer)
        for (const QString &asked : known[answer].asked)
            examples.emplace_back(answer, asked);
    for (const auto &[answer, asked] : examples)
        for (const QString &sign : signsIn(asked)) {
            if (!numbers.contains(sign)) {
                numbers[sign] = int(signs.size());
                signs.push_back({0, EachAnswer(known.size())});
            }
            ++signs[numbers[sign]].says;
        }
    for (Sign &sign : signs)
        sign.says = std::log(float(examples.size()) / sign.says);

    constexpr int rounds = 3;
    constexpr float step = 3;
    std::vector<std::pair<size_t, Said>> lessons;
    for (const auto &[answer, asked] : examples)
        lessons.emplace_back(answer, saidBy(asked));
    std::minstd_rand order;
    for (int round = 0; round < rounds; ++round) {
        std::ranges::shuffle(lessons, order);
        for (const auto &[answer, said] : lessons) {
            EachAnswer missing = -chances(said);
            missing[answer] += 1;
            if (missing[answer] < 0.1F) // It knows that already.
                continue;
            for (const auto &[sign, share] : said)
                signs[sign].speaksFor += step * share * missing;
        }
    }
}

HelpAnswers::Said HelpAnswers::saidBy(const QString &question) const
{
    const float unknown = std::log(float(signs.size()));
    float all = 0;
    Said said;
    for (const QString &sign : signsIn(question)) {
        const int number = numbers.value(sign, -1);
        const float says = number < 0 ? unknown : signs[number].says;
        all += says * says;
        if (number >= 0)
            said.emplace_back(number, says);
    }
    for (auto &[sign, share] : said)
        share /= std::sqrt(all);
    return said;
}

HelpAnswers::EachAnswer HelpAnswers::chances(const Said &said) const
{
    EachAnswer chances(known.size());
    for (const auto &[sign, share] : said)
        chances += share * signs[sign].speaksFor;
    chances = std::exp(EachAnswer(chances - chances.max()));
    return chances / chances.sum();
}

HelpAnswers::Found HelpAnswers::to(const QString &question) const
{
    constexpr float least = 0.01F; // Below that it is about something else.
    constexpr float sure = 0.7F;
    constexpr qsizetype most = 6;
    const QString letters = plain(question);
    if (letters.isEmpty())
        return {};
    const EachAnswer like = chances(saidBy(question));
    std::vector<size_t> found;
    for (size_t i = 0; i < like.size(); ++i)
        if (like[i] >= least || (letters.size() > 1 && known[i].letters.contains(letters)))
            found.push_back(i);
    std::ranges::stable_sort(found, std::ranges::greater(), [&](size_t i) { return like[i]; });
    const HelpAnswer *const quoting = about(question);
    Found result{{}, quoting || (!found.empty() && like[found.front()] >= sure)};
    if (quoting)
        result.answers.append(*quoting);
    for (const size_t i : found)
        if (&known[i].answer != quoting && result.answers.size() < most)
            result.answers.append(known[i].answer);
    return result;
}

const HelpAnswer *HelpAnswers::about(const QString &message) const
{
    static const QRegularExpression quoted("「([^」]+)」");
    const QString said = plain(message);
    for (const Known &entry : known)
        for (const QString &asked : entry.asked)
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
