// The document's file. It is read once, when the document opens, and replaced whole by each save: no lost connection
// comes between a document and its sheets, and a save that fails leaves file and document as they were.
#pragma once

#include "block_file.h"
#include "document/data/window.h"

class clsEstimate;

class DocumentFile : public SheetStore {
public:
    explicit DocumentFile(clsEstimate &owner) : document(owner) {}

    QString EstFile;                  // path without extension; that of the working copy while there is one
    QString xd = ".mit", xf = ".mit"; // of sheets and cover, which the older format keeps in two files

    // Opening, in this order
    void setTempfile(); // works on a local copy when the data lie on a remote disk
    int FaceGet();      // header and cover; when the file cannot be read the document is Locked
    void FaceR();       // the window's settings
    void ItemGet();     // the breakdown
    bool read(clsEstData &sheet) override;
    void FatClear(); // a new document: nothing is stored yet

    bool isChanged() const;   // since it was written
    bool DataPut();           // true: not everything is saved, as the user was told
    bool autoSave();          // the same without backup, settings and the rack of deleted lines
    void FaceW();             // the settings alone, for a document that did not change
    void fin(bool writeBack); // ends the working copy
    QString DataFree() const; // caption of the totals panel

private:
    void hold(BlockFile);
    bool save(bool full);
    bool putCover(QByteArray &head, bool ask) const;
    bool convert(class SheetWriter &, const QString &copy);
    bool loadAll(int above);
    bool mayReplace(const QString &path, size_t known) const;
    bool replaceFile(const QByteArray &bytes);
    void markAllChanged();
    void backUp() const;
    bool refuse(const QString &why) const;
    void tell(const QString &text, const QString &caption, Messages::Icon = Messages::Exclamation) const;

    clsEstimate &document;
    BlockFile stored; // what the file holds
    size_t known = 0; // fingerprint of the file as it was read or written here
    QString HomeFile; // the real file behind a working copy
    size_t knownHome = 0;
    bool isSaved = false;   // into that copy
    QList<int> readers;     // by block: the sheet that has it
    qsizetype repeated = 0; // bytes read for more than one sheet
};
