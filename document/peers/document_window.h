// What lists, price list and dialogs ask of the window that shows one estimate or bill: as<DocumentWindow>(form).
#pragma once

#include "document_id.h"
#include "quote_line.h"
#include "relatives.h"

#include "platform/files/file.h"

#include <memory>
#include <optional>
#include <QList>
#include <QStringList>
#include <vector>

class StoredEstimate;

struct DocumentToOpen {
    DocumentId id;
    // Its row said so. By the next morning the number may belong to another document.
    QString name;
    QString customer;

    int indexNum = 0; // The document stands there in the list at this moment.
    QString EstFile;  // the path without its extension
    QString xd = ".mit";
    QString xf = ".mit";

    // Unless it is Locked, the list has taken the entry's lock; from then on the window renews it and gives it back.
    bool Locked = false;
    QString holder;         // of a Locked one: "佐藤が開いています"
    bool isOldCopy = false; // It is Locked while the office's server is away.
    bool Append = false;    // a new document, which has no file yet
    int ex = 2;             // the size class of a new document
    bool noMsg = false;     // Nothing is asked or told, for work without a user.

    Ref<Form> father;
    Relatives relatives;
    Picture icon;
    QStringList DetailTitle; // the headings of the sheets' columns; empty for the usual ones
};

enum class Showing { Shown, Unseen };

struct SelectedLines {
    int sheet = 0;
    int first = 1;
    int last = 1;

    int count() const { return last - first + 1; }
};

struct TransferOptions {
    bool cost = false;
    bool oldForm = false;
    bool withProcess = false; // This only announces the process chart, which the caller writes behind the document.
    bool noPrices = false;
    bool isBill = false;
};

// What a window has heard of its document's file.
enum class News {
    None,
    Arrived, // Somebody else had saved something, and the window shows it now.
    Own,     // Somebody else has the document by now, and the window shows what it was to become.
    Gone,    // The document was deleted.
    Unheard  // The server does not answer, and nothing keeps others from changing the document.
};

struct DocumentWindow {
    virtual ~DocumentWindow() = default;

    // False: the document could not be opened. Its lock is given back then, and the window is unloaded.
    [[nodiscard]] virtual bool Form_Set(const DocumentToOpen &, Showing view) = 0;
    virtual const DocumentToOpen &opened() const = 0;
    virtual bool unUse() const = 0;                        // it holds no document, not yet or no longer
    virtual bool isAheadOfServer() const { return false; } // What was saved goes to a far server when it is closed.
    virtual StoredEstimate &document() = 0;

    // Call before anything leaves the window, and when it is called again: without work of its own it shows what the
    // file says, and it may write as soon as nobody else has the document.
    [[nodiscard]] virtual News catchUp() { return News::None; }

    // Unloading the window saves its document. This closes it without storing anything and without a question.
    virtual void closeUnsaved() = 0;

    virtual bool Protect() = 0; // true: it is read-only or approved, as the user has been told
    virtual QString Face(int field) const = 0;
    virtual void Face(int field, const QString &) = 0;

    // The lines under the cursor of the current sheet; none while the cover is current.
    virtual std::optional<SelectedLines> selection() const = 0;
    virtual void PriceQuote(const QList<QuoteLine> &, const QString &MidleName) = 0;
    virtual void mnuPrint_Click() = 0;

    // Both answer whether the document went through whole. After a failed DataInput the document is as it was; after a
    // good one the file stands behind the document's last line.
    [[nodiscard]] virtual bool DataPrint(File &, const TransferOptions &) = 0;
    [[nodiscard]] virtual bool DataInput(File &) = 0;
    // The same for what this document has just printed. Its cover stays, and only the total is reckoned anew.
    [[nodiscard]] virtual bool rebuild(File &file) { return DataInput(file); }
    virtual QString formulaDoubts() { return {}; } // formulas that count 0 though nobody meant it, in sentences
};

namespace basEstimate {

std::vector<std::shared_ptr<Form>> EstmForms(); // the windows that hold a document

// The window that holds this document, else a fresh one that waits for its Form_Set. Null in a program without them.
std::shared_ptr<Form> GetEstmForm(const DocumentId &);

// Whether what the window shows may leave the office. If not, the user has been told or has said so. Text of its own
// goes out as a document of its own.
[[nodiscard]] bool mayGoOut(News, DocumentWindow &, const QString &title);

}
