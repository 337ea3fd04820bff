// Latin letters become half-width katakana, one key at a time: K gives nothing yet, the A behind it ｶ.
#pragma once

#include <QString>

class Romaji {
public:
    QString type(QChar, bool shift = false); // what this key yields; a sign passes, consonants before it stay pending
    QString flush();                         // a last lone N is ﾝ; other letters are dropped
    bool isOpen() const { return first == 'N' && second.isNull(); } // flush() would give something
    void reset() { *this = {}; }
    static QString kana(const QString &letters);

private:
    QString vowel(int, bool shift) const;
    QString consonant(QChar);

    QChar first, second; // pending; a voiced letter stands as its plain one
    QString mark;        // ﾞ or ﾟ for the next kana
};

// The character that a Japanese keyboard has on the key in its kana state; others stay.
QChar kanaOfKey(QChar typed, int keyCode, bool shift);
QChar digitOfKana(QChar); // back, for number fields
