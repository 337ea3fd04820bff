#include "byte_lines.h"

#include "shell/text/old_data.h"

namespace basQuillon {

namespace {

// The file's bytes one after the other; it is left where the reader stands.
class Reader {
public:
    Reader(File &source, At caller) : file(source), at(caller), size(file.size(at)), start(file.position()) {}
    ~Reader()
    {
        if (file)
            file.seek(start + next, at);
    }

    int peek(int ahead = 0) // -1 behind the end
    {
        const qsizetype place = next + ahead;
        if (start + place > size)
            return -1;
        if (place >= block.size())
            block += file.get(start + block.size(), int(std::min<qint64>(2000, size - start - block.size() + 1)), at);
        return place < block.size() ? quint8(block[place]) : -1;
    }
    bool skip(char c)
    {
        const bool there = peek() == quint8(c);
        next += there;
        return there;
    }
    QByteArray until(QByteArrayView ends)
    {
        const qsizetype first = next;
        for (int c = peek(); c >= 0 && !ends.contains(char(c)); c = peek())
            ++next;
        return block.mid(first, next - first);
    }
    void skipBlanks()
    {
        while (skip(' ')) {}
    }
    void skipLineEnd()
    {
        if (skip('\r'))
            skip('\n');
    }
    void skipItemEnd()
    {
        skipBlanks();
        if (peek() == '\r' && peek(1) == '\n')
            next += 2;
        else if (!skip(',') && !skip('\t') && !skip('\r'))
            skip('\n');
    }

private:
    File &file;
    At at;
    qint64 size, start;
    QByteArray block;
    qsizetype next = 0;
};

}

void nLineInput(File &file, QByteArray &line, At at)
{
    Reader reader(file, at);
    reader.skip('\n');
    line = reader.until("\r");
    reader.skipLineEnd();
}

void nLineInput(File &file, QString &line, At at)
{
    QByteArray bytes;
    nLineInput(file, bytes, at);
    line = nvCnv(bytes);
}

QString GetLine(File &file, At at)
{
    Reader reader(file, at);
    const QByteArray line = reader.until("\r");
    reader.skipLineEnd();
    return nvCnv(line);
}

void nInput(File &file, QByteArray &item, At at)
{
    Reader reader(file, at);
    if (reader.peek() < 0)
        return;
    reader.skip('\n');
    if (reader.skip('"')) {
        item = reader.until("\"\r");
        reader.skip('"');
    }
    else {
        item = reader.until(",\r");
    }
    reader.skipItemEnd();
}

void nInput(File &file, QString &item, int mode, At at)
{
    if (file.position() > file.size(at))
        return;
    QByteArray bytes;
    nInput(file, bytes, at);
    item = nvCnv(bytes, mode);
}

void nInput(File &file, double &item, At at)
{
    Reader reader(file, at);
    if (reader.peek() < 0)
        return;
    reader.skip('\n');
    reader.skipBlanks();
    item = leadingNumber(QString::fromLatin1(reader.until(" \r\t,")));
    reader.skipItemEnd();
}

void bLineInput(QByteArrayView bytes, QByteArrayView &line, qsizetype &position)
{
    const qsizetype first = std::min(position + (position < bytes.size() && bytes[position] == '\n'), bytes.size());
    const qsizetype end = bytes.indexOf('\r', first);
    line = bytes.sliced(first, (end < 0 ? bytes.size() : end) - first);
    position = end < 0 ? bytes.size() : end + 1 + (end + 1 < bytes.size() && bytes[end + 1] == '\n');
}

void bLineInput(QByteArrayView bytes, QByteArray &line, qsizetype &position)
{
    QByteArrayView text;
    bLineInput(bytes, text, position);
    line = text.toByteArray();
}

void bLineInput(QByteArrayView bytes, QString &line, qsizetype &position)
{
    QByteArray raw;
    bLineInput(bytes, raw, position);
    line = nvCnv(raw);
}

qsizetype SkipBlanks(QByteArrayView bytes, qsizetype position)
{
    while (position < bytes.size() && bytes[position] == ' ')
        ++position;
    return position;
}

}
