// The file through which 複写 and 収納 hand lines to 転記, in any window and also after the program has ended.
#pragma once

#include "line_block.h"

#include "platform/files/file.h"

namespace LineStore {

QString path();

// The size class is that of the document. Old ones keep no attributes: their lines tell how many lines lie below them.
QByteArray write(LineBlock, int sizeClass);
LineBlock read(const File &); // It is open for input. What is damaged is an Error.

}
