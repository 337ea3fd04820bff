// The program among others: itself, outside programs, the clipboard.
#pragma once

#include "platform/core/errors.h"

#include <functional>
#include <QDateTime>
#include <QString>
#include <QStringList>

namespace App {

inline const QString name = "brisk";
inline int major = 1, minor = 1, revision = 0;
QString version();       // "1.1.0"
QDateTime fileDate();    // This is the date of the program's own file.
QString commandLine();   // what stood behind the program's name
bool runsTwice();        // another copy, for the same home folder and user
[[noreturn]] void end(); // The program ends at once, and no form is unloaded.

}

void run(const QString &program, const QStringList &arguments = {},
         At = {}); // no shell, no wait; missing program: Err::NoFile
void openAddress(const QString &address,
                 At = {}); // web pages, pictures, PDF and texts in the system's viewers; others: Err::BadCall
extern std::function<double()> monotonic; // seconds since some moment; never jumps; tests replace it

bool hasInputMethod(); // The desktop has started one, with which other programs take Japanese.

namespace Clipboard {

bool hasText();
QString text(); // lines end with CR LF
// Where there is no text, or the program that has it does not answer, nothing is called: a selection stays as it is.
void paste(const std::function<void(const QString &text)> &);
// The mark tells this program what the text stands for. Other programs see the text alone. Without a text, whatever
// was copied before stays.
void setText(const QString &, const QByteArray &mark = {});
QByteArray mark();
void clear();

}
