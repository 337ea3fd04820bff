#include "old_data.h"

#include "text_conversion.h"
#include "shell/core/company.h"

#include <bit>
#include <cstring>
#include <QtEndian>

namespace basQuillon {

template<class Int> static Int fromBytes(QByteArrayView bytes)
{
    char buffer[sizeof(Int)] = {};
    std::memcpy(buffer, bytes.data(), std::min<size_t>(bytes.size(), sizeof buffer));
    return qFromLittleEndian<Int>(buffer);
}

template<class Int> static QByteArray toBytes(Int number)
{
    QByteArray bytes(sizeof number, '\0');
    qToLittleEndian(number, bytes.data());
    return bytes;
}

// Both formats are sign, exponent and a fraction behind an implied 1; the old one has the exponent on top and
// counts it from 129.
template<class Int, class Real, int fraction, int bias> struct Mbf {
    static constexpr int width = 8 * sizeof(Int) - 9; // The old fraction has so many bits.
    static constexpr Int one = 1;

    static QByteArray write(Real number)
    {
        if (number == 0)
            return toBytes(Int(0));
        const Int bits = std::bit_cast<Int>(number);
        const int exponent = int(bits << 1 >> (fraction + 1)) - bias + 129;
        if (exponent < 0 || exponent > 255)
            fail(Err::Overflow);
        const Int sign = bits >> (8 * sizeof(Int) - 1), mantissa = bits & ((one << fraction) - 1);
        return toBytes<Int>(Int(exponent) << (width + 1) | sign << width | mantissa << (width - fraction));
    }

    static double read(Int bits)
    {
        const double mantissa = 1 + double(bits & ((one << width) - 1)) / double(one << width);
        const double size = std::ldexp(mantissa, int(bits >> (width + 1)) - 129);
        return bits >> width & 1 ? -size : size;
    }
};
using MbfDouble = Mbf<quint64, double, 52, 1023>;
using MbfSingle = Mbf<quint32, float, 23, 127>;

double CVDsub(QByteArrayView eightBytes)
{
    const auto bits = fromBytes<quint64>(eightBytes);
    return bits >> 56 ? MbfDouble::read(bits) : 0;
}

float CVSsub(QByteArrayView fourBytes)
{
    const auto bits = fromBytes<quint32>(fourBytes);
    return bits ? float(MbfSingle::read(bits)) : 0;
}

QByteArray MKDsub(double number, At at)
{
    return resumable(at, [&] { return MbfDouble::write(number); });
}

QByteArray MKSsub(float number, At at)
{
    return resumable(at, [&] { return MbfSingle::write(number); });
}

int CVIsub(QByteArrayView twoBytes)
{
    return twoBytes.size() < 2 ? 0 : fromBytes<qint16>(twoBytes);
}

int CVLsub(QByteArrayView fourBytes)
{
    return fromBytes<qint32>(fourBytes);
}

QByteArray MKIsub(qint16 number)
{
    return toBytes(number);
}

QByteArray MKLsub(qint32 number)
{
    return toBytes(number);
}

QString Byte2Date(QByteArrayView bytes)
{
    if (bytes.size() < 3)
        return {};
    if (!bytes[0] && !bytes[1])
        return "    /  /  ";
    const auto part = [](int number) { return QString::number(number).rightJustified(2, '0'); };
    return part(quint8(bytes[0]) + 1900) + '/' + part(quint8(bytes[1])) + '/' + part(quint8(bytes.back()));
}

QByteArray Date2Byte(const Value &value)
{
    const QDate date = value.isNumeric() ? QDate() : value.date().date();
    if (!date.isValid())
        return QByteArray(3, '\0');
    const int year = date.year() < 1900 ? date.year() : date.year() - 1900;
    return {QByteArray(1, char(year)) + char(date.month()) + char(date.day())};
}

// What the second bytes behind 0x85 stand for.
static std::array<QByteArray, 256> oldHalfWidth()
{
    std::array<QByteArray, 256> forms;
    const auto enter = [&](const QByteArray &old, const QByteArray &half) {
        const qsizetype width = half.size() * 2 / old.size();
        for (qsizetype i = 0; 2 * i < old.size(); ++i)
            if (QByteArray &form = forms[quint8(old[2 * i + 1])]; form.isEmpty())
                form = half.mid(i * width, width);
    };
    enter(Pc98Ascii, Sjis::encode(HalfAscii));
    enter(Pc98Kana, Sjis::encode(HalfKana));
    enter(Pc98Voiced, Sjis::encode(HalfVoiced));
    return forms;
}

static QByteArrayView until(QByteArrayView bytes, char end)
{
    const qsizetype place = bytes.indexOf(end);
    return place < 0 ? bytes : bytes.first(place);
}

QByteArray JisToSjis(QByteArrayView pair)
{
    const int row = quint8(pair[0]), cell = quint8(pair[1]);
    if (row == 0 || row == 0x80)
        return QByteArray(1, pair[1]);
    if (row < 0x21 || row > 0x7F)
        return pair.toByteArray();
    const int lead = (row - 0x21) / 2 + 0x81, trail = row % 2 ? cell + 0x1F + (cell >= 0x60) : cell + 0x7E;
    return QByteArray(1, char(lead < 0xA0 ? lead : lead + 0x40)) + char(trail);
}

static QByteArray fromJis(QByteArrayView bytes)
{
    QByteArray result;
    for (qsizetype i = 0; i + 1 < bytes.size(); i += 2)
        result += quint8(bytes[i]) & 0x80 ? bytes.sliced(i, 2).toByteArray() : JisToSjis(bytes.sliced(i, 2));
    return result;
}

QString nvCnv(QByteArrayView field, int mode)
{
    const auto mayBeOld = [](char byte) { return byte == '\x85' || byte == '\xEB' || quint8(byte) >= 0xFE; };
    if (mode == 0 && std::none_of(field.begin(), field.end(), mayBeOld))
        return Sjis::decode(field);
    static const auto halfWidth = oldHalfWidth();
    QByteArray old = until(until(field, '\xFF'), '\xFE').toByteArray();
    if (mode)
        old = fromJis(old);

    QByteArray bytes;
    bytes.reserve(old.size());
    for (qsizetype i = 0; i < old.size(); ++i) {
        const quint8 lead = quint8(old[i]), trail = i + 1 < old.size() ? quint8(old[i + 1]) : 0;
        if (!trail || !(lead > 126 && (lead < 160 || lead > 223))) {
            bytes += old[i];
            continue;
        }
        ++i;
        const int own = (lead << 8 | trail) - 0xEBA1, code = own >= 0 && own < 24 ? company.DosCodeTable[1][own] : 0;
        if (code >= 0xF040 && code <= 0xF9FC) {
            const QByteArray pair = QByteArray(1, char(code >> 8)) + char(code);
            const char16_t character = mode == 1 ? Sjis::decode(pair).front().unicode() : 0;
            bytes += mode == 1 ? toBytes(character) : pair;
        }
        else if (lead == 0x85 && !halfWidth[trail].isEmpty()) {
            bytes += halfWidth[trail];
        }
        else {
            bytes.append(old.constData() + i - 1, 2);
        }
    }
    return mode == 1 ? QString::fromLatin1(bytes) : Sjis::decode(bytes);
}

QString CutFE(QByteArrayView bytes, int mode)
{
    return nvCnv(until(bytes, '\xFE'), mode);
}

QString CutFF(QByteArrayView bytes, int mode)
{
    const QString text = nvCnv(until(bytes, '\xFF'), mode);
    return !text.isEmpty() && text[0] < ' ' ? QString() : text;
}

int CleanOldText(QByteArrayView bytes, QString &text)
{
    qsizetype end = 0;
    while (end < bytes.size() && !(bytes[end] > 0 && bytes[end] < 32))
        end += 2;
    const int control = end < bytes.size() ? bytes[end] : 1;
    const QString converted = nvCnv(bytes.first(std::min(end, bytes.size())), -1);

    text.clear();
    for (qsizetype i = 0; i < converted.size(); ++i) {
        if (converted[i] != u'\0')
            text += converted[i];
        else if (i + 1 < converted.size() && converted[i + 1] == u'\0')
            break;
    }
    return control;
}

int Pc98ToRgb(int code)
{
    return (code & 2 ? 0xFF : 0) | (code & 4 ? 0xFF00 : 0) | (code & 1 ? 0xFF0000 : 0);
}

int RgbToPc98(int color)
{
    const auto full = [color](int shift) { return (color >> shift & 0xFF) == 0xFF; };
    return full(0) * 2 + full(8) * 4 + full(16);
}

}
