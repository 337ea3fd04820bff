// The firm's own words: readings in half-width katakana, each with its words in the order in which they are offered.
#pragma once

#include <QList>
#include <QString>

struct DicWord {
    enum Flag { Found = 1, Forced = 4, Manual = 8, Number = 16 }; // Found: as it was typed
    QString word;
    bool manual = false; // 手変換: only when the user asks for it
    bool forced = false; // 強制変換: at once, however short the reading
    bool number = false; // 数変換: digits before the reading stay before the word
    int flags() const { return (forced ? Forced : 0) | (manual ? Manual : 0) | (number ? Number : 0); }
    bool operator==(const DicWord &) const = default;
};
struct DicEntry {
    QString reading;
    QList<DicWord> words;
    bool operator==(const DicEntry &) const = default;
};

QString leadingDigits(const QString &); // "12," of "12,ﾎﾝ"

class Dictionary {
public:
    static constexpr int longestReading = 8, longestWord = 4, longestFlagged = 3; // characters

    const QList<DicEntry> &DicTable() const { return table; } // sorted by reading
    int DicFlags(int entry, int word) const { return table[entry].words[word].flags(); }

    bool DicChanged = false; // differs from its file
    int changes = 0;         // counts them all: a window sees that its list is old
    QList<DicEntry> stored;  // The file held this; the difference is what this station has changed.

    void setTable(const QList<DicEntry> &);
    void DicAppend(const QString &reading, const DicWord &word) { DicAppend({reading, {word}}); }
    void DicAppend(DicEntry);
    void remove(int entry, int word);
    void replace(int entry, int word, const DicWord &);
    void swapWords(int entry, int one, int other);

    // 0, or the word with its flags. An empty text asks for the next word of the last search.
    int DicSearch(const QString &text, QString &word, int *entry = nullptr);
    QString searched() const { return last.text; } // "" when its words are used up

    // What follows is for other editions.
    int DicCount() const { return int(table.size()); }
    int DicUserCount() const; // words

private:
    struct Search {
        QString text, number; // digits that stand before the words
        int entry = -1, word = -1;
    };
    int find(const QString &reading) const; // where it is or belongs
    bool has(int entry, const QString &reading) const;
    int entryOf(const QString &reading) const; // -1: none
    int nextWord(QString &word, int *entry);
    int nextNumberWord(int entry, int from) const;
    void changed();

    QList<DicEntry> table;
    Search last;
};
extern Dictionary dictionary;
