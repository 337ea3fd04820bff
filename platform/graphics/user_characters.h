// An office draws characters of its own (外字) in one font file. All fonts take them from there.
#pragma once

#include <QByteArray>
#include <QString>

namespace UserCharacters {

inline const QString folder = "C:\\WINDOWS\\";
inline const QString fileName = "eudc.tte";

// It is empty when the office has no such font.
const QByteArray &font();
// Call when the file has been replaced.
void reload();
// The number grows with each reload, so that whoever keeps glyphs sees that they are old.
int edition();

}
