// The document's file. It is read once, when the document opens, and replaced whole by each save: no lost connection
// comes between a document and its sheets, and a save that fails leaves file and document as they were.
#pragma once

#include "block_file.h"
#include "file_head.h"
#include "held_file.h"
#include "old_sheets.h"
#include "document/data/window.h"
#include "shell/core/result.h"

#include <functional>

class clsEstimate;
struct WorkingCopy;

class DocumentFile : public SheetStore {
public:
    explicit DocumentFile(clsEstimate &owner) : document(owner) {}

    QString EstFile;                  // The path has no extension. While there is a working copy, it is the copy's.
    QString xd = ".mit", xf = ".mit"; // The older format keeps sheets (xd) and cover (xf) in two files.

    // Opening, in this order
    void locate(const QString &path);      // Sets the three above: the older pair counts where there is no ".mit".
    void setTempfile();                    // Makes a local working copy when the data lie on a remote disk.
    QList<WorkingCopy> leftCopies() const; // of this document, that never came home
    void goOnWith(const WorkingCopy &);
    // Another station has given the file a new place.
    void moveTo(const QString &path) { (HomeFile.isEmpty() ? EstFile : HomeFile) = path; }
    int FaceGet();  // Reads header and cover. When the file cannot be read the document is Locked.
    void FaceR();   // Reads the window's settings.
    void ItemGet(); // Reads the breakdown.
    bool read(clsEstData &sheet) override;
    bool isWhole() const;                   // No sheet of the document is damaged, whether it has been read or not.
    static bool isWhole(const FileImage &); // of a document that is not opened
    // Earlier versions left the texts of deleted sheets in a file. A copy goes on without them.
    static QByteArray withoutRemains(const QByteArray &file);
    void FatClear();                    // Call for a new document, and after clearSheets: no sheet is stored yet.
    void reload(int sheet, Conversion); // In a document of size class 0, reads the sheet again as it was last stored.

    // Other stations can change, exchange, move or delete a document whose lock has run out or was taken off. Before a
    // save would meet another one at its place, or none, this looks where it is by now, and calls moveTo.
    // What somebody else has saved or approved since is never replaced: asked once more, with that rival, it calls
    // becomeNew, or the save fails. A window that has become read-only is asked first of all.
    struct Rival {
        int writer = 0; // his member number, where it is known
        QList<Permit> stamps;
    };
    std::function<bool(const std::optional<Rival> &)> findAgain; // False: the save is given up.
    void becomeNew();                                            // The work goes on in a document of its own.
    bool isStoredIn(const DocumentPaths &) const;                // whoever has changed it meanwhile
    bool isFollowedBy(const DocumentPaths &) const; // What had no identity has got one where it was, with new texts.

    bool isChanged() const;                   // The document differs from what was last written.
    bool wasSaved() const { return isSaved; } // Something was saved since the document was opened.
    // that its place does not have; approvals are none
    bool hasNewText() const { return change() == Change::Text || (isSaved && !HomeFile.isEmpty()); }
    bool isBehind() const; // Somebody else has saved something since.
    const PaymentNews &paymentNews() const { return news; }
    void noteReceived(Money entered) { news.isReceivedEntered = entered != 0; }
    Result DataPut();           // If it fails, not everything is saved, and the user has been told.
    bool isWithinReach() const; // Ask before an automatic save, which waits for a server that does not answer.
    // It asks and tells nothing, and leaves the window's settings and the rack of deleted lines alone.
    Result autoSave();
    Result putAside(); // What cannot be saved goes into the program's folder, as a working copy that stays there.
    void FaceW();      // Writes the settings alone, for a document that did not change.
    Result fin(bool writeBack); // Ends the working copy. If it fails, the copy has not come home.
    QString DataFree() const;   // The totals panel shows this as its caption.

private:
    enum class Extent { Automatic, Full };

    DocumentPaths paths() const { return {EstFile + xf, EstFile + xd}; }
    // The document itself lies here, whether there is a working copy or not.
    const QString &home() const { return HomeFile.isEmpty() ? EstFile : HomeFile; }
    bool openBlocks(const QByteArray &file);
    bool openOld(const FileImage &);
    void reportDamage(const QString &text);
    void reportLostParts(const QByteArray &file);
    void hold(BlockFile);
    Result save(Extent);
    Result saveBlocks(Extent);
    Result saveOld(Extent);
    bool putHead(QByteArray &head, Extent) const; // It answers whether the cover had room.
    void putIdentity(QByteArray &file);
    bool convert(class SheetWriter &, const QString &copy);
    bool rewrite(SheetWriter &, const QString &copy);
    enum class Change { Text, Stamps };
    std::optional<HeldFile> holdToReplace(const QString &place, const std::optional<Fingerprint> &expected,
                                          Change) const;
    Change change() const;
    bool replaceFile(QByteArray &head, const std::function<void(HeldFile &)> &write);
    void putSettings(HeldFile &);
    QByteArray asWritten() const; // what the file held when it was read or written here
    enum class WayHome { Done, Refused, Broken };
    WayHome bringHome();
    void markAllChanged();
    void notePayments();
    void backUp() const;
    Result refuse(const QString &why) const;
    void tell(const QString &text, const QString &caption, Messages::Icon = Messages::Exclamation) const;

    clsEstimate &document;
    BlockFile stored; // This is what the file holds; of an old document, just the head.
    OldSheets oldSheets{document};
    bool dgOldStyle = false;          // The file still has the oldest header and cover.
    std::optional<QUuid> identity;    // Nothing: the next save gives it one.
    std::optional<Fingerprint> known; // So the file was when it was read or written here.
    QString knownPath;
    QString HomeFile; // The real file lies here while there is a working copy.
    std::optional<Fingerprint> knownHome;
    PaymentNews news;
    bool isSaved = false;
    QList<int> readers;     // Each block leads to the sheet that was read from it.
    qsizetype repeated = 0; // So many bytes were read for more than one sheet.
};
