// Private to the platform: the conversation with CUPS. Qt's printer class lists no paper bins, prints a job that was
// aborted, and reports success when the server has died.
#pragma once

#include "printer.h"

#include <optional>

namespace Spooler {

QStringList printers(); // the default one first; none without a server
std::optional<QString> queueCalled(const QString &name);
void makeDefault(const QString &printer);
std::optional<PrintObstacle> obstacle(const QString &printer);
bool hasColor(const QString &printer);
bool hasBothSides(const QString &printer);
QList<PaperBin> bins(const QString &printer);     // without the automatic one
bool takes(const QString &printer, QSizeF paper); // A printer that does not tell is trusted.
std::optional<QSizeF> smallerPaper(const QString &printer, QSizeF paper);
std::optional<QMarginsF> border(const QString &printer, QSizeF paper);
bool submit(const Printer &, const QString &title, const QByteArray &pdf);

}
