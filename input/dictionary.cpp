#include "dictionary.h"

#include <algorithm>

Dictionary dictionary;

QString leadingDigits(const QString &text)
{
    qsizetype count = 0;
    while (count < text.size() && QStringView(u"0123456789,.").contains(text[count]))
        ++count;
    return text.left(count);
}

int Dictionary::DicUserCount() const
{
    qsizetype count = 0;
    for (const DicEntry &entry : table)
        count += entry.words.size();
    return int(count);
}

void Dictionary::changed()
{
    DicChanged = true;
    ++changes;
    last = {};
}

void Dictionary::setTable(const QList<DicEntry> &words)
{
    table = words;
    changed();
}

int Dictionary::find(const QString &reading) const
{
    return int(std::ranges::lower_bound(table, reading, {}, &DicEntry::reading) - table.begin());
}

bool Dictionary::has(int entry, const QString &reading) const
{
    return entry < table.size() && table[entry].reading == reading;
}

// A long vowel was once typed as a hyphen, and readings of that time have it.
int Dictionary::entryOf(const QString &reading) const
{
    for (const QString &spelled : {reading, QString(reading).replace(u'ｰ', u'-')})
        if (const int entry = find(spelled); has(entry, spelled))
            return entry;
    return -1;
}

void Dictionary::DicAppend(DicEntry more)
{
    if (more.words.isEmpty())
        return;
    if (const int entry = find(more.reading); has(entry, more.reading))
        table[entry].words += more.words;
    else
        table.insert(entry, std::move(more));
    changed();
}

void Dictionary::remove(int entry, int word)
{
    table[entry].words.remove(word);
    if (table[entry].words.isEmpty())
        table.remove(entry);
    changed();
}

void Dictionary::replace(int entry, int word, const DicWord &w)
{
    table[entry].words[word] = w;
    changed();
}

void Dictionary::swapWords(int entry, int one, int other)
{
    table[entry].words.swapItemsAt(one, other);
    changed();
}

int Dictionary::DicSearch(const QString &text, QString &word, int *entry)
{
    word.clear();
    if (text.isEmpty())
        return nextWord(word, entry);
    last = {};
    if (const int at = entryOf(text); at >= 0) {
        last = {.text = text, .entry = at, .word = 0};
    }
    else {
        const QString digits = leadingDigits(text), reading = text.mid(digits.size());
        if (digits.isEmpty() || reading.isEmpty() || reading[0] <= ' ' || reading.size() > longestReading)
            return 0;
        const int counted = entryOf(reading);
        const int first = counted < 0 ? -1 : nextNumberWord(counted, 0);
        if (first < 0)
            return 0;
        last = {.text = text, .number = digits, .entry = counted, .word = first};
    }
    if (entry)
        *entry = last.entry;
    word = last.number + table[last.entry].words[last.word].word;
    return (last.number.isEmpty() ? int(DicWord::Found) : 0) | DicFlags(last.entry, last.word);
}

int Dictionary::nextWord(QString &word, int *entry)
{
    if (last.entry < 0)
        return 0;
    const QList<DicWord> &words = table[last.entry].words;
    if (last.word + 1 >= words.size()) {
        last = {};
        return 0;
    }
    if (entry)
        *entry = last.entry;
    const int counted = last.number.isEmpty() ? -1 : nextNumberWord(last.entry, last.word + 1);
    last.word = counted < 0 ? last.word + 1 : counted;
    word = (counted < 0 ? QString() : last.number) + words[last.word].word;
    return (counted < 0 ? int(DicWord::Found) : 0) | DicFlags(last.entry, last.word);
}

int Dictionary::nextNumberWord(int entry, int from) const
{
    const QList<DicWord> &words = table[entry].words;
    for (int i = from; i < words.size(); ++i)
        if (words[i].number)
            return i;
    return -1;
}
