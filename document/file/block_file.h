// A document file as it is stored: a head (header, cover, settings), a table of chains, and the blocks that the chains
// run through. Each sheet is one text in one chain. Knows nothing of what the texts say.
#pragma once

#include <QByteArray>
#include <QList>

class BlockFile {
public:
    static constexpr int headSize = 9 * 256;

    // 1–9: sectors of a block; with 10, 20 … 120 added, a larger table
    static bool valid(int sizeClass) { return sizeClass > 0 && sizeClass < 130 && sizeClass % 10 != 0; }
    explicit BlockFile(int sizeClass = 1); // nothing but the empty chain of block 0
    BlockFile(int sizeClass, const QByteArray &file);
    QByteArray bytes() const; // the whole file
    qsizetype size() const { return blocks.size(); }

    QByteArray head;
    int sizeClass() const { return ex; }
    int blockSize() const { return ex % 10 * 256; }
    int entries() const { return int(Fat.size()); }
    bool isUsed(int block) const { return block >= 0 && block < entries() && Fat[block] != Free; }
    int freeBlocks() const { return int(std::count(Fat.begin(), Fat.end() - 1, Free)); }
    bool isCrossLinked(const QList<int> &firsts) const; // a chain runs on into another
    void claim(const QList<int> &firsts); // blocks of these chains that older versions gave back by mistake

    QList<int> chain(int first) const; // A broken chain is answered as far as it can be followed.
    QByteArray read(int first) const;
    // The text takes its former blocks, then free ones. False: the file is full.
    bool write(int first, QByteArrayView text);
    int GetNewSec();                         // first block of a new chain; -1: full
    void FatKill(int first);                 // gives back a chain
    void keepOnly(const QList<int> &firsts); // The chain of block 0 stays too; all other blocks are emptied.
    void FatClear();

private:
    static constexpr qint16 Free = 0, End = -1;
    int nextFree(int after) const;

    int ex;
    QList<qint16> Fat;
    QByteArray blocks;
};
