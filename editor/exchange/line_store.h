// The file through which 複写 and 収納 hand lines to 転記, in any window and also after the program has ended.
#pragma once

#include "line_block.h"

#include <QByteArray>

namespace LineStore {

QString path();

// Old-style documents keep no attributes. Their lines tell how many lines lie below them instead.
enum class Origin { Layered, OldStyle };

QByteArray write(const LineBlock &, Origin);
std::optional<LineBlock> read(QByteArrayView); // There is none when the text is damaged.
bool isLegacy(QByteArrayView);

}
