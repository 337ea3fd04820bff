// Texts of other programs, which have all of Unicode, and ours, which have code page 932. Whatever comes in or goes out
// passes here once: clipboard, drops, input methods, foreign files, mail, names for others to read.
#pragma once

#include <functional>
#include <QString>

namespace ForeignText {

QString taken(const QString &);       // What the page lacks becomes its equivalent there, or else 〓.
QByteArray taken(const QByteArray &); // likewise the content of a text file, which may be UTF-8
QString given(QString);               // The program's own signs become those that others know.

// Texts come from other firms too, and a spreadsheet would run one that begins like a formula.
QString asCell(const QString &);
QString ofCell(const QString &); // It comes back as it was.

// Is called from the event loop when something has become 〓.
inline std::function<void()> missing;

// The built-in unit for cubic metres, "ｍ³", ends with this user-defined character, which hardly any font has.
constexpr char16_t cubed = 0xE565;

}
