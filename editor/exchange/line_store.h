// The file through which 複写 and 収納 hand lines to 転記, in any window and also after the program has ended.
#pragma once

#include "line_block.h"

#include <QByteArray>

namespace LineStore {

QString path();

// The size class is that of the document. Old ones keep no attributes: their lines tell how many lines lie below them.
QByteArray write(LineBlock, int sizeClass);
std::optional<LineBlock> read(QByteArrayView); // There is none when the text is damaged.
bool isLegacy(QByteArrayView);

}
