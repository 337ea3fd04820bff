#include "composition.h"

int Composition::covered(const QString &by) const
{
    if (!covers)
        return 0;
    const int from = text.start();
    int to = from;
    while (to < text.text.size() && to - from < by.size() && text.text[to] != '\r')
        ++to;
    return to - from;
}

EditedText Composition::shown() const
{
    if (!isOpen())
        return text;
    EditedText all = text;
    all.text.replace(text.start(), covered(open()), open());
    all.select(text.start(), int(open().size()));
    return all;
}

void Composition::type(QChar key, To to, As as, bool overwrites)
{
    if (!isOpen()) {
        covers = overwrites && !text.length();
        text.insert({});
    }
    const QString before = to == To::Reading ? Pending : text.text.left(text.caret);
    const QString more = as == As::Romaji ? romaji.type(key, before) : QString(key);
    if (to == To::Text)
        return text.insert(more);
    Pending += more;
    PendingRoma += key;
    if (as == As::Romaji && !more.isEmpty() && isKana(more.back()))
        if (const qsizetype letters = endOfLetters(); letters > 0)
            splitOff(letters);
}

// A word behind letters is one of its own, such as 照明 in LED照明. But a consonant behind a kana, such as the l in
// ｳﾞｧl, belongs to a word that is typed in letters.
qsizetype Composition::endOfLetters() const
{
    qsizetype end = Pending.size();
    while (end > 0 && !isLatin(Pending[end - 1]))
        --end;
    qsizetype start = end;
    while (start > 0 && isLatin(Pending[start - 1]) && Pending[start - 1].isLower())
        --start;
    const bool isWithinWord = start < end && start > 0 && isKana(Pending[start - 1]);
    return isWithinWord ? 0 : end;
}

void Composition::splitOff(qsizetype letters)
{
    const QString word = Pending.sliced(letters);
    QString typed = PendingRoma;
    while (!typed.isEmpty() && Romaji::kana(typed) != word)
        typed.remove(0, 1);
    const bool overwrites = covers;
    Pending.truncate(letters);
    keep();
    covers = overwrites;
    Pending = word;
    PendingRoma = typed;
}

void Composition::flush(To to)
{
    const QString last = romaji.flush();
    if (to == To::Reading)
        Pending += last;
    else if (!last.isEmpty())
        text.insert(last);
    if (Pending.isEmpty())
        PendingRoma.clear();
}

void Composition::write(const QString &word)
{
    if (!Pending.isEmpty())
        text.select(text.start(), covered(Pending));
    text.insert(word);
    LastLen = int(word.size());
    LastYomi = Pending;
    isUnknown = false;
    drop();
}

void Composition::writeInstead(const QString &word)
{
    selectLast();
    text.insert(word);
    LastLen = int(word.size());
}

void Composition::takeBack()
{
    selectLast();
    text.insert({});
    Pending = LastYomi;
    finish();
}

void Composition::keep()
{
    if (!Pending.isEmpty())
        write(Pending);
    finish();
}

void Composition::drop()
{
    Pending.clear();
    PendingRoma = romaji.waiting(); // They begin the next one.
    covers = false;
}

void Composition::shorten()
{
    Pending.chop(1);
    while (!PendingRoma.isEmpty() && PendingRoma != Pending && Romaji::kana(PendingRoma) != Pending)
        PendingRoma.chop(1);
    if (Pending.isEmpty())
        drop();
}

void Composition::swapLetters(bool romaji)
{
    if (PendingRoma.isEmpty())
        return;
    if (PendingRoma != Pending)
        std::swap(Pending, PendingRoma);
    else if (!romaji) // typed as plain letters
        Pending = Romaji::kana(PendingRoma);
    LastYomi.clear();
}
