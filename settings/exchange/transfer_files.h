// What surrounds the document in a transfer file: the lines of its head, and the process chart (工程表) behind it.
// The document itself is written and read by its window.
#pragma once

#include "document/peers/document_window.h"
#include "shell/core/result.h"

// The file appears whole or not at all.
Result DataWrite(DocumentWindow &, const QString &path, const TransferOptions &);

struct ReceivedFile {
    QString path;
    int sizeClass = 0;
    QString name; // of the document; it may be empty
    bool withProcess = false;
    bool isBill = false;    // Files of earlier versions do not say so.
    bool isResaved = false; // An editor has changed its code page or its line ends: figures would be misread.

    std::optional<QString> givenName = {}; // The user has named a document that came without a name.

    // The lines of the process chart, once DataRead has come upon them.
    std::optional<QByteArray> chart = {};
};

namespace ReceivedFiles {

bool isPattern(const QString &source);

// The files that a name or a pattern stands for, in the order of their numbers. ".txt" may be left out.
QStringList named(QString source);

// Answers nothing for a file that is no transfer file.
std::optional<ReceivedFile> readHead(const QString &path);

// The chart has no count, so a cut shows only by a last line that lacks its end.
bool endsWithinChart(const ReceivedFile &);

// Fills the document, which is not stored yet. After a failure it is as it was.
Result DataRead(DocumentWindow &, ReceivedFile &);
Result storeChart(const DocumentId &, const QByteArray &chart);

}
