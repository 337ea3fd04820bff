#include "help_answers.h"

#include <algorithm>
#include <cmath>
#include <QRegularExpression>

namespace {

enum class Script { None, Kanji, Katakana, Hiragana, Latin, Digit, Sign };

Script scriptOf(QChar c)
{
    const auto isIn = [c](char16_t first, char16_t last) { return c >= first && c <= last; };
    if (isIn(u'一', u'\x9FFF') || c == u'々' || c == u'ヶ')
        return Script::Kanji;
    if (isIn(u'ァ', u'ヺ') || c == u'ー' || isIn(u'ｦ', u'ﾟ'))
        return Script::Katakana;
    if (isIn(u'ぁ', u'ゖ'))
        return Script::Hiragana;
    if (c.isDigit())
        return Script::Digit;
    if (c.isLetter() || c.decompositionTag() == QChar::Square) // ㎡
        return Script::Latin;
    return QStringView(u"#%=＃％＝").contains(c) ? Script::Sign : Script::None;
}

struct Run {
    Script script = Script::None;
    qsizetype start = 0;
    QString text = {}; // without regard to width and case
};

QList<Run> runsOf(const QString &text)
{
    QList<Run> runs;
    for (qsizetype start = 0, end = 0; start < text.size(); start = end) {
        const Script script = scriptOf(text[start]);
        while (end < text.size() && scriptOf(text[end]) == script)
            ++end;
        runs.append(
            {script, start, text.sliced(start, end - start).normalized(QString::NormalizationForm_KC).toLower()});
    }
    return runs;
}

// Whether the kana behind a kanji are its ending: 戻す, but not 行を.
bool isEnding(const QString &kana)
{
    static const QRegularExpression particle("^([をにでともへやだ]|さん|ごと|まで|から(?!な)|より|など|ずつ|"
                                             "[はがのか](?![らりるれろっなさしすせずびばえ]))");
    return !particle.match(kana).hasMatch();
}

constexpr QChar verb = u'~'; // stands for the ending of a single kanji: 行う is not 行

// Finds もらう also in もらった.
TextPlace placeOf(const QString &known, const QString &kana)
{
    static const QHash<QChar, QString> endings{{u'う', "[わいうえおっ]"}, {u'す', "[さしすせそ]"}, {u'る', ""}};
    const auto ending = known.size() > 2 ? endings.constFind(known.back()) : endings.cend();
    if (ending == endings.cend())
        return {kana.indexOf(known), known.size()};
    const QRegularExpressionMatch found = QRegularExpression(known.chopped(1) + *ending).match(kana);
    return {found.capturedStart(), found.capturedLength()};
}

bool isShort(const QString &word)
{
    return word.size() < 2 || word.endsWith(verb);
}

}

struct HelpAnswers::Word {
    QString text;
    TextPlace place;
    bool isVerb = false;
};

HelpAnswers::HelpAnswers(const QList<HelpTopic> &topics, const QString &sameWords)
{
    const QStringList lines = sameWords.split(u'\n');
    for (const QString &line : lines)
        for (const QString &word : line.startsWith(u'#') ? QStringList() : line.split(u' ', Qt::SkipEmptyParts))
            if (std::ranges::all_of(word, [](QChar c) { return scriptOf(c) == Script::Hiragana; }))
                kanaWords.append(word);
    std::ranges::sort(kanaWords, std::ranges::greater(), &QString::size);

    for (const QString &line : lines) {
        if (line.startsWith(u'#'))
            continue;
        const QSet<QString> group = namesIn(line);
        if (line.startsWith(u'-'))
            empty |= group;
        else
            for (const QString &word : group)
                same[word] |= group;
        vocabulary |= group;
    }
    for (const HelpTopic &topic :
         topics.sliced(std::min<qsizetype>(1, topics.size()))) // The contents only name the others.
        read(topic);
    for (const HelpAnswer &answer : answers)
        vocabulary |= answer.words;
    for (const HelpAnswer &answer : answers)
        for (const QSet<QString> &wording : answer.wordings)
            for (const QString &word : wording)
                if (!weights.contains(word))
                    weights[word] = weightOf(meantBy(word));
}

