// A text while it is typed with the program's own method: what is committed, at its caret the reading that is not
// converted yet, and before the caret the last word, which the next conversion key may still change.
#pragma once

#include "romaji.h"

#include "platform/values/edited_text.h"

#include <algorithm>

class Composition {
public:
    Composition() = default;
    explicit Composition(const EditedText &committed) : text(committed) {}

    EditedText text;              // The reading is not in it.
    QString Pending, PendingRoma; // the reading, and the letters that were typed for it
    Romaji romaji;                // Letters may still wait behind the reading, or in the text, for a kana.
    QString LastYomi;             // the last word's reading and length; none when it is final
    int LastLen = 0;
    bool isUnknown = false; // The last word is its reading, since the dictionary has none for it.
    bool isEnded = false;   // A sign was typed behind the figure. A digit after it would make another number.
    bool covers = false;    // the reading hides as many characters as it has, and its word replaces them

    bool isOpen() const { return !open().isEmpty(); } // Something is typed that may still change.
    // The reading is "W=900", and no word hides in it.
    bool isWithoutKana() const { return !Pending.isEmpty() && std::ranges::none_of(Pending, isKana); }
    EditedText shown() const; // What is open stands in it, selected.
    enum class To { Reading, Text };
    enum class As { Romaji, Itself };
    void type(QChar, To, As, bool overwrites = false); // The first character takes the selection's place.
    void flush(To);                                    // No letter waits any longer.
    void write(const QString &word);                   // The word replaces the reading, or else the selection.
    void writeInstead(const QString &word);            // The word replaces the one last written.
    void takeBack();                                   // the last word becomes its reading again
    void keep();                                       // the reading is text like any other
    void drop();                                       // The reading is gone.
    void shorten();                                    // The reading loses its last character.
    void swapLetters(bool romaji);                     // the reading shows its letters, and its kana the next time
    void finish() { LastYomi.clear(), LastLen = 0, isUnknown = isEnded = false; }

private:
    QString open() const { return Pending + romaji.waiting(); }
    int covered(const QString &by) const;
    qsizetype endOfLetters() const; // where a new word begins behind letters; 0: nowhere
    void splitOff(qsizetype letters);
    void selectLast() { text.select(text.caret - LastLen, LastLen); }
};
