// Half-width and full-width forms of Japanese text, byte texts, and escapes.
#pragma once

#include "platform/values/sjis.h"
#include "platform/values/value.h"

#include <span>

namespace basQuillon {

QString A2Z(const QString &);                            // half width to full width, kana as katakana
QString A2Hira(const QString &);                         // kana as hiragana
QString Z2A(const QString &, bool alsoHiragana = false); // full width to half width

inline int ByteLen(const QString &text)
{
    return int(Sjis::length(text));
}

// A byte text into a record's field: from its first byte, the rest zeros, or over what stands from `start` (from 1) on.
void Str2Byte(std::span<char> field, QByteArrayView);
void Str2Byte(std::span<char> field, QByteArrayView, int start);

QString StripNul(QString);                        // Takes NULs from the end, and blanks from both ends.
QString CtrlEscape(QString, bool escape = false); // Tab and line ends out, or as "\t", "\n", "\l"
// Mode 0 escapes a field that is to stand between commas; any other restores it.
QString EscText(const QString &, int mode);

// The tables behind it, each character at the place of its partner. The old data had half-width characters
// of two bytes, the last three.
extern const QString HalfAscii, FullAscii, HalfKana, FullKatakana, FullHiragana;
extern const QString HalfVoiced, FullVoiced, FullVoicedHiragana;
extern const QByteArray Pc98Ascii, Pc98Kana, Pc98Voiced;

// What follows is for other editions.
void Str2Byte(QByteArray &, QByteArrayView, int length = -1);
QString LeftBytes(const QString &, int bytes); // never ends with half a character
bool IsWideChar(const QString &);              // Only the first character counts.
QString Var2Text(const Value &);               // "" for 0
QString Num2Kanji(const QString &);
QByteArray Pc98AsciiText(QByteArrayView);

}
