// Our text files are also changed in other programs' editors: the help tells when.
#pragma once

#include <QByteArray>

namespace basQuillon {

QByteArray asWeWrite(const QByteArray &edited); // in our code page and with our line ends

}
