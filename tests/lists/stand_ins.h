// The list's neighbours, reduced to what it can see of them.
#pragma once

#include "books.h"

#include "document/peers/site_ledger.h"
#include "document/peers/transfer_dialog.h"
#include "shell/core/build.h"
#include "shell/core/closing.h"
#include "shell/core/unsaved_work.h"

#include "list_paper.h"

// Its document is a cover.
class DocumentStandIn : public Form, public DocumentWindow, public ClosingWindow, public HoldsWork {
public:
    DocumentStandIn() : Form("DocumentStandIn", "", 3000, 2000) {}

    static inline QStringList log;
    static inline bool readsBack = true;
    ListedCover cover;
    bool dirty = false;
    bool refusesToClose = false;
    bool refusesToSave = false, isAhead = false;
    News news = News::None;
    PaymentNews payments;

    bool Form_Set(const DocumentToOpen &document, Showing view) override
    {
        source = document;
        dirty = source.Append;
        cover = source.Append ? coverOf("", 0) : *FileHead::FaceRead(source.EstFile + source.xf);
        payments = {{cover.payments()}};
        load();
        if (view == Showing::Shown)
            show();
        return true;
    }
    void closeUnsaved() override
    {
        dirty = false;
        unload();
    }
    const DocumentToOpen &opened() const override { return source; }
    bool unUse() const override { return source.id.EstNum == 0; }
    bool isAheadOfServer() const override { return isAhead; }
    StoredEstimate &document() override { std::abort(); }
    News catchUp() override
    {
        if (!dirty)
            cover = *FileHead::FaceRead(source.EstFile + source.xf);
        return news;
    }
    bool Protect() override { return source.Locked; }
    QString Face(int field) const override { return cover.fields[field]; }
    void Face(int field, const QString &text) override
    {
        cover.fields[field] = text;
        dirty = true;
    }
    std::optional<SelectedLines> selection() const override { return {}; }
    void PriceQuote(const QList<QuoteLine> &, const QString &) override {}
    void mnuPrint_Click() override
    {
        log.append("print " + Face(Cover::Name) + (source.Locked ? " read-only" : "") + (visible() ? "" : " unseen"));
    }
    bool DataPrint(File &file, const TransferOptions &options) override
    {
        file.printLine(Face(Cover::Name));
        return options.cost;
    }
    bool DataInput(File &file) override
    {
        Face(Cover::Name, Sjis::decode(file.get(1, int(file.size()) - 2)) + "改");
        return readsBack;
    }

    Closes closes() const override { return Closes::WithDocuments; }
    void saveNow() override
    {
        if (refusesToSave || !std::exchange(dirty, false))
            return;
        FileHead::FaceWrite(source.EstFile + source.xf, cover);
        payments.former += cover.payments();
        wasSaved = true;
    }
    bool hasUnsavedWork() const override { return dirty; }

private:
    void onUnload(bool &cancel) override
    {
        if ((cancel = refusesToClose) || source.Locked)
            return;
        auto *list = as<DocumentList>(source.father.lock().get());
        if (!dirty && !wasSaved && !payments.isReceivedEntered)
            return void(list->releaseLock(source.id));
        FileHead::FaceWrite(source.EstFile + source.xf, cover);
        if (!list->DirModal(source.id, cover, payments))
            log.append("no row");
    }

    DocumentToOpen source;
    bool wasSaved = false;
};

struct TransferStandIn : Form, TransferDialog {
    TransferStandIn() : Form("TransferStandIn", "", 1000, 1000) {}
    void send(DocumentWindow &) override {}
    void exchange(DocumentList &, DocumentWindow *marked) override
    {
        DocumentStandIn::log.append("exchange " + (marked ? marked->Face(Cover::Name) : "nothing"));
    }
};

struct SitesStandIn : Form, SiteList, OpenSite {
    SitesStandIn() : Form("SitesStandIn", "", 1000, 1000) {}
    int holder = 0;
    QString received;

    int LockOn(int) override { return holder; }
    int siteNumber() const override { return 12; }
    void SetEstData(DocumentKind, const Row &row) override
    {
        received = QString("%1 %2 %3 %4").arg(row.number).arg(row.name, row.date, row.total);
    }
};