void HelpAnswers::read(const HelpTopic &topic)
{
    static const QRegularExpression target(R"(\]\([^)]*\))"), question(R"(^- \*\*(.+?)\*\*(.*))");
    const auto begin = [&](const QString &title, const QString &above) {
        HelpAnswer answer{topic.number, above.isEmpty() ? "" : title, title};
        for (const QString &wording : title.split(QRegularExpression("[、（）]"), Qt::SkipEmptyParts))
            answer.wordings.append(namesIn(wording) - empty);
        answer.words = namesIn(title + ' ' + above);
        return answer;
    };
    HelpAnswer section = begin(topic.title, {});
    bool hasText = false;
    const auto finish = [&] {
        if (std::exchange(hasText, false))
            answers.append(section);
    };
    for (const QString &line : topic.text.section(u'\n', 1).remove(target).split(u'\n', Qt::SkipEmptyParts)) {
        if (line.startsWith("## ")) {
            finish();
            section = begin(line.sliced(3), topic.title);
            section.caption += "（" + topic.title + "）";
        }
        else if (const auto found = question.match(line); found.hasMatch()) {
            answers.append(begin(found.captured(1), section.heading + ' ' + topic.title));
            answers.last().isQuestion = true;
            answers.last().words |= namesIn(found.captured(2));
        }
        else {
            section.words |= namesIn(line);
            hasText = true;
        }
    }
    finish();
}

// Whole words, as the scripts divide them, without their endings. Kana between two kanji are written or left out:
// 取り消し and 取消.
QList<HelpAnswers::Word> HelpAnswers::wordsIn(const QString &text) const
{
    static const QRegularExpression link("^[りきちしみえけせめれげべっびぎ]$");
    static const QRegularExpression action("^([しすさせ]|でき)");
    const QList<Run> runs = runsOf(text);
    const auto at = [&](qsizetype i) { return runs.value(i); };
    const auto isLinked = [&](qsizetype i) {
        const Run next = at(i + 2);
        return link.match(at(i + 1).text).hasMatch() && next.script == Script::Kanji && next.text.size() == 1 &&
               next.text != "方";
    };
    QList<Word> words;
    for (qsizetype i = 0; i < runs.size(); ++i) {
        qsizetype start = runs[i].start;
        QString word = runs[i].text;
        switch (runs[i].script) {
        case Script::None: continue;
        case Script::Hiragana:
            for (const QString &known : kanaWords)
                if (const TextPlace place = placeOf(known, word); place.start >= 0)
                    words.append({known, {start + place.start, place.length}});
            continue;
        case Script::Kanji:
            if (word.size() > 1 && i > 0 && runs[i - 1].script == Script::Digit) { // 2部印刷
                words.append({word.first(1), {start, 1}});
                word.remove(0, 1);
                ++start;
            }
            if (word.size() > 2 && isLinked(i)) { // 千円未満切り捨て
                words.append({word.chopped(1), {start, word.size() - 1}});
                start += word.size() - 1;
                word = word.last(1);
            }
            for (; word.size() < 3 && isLinked(i); i += 2)
                word += at(i + 2).text;
            if (word.size() == 1 && at(i + 1).script == Script::Hiragana && isEnding(at(i + 1).text))
                word += verb;
            break;
        case Script::Katakana:
            while (word.endsWith(u'ー'))
                word.chop(1);
            break;
        default: break;
        }
        if (!word.isEmpty())
            words.append({word,
                          {start, (i + 1 < runs.size() ? runs[i + 1].start : text.size()) - start},
                          word.endsWith(verb) || action.match(at(i + 1).text).hasMatch()});
    }
    return words;
}

QSet<QString> HelpAnswers::namesIn(const QString &text) const
{
    QSet<QString> names;
    for (const Word &word : wordsIn(text))
        names.insert(word.text);
    return names;
}

// All that the pages call a word: its like, and longer words with one of them in it.
QSet<QString> HelpAnswers::meantBy(const QString &word) const
{
    QSet<QString> meant = same.value(word) + QSet<QString>{word};
    for (const QString &name : QSet<QString>(meant))
        if (!isShort(name))
            for (const QString &longer : vocabulary)
                if (longer.contains(name))
                    meant.insert(longer);
    return meant;
}

bool HelpAnswers::isKnown(const QString &word) const
{
    return vocabulary.contains(word) ||
           (!isShort(word) && std::ranges::any_of(vocabulary, [&](const QString &w) { return w.contains(word); }));
}

// 税率変更 is 税率 and 変更.
QStringList HelpAnswers::partsOf(const QString &word) const
{
    constexpr qsizetype longest = 3; // Above that a word of kanji is made of others.
    const bool isKnownWord = isKnown(word);
    if (isShort(word) || same.contains(word) ||
        (isKnownWord && (word.size() <= longest || scriptOf(word[0]) != Script::Kanji)))
        return {word};
    for (qsizetype length = word.size() - 1; length > 1; --length)
        if (const QString rest = word.sliced(length); vocabulary.contains(word.first(length))) {
            const QStringList first(word.first(length));
            if (rest.size() > 1 || vocabulary.contains(rest))
                return first + partsOf(rest);
            return vocabulary.contains(rest + verb) ? first + QStringList(rest + verb) : first;
        }
    for (qsizetype start = 1; start + 1 < word.size() && !isKnownWord; ++start)
        if (vocabulary.contains(word.sliced(start)))
            return {word.first(start), word.sliced(start)};
    return {word};
}

