#include "help_answers.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <QRegularExpression>
#include <QSet>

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
QSet<QString> signsIn(const QString &plainQuestion)
{
    const QString letters = '^' + plainQuestion + '$';
    QSet<QString> signs;
    for (qsizetype i = 1; i < letters.size(); ++i)
        signs << letters.sliced(i - 1, 2) << letters.sliced(i, 1);
    return signs;
}

QHash<QString, QStringList> wordingsIn(const QString &text)
{
    QHash<QString, QStringList> wordings;
    QString question;
    for (const QString &line : text.split(u'\n', Qt::SkipEmptyParts))
        if (line.startsWith(u' '))
            wordings[question] += line.trimmed().split(u'、', Qt::SkipEmptyParts);
        else if (!line.startsWith(u'#'))
            wordings[question = line];
    return wordings;
}

}

HelpAnswers::HelpAnswers(const QList<HelpTopic> &topics, const QString &wordings)
{
    const QHash<QString, QStringList> alsoAsked = wordingsIn(wordings);
    for (const HelpTopic &topic :
         topics.sliced(std::min<qsizetype>(1, topics.size()))) // The contents only name the others.
        read(topic, alsoAsked);
    weigh();
}

void HelpAnswers::read(const HelpTopic &topic, const QHash<QString, QStringList> &alsoAsked)
{
    static const QRegularExpression target(R"(\]\([^)]*\))"), question(R"(^- \*\*(.+?)\*\*)");
    const auto add = [this](const HelpAnswer &answer, QString text, const QStringList &asked) {
        Known entry{answer, plain(text.remove(target)), {}, {}};
        for (const QString &wording : asked) {
            entry.asked.append(plain(wording));
            if (wording.endsWith("と出る"))
                entry.messages.append(wording);
        }
        known.push_back(std::move(entry));
    };
    HelpAnswer chapter{topic.number, "", topic.title, ""};
    QString title = topic.title, text;
    const auto finish = [&] {
        if (!text.isEmpty())
            add(chapter, std::exchange(text, ""), {title});
    };
    for (const QString &line : topic.text.section(u'\n', 1).split(u'\n', Qt::SkipEmptyParts))
        if (line.startsWith("## ")) {
            finish();
            title = line.sliced(3);
            chapter = {topic.number, title, title + "（" + topic.title + "）", ""};
        }
        else if (const QString asked = question.match(line).captured(1); alsoAsked.contains(asked))
            add({topic.number, asked, asked, line}, line, QStringList(asked) + alsoAsked[asked]);
        else
            text += line;
    finish();
}

void HelpAnswers::weigh()
{
    std::vector<float> different;
    for (const Known &entry : known) {
        QHash<QString, int> wordings;
        for (const QString &asked : entry.asked)
            for (const QString &sign : signsIn(asked))
                ++wordings[sign];
        for (const auto &[sign, count] : wordings.asKeyValueRange())
            signs[sign].push_back({different.size(), float(count)});
        different.push_back(float(wordings.size()));
    }
    const float mean = std::reduce(different.begin(), different.end()) / float(different.size());
    for (std::vector<Speaks> &speaking : signs)
        for (auto &[answer, loudness] : speaking)
            loudness /= loudness + different[answer] / mean;
}

QList<HelpAnswer> HelpAnswers::to(const QString &question) const
{
    constexpr qsizetype most = 6;
    const QString letters = plain(question);
    if (letters.isEmpty())
        return {};
    std::vector<float> speaksFor(known.size());
    float all = 0;
    for (const QString &sign : signsIn(letters))
        if (const auto speaking = signs.find(sign); speaking != signs.end()) {
            const float says = std::log(1 + float(known.size()) / float(speaking->size()));
            all += says;
            for (const auto &[answer, loudness] : *speaking)
                speaksFor[answer] += says * loudness;
        }
    std::vector<std::pair<float, const HelpAnswer *>> found;
    const HelpAnswer *const quoting = about(question);
    for (size_t i = 0; i < known.size(); ++i) {
        const auto &[answer, text, asked, messages] = known[i];
        const bool hasAll = text.contains(letters) || asked.contains(letters);
        if (speaksFor[i] > 0 && &answer != quoting)
            found.emplace_back(speaksFor[i] + (hasAll ? all / 2 : 0), &answer);
    }
    std::ranges::stable_sort(found, std::ranges::greater(), &std::pair<float, const HelpAnswer *>::first);
    QList<HelpAnswer> answers;
    if (quoting)
        answers.append(*quoting);
    for (const auto &[loudness, answer] : found)
        if (answers.size() < most)
            answers.append(*answer);
    return answers;
}

const HelpAnswer *HelpAnswers::about(const QString &message) const
{
    static const QRegularExpression quoted("「([^」]+)」");
    const QString said = plain(message);
    for (const Known &entry : known)
        for (const QString &asked : entry.messages)
            for (const QRegularExpressionMatch &quote : quoted.globalMatch(asked)) {
                qsizetype place = 0;
                for (const QString &part : quote.captured(1).split(u'…', Qt::SkipEmptyParts))
                    if (place >= 0)
                        place = said.indexOf(plain(part), place);
                if (place >= 0)
                    return &entry.answer;
            }
    return nullptr;
}
