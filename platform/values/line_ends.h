// Texts have CR LF inside the program, and whatever the other program likes when they come in.
#pragma once

#include <QString>

inline QString withOwnLineEnds(QString text)
{
    return text.replace("\r\n", "\n").replace(u'\r', u'\n').replace(u'\n', "\r\n");
}
