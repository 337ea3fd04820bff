// The document's file. It is read once, when the document opens, and replaced whole by each save: no lost connection
// comes between a document and its sheets, and a save that fails leaves file and document as they were.
#pragma once

#include "block_file.h"
#include "document/data/window.h"
#include "shell/core/result.h"

class clsEstimate;

class DocumentFile : public SheetStore {
public:
    explicit DocumentFile(clsEstimate &owner) : document(owner) {}

    QString EstFile;                  // The path has no extension. While there is a working copy, it is the copy's.
    QString xd = ".mit", xf = ".mit"; // The older format keeps sheets (xd) and cover (xf) in two files.

    // Opening, in this order
    void setTempfile(); // Makes a local working copy when the data lie on a remote disk.
    int FaceGet();      // Reads header and cover. When the file cannot be read the document is Locked.
    void FaceR();       // Reads the window's settings.
    void ItemGet();     // Reads the breakdown.
    bool read(clsEstData &sheet) override;
    void FatClear(); // Call for a new document, and after clearSheets: no sheet is stored yet.

    bool isChanged() const;                   // The document differs from what was last written.
    bool wasSaved() const { return isSaved; } // Something was saved since the document was opened.
    Result DataPut();                         // If it fails, not everything is saved, and the user has been told.
    Result autoSave(); // It makes no backup, and leaves the window's settings and the rack of deleted lines alone.
    void FaceW();      // Writes the settings alone, for a document that did not change.
    Result fin(bool writeBack); // Ends the working copy. If it fails, the copy has not come home.
    QString DataFree() const;   // The totals panel shows this as its caption.

private:
    enum class Extent { Automatic, Full };

    void hold(BlockFile);
    Result save(Extent);
    bool putCover(QByteArray &head, Extent) const;
    bool convert(class SheetWriter &, const QString &copy);
    bool loadAll(int above);
    bool mayReplace(const QString &path, size_t known) const;
    bool replaceFile(const QByteArray &bytes);
    void markAllChanged();
    void backUp() const;
    Result refuse(const QString &why) const;
    void tell(const QString &text, const QString &caption, Messages::Icon = Messages::Exclamation) const;

    clsEstimate &document;
    BlockFile stored;  // This is what the file holds.
    size_t known = 0;  // The file had this fingerprint when it was read or written here.
    QString knownPath; // That file lies here.
    QString HomeFile;  // The real file lies here while there is a working copy.
    size_t knownHome = 0;
    bool isSaved = false;
    QList<int> readers;     // Each block leads to the sheet that was read from it.
    qsizetype repeated = 0; // So many bytes were read for more than one sheet.
};
