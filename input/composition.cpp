#include "composition.h"

#include "romaji.h"

int Composition::covered() const
{
    if (!covers)
        return 0;
    const int from = text.start();
    int to = from;
    while (to < text.text.size() && to - from < Pending.size() && text.text[to] != '\r')
        ++to;
    return to - from;
}

EditedText Composition::shown() const
{
    if (Pending.isEmpty())
        return text;
    EditedText all = text;
    all.text.replace(text.start(), covered(), Pending);
    all.select(text.start(), int(Pending.size()));
    return all;
}

void Composition::read(const QString &kana, bool overwrites)
{
    if (kana.isEmpty())
        return;
    if (Pending.isEmpty()) {
        covers = overwrites && !text.length();
        text.insert({});
    }
    Pending += kana;
}

void Composition::write(const QString &word)
{
    if (!Pending.isEmpty())
        text.select(text.start(), covered());
    text.insert(word);
    LastLen = int(word.size());
    LastYomi = Pending;
    drop();
}

void Composition::selectLast()
{
    text.select(text.caret - LastLen, LastLen);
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
    PendingRoma.clear();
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
