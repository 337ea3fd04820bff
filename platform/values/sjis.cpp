#include "sjis.h"

#include <array>
#include <QStringDecoder>
#include <vector>

namespace {

constexpr quint16 none = 0xFFFF;
constexpr char16_t unknown = u'・';

struct Alias {
    char16_t typed, held;
};

// Unicode has two characters for each of these; the page holds the second.
// clang-format off
constexpr Alias aliases[] = {
    {u'〜', u'～'}, {u'−', u'－'}, {u'‖', u'∥'}, {u'—', u'―'},  {u'¢', u'￠'},
    {u'£', u'￡'},  {u'¬', u'￢'}, {u'¦', u'￤'}, {u'¥', u'\\'}, {u'‾', u'~'},
};
// clang-format on

bool leads(uchar byte)
{
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

struct Page {
    std::array<char16_t, 256> single;
    std::vector<char16_t> pair = std::vector<char16_t>(65536, unknown);
    std::vector<quint16> code = std::vector<quint16>(65536, none);

    Page()
    {
        QStringDecoder codec("CP932");
        for (int byte = 0; byte < 256; ++byte)
            single[byte] = char16_t(byte < 0xA1 ? byte : byte < 0xE0 ? 0xFF61 + byte - 0xA1 : 0xF8F1 + byte - 0xFD);

        // Where a character has several codes, the first in this order is the one that is written.
        constexpr int rows[][2] = {{0x81, 0x84}, {0x87, 0xEA}, {0xF0, 0xF9}, {0xFA, 0xFC}, {0xED, 0xEE}};
        for (const auto &[first, last] : rows)
            for (int lead = first; lead <= last; ++lead)
                for (int trail = 0x40; trail <= 0xFC; ++trail)
                    if (leads(uchar(lead)) && trail != 0x7F)
                        add(quint16(lead << 8 | trail), codec);

        for (int byte = 0; byte < 256; ++byte)
            if (!leads(uchar(byte)))
                code[single[byte]] = quint16(byte);
        for (const Alias &alias : aliases)
            code[alias.typed] = code[alias.held];
    }

    void add(quint16 bytes, QStringDecoder &codec)
    {
        const char both[] = {char(bytes >> 8), char(bytes)};
        const QString text = codec(QByteArrayView(both, 2));
        codec.resetState();
        if (text.size() != 1 || text[0] < QChar(0x80) || text[0] == QChar::ReplacementCharacter)
            return;
        pair[bytes] = text[0].unicode();
        quint16 &written = code[text[0].unicode()];
        if (written == none)
            written = bytes;
    }
};

const Page &page()
{
    static const Page only;
    return only;
}

// Calls use(code, characters) for each character until it answers false.
template<class Use> void walk(QStringView text, Use use)
{
    const std::vector<quint16> &code = page().code;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool two = text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate();
        if (!use(code[text[i].unicode()], i))
            return;
        i += two;
    }
}

}

QByteArray Sjis::encode(QStringView text)
{
    QByteArray bytes(text.size() * 2, Qt::Uninitialized);
    char *out = bytes.data();
    walk(text, [&](quint16 code, qsizetype) {
        if (code == none)
            code = '?';
        if (code > 0xFF)
            *out++ = char(code >> 8);
        *out++ = char(code);
        return true;
    });
    bytes.truncate(out - bytes.constData());
    return bytes;
}

QString Sjis::decode(QByteArrayView bytes)
{
    const Page &table = page();
    QString text(bytes.size(), Qt::Uninitialized);
    QChar *out = text.data();
    const auto *in = reinterpret_cast<const uchar *>(bytes.data()), *const end = in + bytes.size();
    while (in < end) {
        const uchar byte = *in++;
        if (!leads(byte)) {
            *out++ = table.single[byte];
        }
        else if (in == end) {
            break;
        }
        else if (*in < 0x40) { // a damaged pair must not swallow a line end or a comma
            *out++ = unknown;
        }
        else {
            *out++ = table.pair[byte << 8 | *in++];
        }
    }
    text.truncate(out - text.constData());
    return text;
}

qsizetype Sjis::length(QStringView text)
{
    qsizetype bytes = 0;
    walk(text, [&](quint16 code, qsizetype) {
        bytes += code > 0xFF && code != none ? 2 : 1;
        return true;
    });
    return bytes;
}

QByteArray Sjis::cut(QStringView text, qsizetype bytes)
{
    qsizetype used = 0, end = text.size();
    walk(text, [&](quint16 code, qsizetype place) {
        used += code > 0xFF && code != none ? 2 : 1;
        if (used <= bytes)
            return true;
        end = place;
        return false;
    });
    return encode(text.first(end));
}

qsizetype Sjis::foreign(QStringView text)
{
    qsizetype found = -1;
    walk(text, [&](quint16 code, qsizetype place) {
        if (code == none)
            found = place;
        return code != none;
    });
    return found;
}
