#include "block_file.h"

#include <algorithm>
#include <cstring>
#include <QtEndian>
#include <vector>

static int tableSize(int sizeClass)
{
    return sizeClass < 10 ? 256 : sizeClass / 10 * 2560;
}
static int tableBytes(int sizeClass)
{
    return sizeClass < 10 ? 256 : sizeClass / 10 * 5120;
}

BlockFile::BlockFile(int sizeClass) : head(headSize, 0), ex(sizeClass)
{
    Q_ASSERT(valid(sizeClass));
    FatClear();
}

BlockFile::BlockFile(int sizeClass, const QByteArray &file) : BlockFile(sizeClass)
{
    head = file.left(headSize).leftJustified(headSize, 0);
    const auto table = file.mid(headSize, tableBytes(ex)).leftJustified(tableBytes(ex), 0);
    for (int i = 0; i < entries(); i++) {
        if (ex < 10)
            Fat[i] = quint8(table[i]) == 255 ? End : quint8(table[i]);
        else
            Fat[i] = qFromLittleEndian<qint16>(table.constData() + 2 * i);
    }
    if (Fat[0] == Free)
        Fat[0] = End;
    blocks = file.mid(headSize + tableBytes(ex));
}

QByteArray BlockFile::bytes() const
{
    QByteArray table(tableBytes(ex), 0);
    for (int i = 0; i < entries(); i++) {
        if (ex < 10)
            table[i] = char(Fat[i]);
        else
            qToLittleEndian(Fat[i], table.data() + 2 * i);
    }
    QByteArray file = head + table + blocks;
    file[1] = char(ex);
    return file;
}

void BlockFile::FatClear()
{
    Fat.fill(Free, tableSize(ex));
    Fat[0] = End;
}

bool BlockFile::isCrossLinked(const QList<int> &firsts) const
{
    std::vector<bool> isNext(entries()), isTaken(entries());
    for (const int next : Fat) {
        if (next <= 0 || next >= entries())
            continue;
        if (isNext[next])
            return true;
        isNext[next] = true;
    }
    for (const int first : firsts + QList<int>{0}) {
        for (const int block : chain(first)) {
            if (isTaken[block])
                return true;
            isTaken[block] = true;
        }
    }
    return false;
}

void BlockFile::claim(const QList<int> &firsts)
{
    for (const int first : firsts + QList<int>{0}) {
        for (const int block : chain(first))
            Fat[block] = Fat[block] == Free ? End : Fat[block];
    }
}

QList<int> BlockFile::chain(int first) const
{
    QList<int> chain;
    std::vector<bool> passed(entries());
    for (int block = first; block >= 0 && block < entries() && !passed[block]; block = Fat[block]) {
        passed[block] = true;
        chain += block;
        if (Fat[block] == Free)
            break;
    }
    return chain;
}

QByteArray BlockFile::read(int first) const
{
    QByteArray text;
    for (const int block : chain(first)) {
        const qsizetype start = qsizetype(block) * blockSize();
        const QByteArrayView left = QByteArrayView(blocks).sliced(qMin(start, blocks.size()));
        text += left.first(qMin<qsizetype>(blockSize(), left.size()));
        if (left.size() < blockSize()) // The next save fills such a block with zeros, and must not change what is read.
            text += '\0';
    }
    return text;
}

int BlockFile::nextFree(int after) const
{
    const int last = entries() - 1; // a byte table has no way to name its last block
    for (int step = 1; step <= last; step++) {
        const int block = (after + step) % last;
        if (Fat[block] == Free)
            return block;
    }
    return -1;
}

int BlockFile::GetNewSec()
{
    const int block = nextFree(0);
    if (block > 0)
        Fat[block] = End;
    return block;
}

bool BlockFile::write(int first, QByteArrayView text)
{
    const QList<int> old = chain(first);
    FatKill(first);
    int block = first;
    for (qsizetype done = 0, count = 0;; count++) {
        Fat[block] = End;
        const qsizetype start = qsizetype(block) * blockSize(),
                        length = qMin<qsizetype>(blockSize(), text.size() - done);
        if (blocks.size() < start + blockSize())
            blocks.append(start + blockSize() - blocks.size(), 0);
        std::memcpy(blocks.data() + start, text.data() + done, length);
        std::memset(blocks.data() + start + length, 0, blockSize() - length);
        done += length;
        if (done == text.size())
            return true;
        const int next = count + 1 < old.size() ? old[count + 1] : nextFree(block);
        if (next < 0)
            return false;
        Fat[block] = qint16(next);
        block = next;
    }
}

void BlockFile::FatKill(int first)
{
    for (const int block : chain(first))
        Fat[block] = block == 0 ? End : Free;
}

// Whoever gets the file could else read what was deleted. A file without remains stays shared, which spares a copy.
void BlockFile::keepOnly(const QList<int> &firsts)
{
    QList<qint16> kept(entries(), Free);
    std::vector<bool> isKept(entries());
    for (const int first : firsts + QList<int>{0})
        for (const int block : chain(first)) {
            kept[block] = Fat[block];
            isKept[block] = true;
        }
    Fat = kept;
    for (qsizetype start = 0; start < blocks.size(); start += blockSize()) {
        const qsizetype block = start / blockSize(), size = std::min<qsizetype>(blockSize(), blocks.size() - start);
        const char *const text = blocks.constData() + start;
        if ((block >= entries() || !isKept[block]) && std::any_of(text, text + size, [](char byte) { return byte; }))
            std::memset(blocks.data() + start, 0, size);
    }
}
