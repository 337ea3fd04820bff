// What stands before the sheets in a document's file: header, cover and the settings of its window.
#pragma once

#include "document/data/cover.h"
#include "document/pricing/claim.h"

#include <optional>
#include <QByteArray>
#include <QDate>
#include <QStringList>
#include <QUuid>

class clsEstimate;

struct ListedCover {    // what lists show and change of a document that no window has
    QStringList fields; // They count from 1, and there are at least 28.
    QDate issueDate;
    BySide<Money> rawSums; // of the whole document, whatever a bill asks for and whoever may see costs
    int ex = 2;            // size class; 0: the older pair of files
    EntryFormat entry;
    int MidleEnd = 0;    // lines of the breakdown in the older pair
    QByteArray settings; // 256 bytes
    Payments known;      // as they were stored with the amounts among the fields
    Payments agreed;     // and as they were before the lines changed the total
    std::optional<Money> givenOut;
    int differenceOf = 0;            // It was taken along from the bill that had this number; below 0: from several.
    std::optional<QUuid> formerBill; // the same one, if its file has an identity
    std::optional<QUuid> identity;   // of the file that this was read from

    Payments payments() const { return Payments::in(fields, known); }
    void agree(const Payments &now) { now.putInto(fields), known = agreed = now; }
    Claim claim(DocumentKind) const; // Whatever is shown, printed or summed up comes from here.
};

struct PaymentNews {                // of a bill, since it was opened
    QList<Payments> former;         // each time that it was read or saved: the next one may go on from any of them
    bool isReceivedEntered = false; // as the sum of what came for the job
};

namespace FileHead {

int FaceGet(clsEstimate &, const QByteArray &file);  // header and cover; a very old version's number, or 0
void FaceR(clsEstimate &, const QByteArray &file);   // settings
void FacePut(const clsEstimate &, QByteArray &head); // the header alone
void FaceW(clsEstimate &, QByteArray &head);         // Approvals write themselves.
// Some settings say how the sheets are to be read, so they are written whenever those are.
void putSheetSettings(const clsEstimate &, QByteArray &head);
QByteArray sheetSettings(QByteArrayView file);

std::optional<ListedCover> FaceRead(QString path); // There is none in a file that is cut short or no document.
std::optional<ListedCover> coverIn(const QByteArray &file, int leastFields = 0);
bool isWhole(const QByteArray &file); // Half a document may still have its cover.
void FaceWrite(const QString &path, const ListedCover &);
QByteArray withCover(QByteArray file, const ListedCover &); // The file may be empty, and of any layout.
void FileLock(const QString &path, int value);              // 255 locks the document, and 0 frees it.

// The sum received was entered in this bill, and nobody has been asked about the job's earlier ones yet: he may not
// have been there when it closed.
bool isUnasked(const QByteArray &file);
void putUnasked(QByteArray &file, bool isUnasked);
bool takeUnasked(const QString &coverFile); // It is asked now.

// Only this document has it, whatever its number, name and place are by now: a copy gets its own. A file that was
// last written before there were identities has none.
std::optional<QUuid> identity(QByteArrayView file);
std::optional<QUuid> readIdentity(const QString &coverFile);
void renewIdentity(const QString &coverFile); // of a file that was copied
void putIdentity(QByteArray &file, const QUuid &, int writer = 0);
int writer(QByteArrayView file); // the member who saved it last; 0: it is not known

// A cover of 27 fields is older than the object's number, which is blank then. Where the file counts fewer than `least`
// fields, that many are read.
QStringList coverFields(QByteArrayView file, int least = 0);
int firstWithoutRoom(const QStringList &fields); // 0: all fit
void putFields(QByteArray &head, const QStringList &fields, int firstLeftOut = 0);

inline int FaceRW(const QString & /*path*/, int /*flag*/) // for other editions
{
    return 0;
}

}
