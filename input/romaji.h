// Latin letters become half-width katakana, one key at a time. Letters that have made no kana stand as they were typed.
#pragma once

#include <QString>

class Romaji {
public:
    QString type(QChar, const QString &before = {}); // What this key settles behind the text before.
    QString flush();                                 // Nothing waits any longer: a lone n is ﾝ, other letters stay.
    const QString &waiting() const { return letters; }
    static QString kana(const QString &letters);

private:
    QString letters; // small ones, without their vowel yet
};

// The character that a Japanese keyboard has on the key in its kana state; others stay.
QChar kanaOfKey(QChar typed, int keyCode, bool shift);
QChar digitOfKana(QChar); // back, for number fields
bool isLatin(QChar);
bool isKana(QChar); // half-width
