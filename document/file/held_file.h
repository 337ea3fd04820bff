// A document's file, or its pair of files, held against all other writers: between looking at what it holds and
// replacing it no other station gets in. Whenever the program is killed, the old document is left or the new one.
#pragma once

#include "approvals.h"
#include "old_file.h"
#include "platform/files/file.h"

#include <QUuid>

struct DocumentPaths {
    QString cover, data; // They are the same unless the document is a pair.

    FileImage read() const; // It needs no hold.
};

// What a save would take from others. The places, colours and widths of the window are no part of it.
struct Fingerprint {
    std::optional<QUuid> identity;
    size_t content = 0;
    Approvals approvals;

    static Fingerprint of(const FileImage &);
    bool operator==(const Fingerprint &) const = default;
};

class HeldFile {
public:
    explicit HeldFile(DocumentPaths); // Waits while another station saves. A file that is missing is not made yet.

    const FileImage &image() const { return now; }
    void replace(const QByteArray &);
    void replace(const OldFile &);
    void overwrite(qint64 position, const QByteArray &); // In place, so for no more than a sector.

private:
    void replaceData(const QByteArray &);

    DocumentPaths paths;
    File file;
    FileImage now;
};