double HelpAnswers::weightOf(const QSet<QString> &meant) const
{
    const auto holding =
        std::ranges::count_if(answers, [&](const HelpAnswer &answer) { return answer.words.intersects(meant); });
    return std::log((double(answers.size()) + 1) / (double(holding) + 0.5));
}

QList<HelpAnswers::Asked> HelpAnswers::asked(const QString &question) const
{
    QList<Asked> result;
    QSet<QString> known = empty;
    for (const Word &word : wordsIn(question))
        for (const QString &part : partsOf(word.text)) {
            if (known.contains(part))
                continue;
            known.insert(part);
            const QSet<QString> meant = meantBy(part);
            const bool saysLittle = part[0].isDigit() || (word.isVerb && !isKnown(part));
            result.append({part, meant, weightOf(meant) * (saysLittle ? 0.3 : 1)});
        }
    return result;
}

// How much of the question and of one wording of the title is the same: 1 if they say the same, 0 if nothing.
double HelpAnswers::likeness(const HelpAnswer &answer, const QList<Asked> &question) const
{
    constexpr double otherWord = 0.95; // Whoever says 消えた does not mean 取る first.
    double best = 0;
    for (const QSet<QString> &wording : answer.wordings) {
        QSet<QString> more = wording;
        double all = 0, common = 0;
        for (const Asked &word : question) {
            all += word.weight;
            if (!wording.intersects(word.meant))
                continue;
            common += word.weight * (wording.contains(word.text) ? 1 : otherWord);
            more -= word.meant;
        }
        double other = 0;
        for (const QString &word : more)
            other += weights[word];
        best = std::max(best, 2 * common / (all + common + other));
    }
    return best;
}

QList<HelpAnswer> HelpAnswers::to(const QString &question) const
{
    const QList<Asked> words = asked(question);
    double all = 0;
    bool isAllKnown = true;
    for (const Asked &word : words) {
        all += word.weight;
        isAllKnown = isAllKnown && vocabulary.intersects(word.meant);
    }

    // Without most of the words it is about something else, and a text that only mentions them says little about more
    // than one.
    const double most = isAllKnown ? 0.45 : 0.6;
    constexpr double questionsFirst = 0.2;
    QList<std::pair<double, const HelpAnswer *>> found;
    for (const HelpAnswer &answer : answers) {
        double held = 0;
        for (const Asked &word : words)
            held += answer.words.intersects(word.meant) ? word.weight : 0;
        if (held <= 0 || held < most * all)
            continue;
        if (const double like = likeness(answer, words); like > 0 || words.size() == 1)
            found.append({like + held / all / 2 + (answer.isQuestion ? questionsFirst : 0), &answer});
    }
    std::ranges::stable_sort(found, std::ranges::greater(), &std::pair<double, const HelpAnswer *>::first);
    const HelpAnswer *const quoting = about(question);
    QList<HelpAnswer> result;
    if (quoting)
        result.append(*quoting);
    for (const auto &[rank, answer] : found)
        if (answer != quoting && rank > found.first().first / 2)
            result.append(*answer);
    return result;
}

const HelpAnswer *HelpAnswers::about(const QString &message) const
{
    static const QRegularExpression quoted("「([^」]+)」"), space("\\s");
    const auto plain = [](const QString &text) { return text.normalized(QString::NormalizationForm_KC).remove(space); };
    const QString said = plain(message);
    for (const HelpAnswer &answer : answers)
        for (const QRegularExpressionMatch &quote : quoted.globalMatch(answer.heading)) {
            qsizetype place = 0;
            for (const QString &part : quote.captured(1).split(u'…', Qt::SkipEmptyParts))
                if (place >= 0)
                    place = said.indexOf(plain(part), place);
            if (place >= 0 && answer.heading.contains("と出る"))
                return &answer;
        }
    return nullptr;
}

QList<TextPlace> HelpAnswers::placesOf(const QString &question, const QString &text) const
{
    QSet<QString> wanted;
    for (const Asked &word : asked(question))
        wanted |= word.meant;
    QList<TextPlace> places;
    for (const Word &word : wordsIn(text))
        if (wanted.contains(word.text))
            places.append(word.place);
    return places;
}
