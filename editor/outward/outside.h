// For other editions: the windows with which a document exchanges data there, which are ledgers, order sheet, process
// chart and the list of references. Each is asked of a Form with as<>.
#pragma once

#include "document/peers/relatives.h"
#include "document/peers/site_ledger.h"
#include "platform/grid/grid.h"
#include "platform/values/money.h"

#include <QDate>

struct DocumentWindow;

// Whoever takes a ledger's record in hands it on to its other relatives.
struct LedgerPartner {
    enum class SiteAmount { Asked, LeftAlone };

    virtual ~LedgerPartner() = default;
    virtual void ObjectExchange(Form &) {}
    virtual void CustomExchange(Form &) {}
    virtual void SiteExchange(Form &, SiteAmount) {}
    virtual void takeCover(DocumentWindow &) {} // from a document that has just taken this one's
};

struct LedgerWindow : HasRelatives {
    bool unUse = false; // It is loaded, but shows nothing.
};

// The fields of an object go by names, those of sites and customers by numbers.
struct LedgerRecord : LedgerWindow, LedgerPartner {
    Ref<Form> father;
    bool Locked = false;
    bool dirty = false;

    virtual QString field(const QString &key) const = 0;
    virtual void setField(const QString &key, const QString &) = 0;
    virtual void focusField(const QString & /*key*/) {}
};

// The estimates and bills of one site or object, a row for each.
struct LedgerEstimates {
    enum class Of { Site, Object };

    virtual ~LedgerEstimates() = default;
    Ref<Form> father;
    int BaseNum = 0;
    int EstEnd = 0; // the last row in use
    bool dirty = false;
    bool unUse = false;

    virtual Of ledger() const = 0;
    virtual Grid &grid() = 0;
    virtual void spdLineDirty(int row) = 0;
    virtual void Form_Close() {}

    int enter(const OpenSite::Row &); // writes a document's row, where it stands or in a free one, and answers which
};

struct PaymentSheet {
    virtual ~PaymentSheet() = default;
    int PayEnd = 0;

    virtual Grid &spdProfit() = 0;
    virtual Grid &spdPayment() = 0;
};

struct SiteRecord : LedgerRecord, OpenSite {
    enum Amount { Expected = 15, Contracted, Other };
    static Amount amountOf(DocumentKind kind) { return kind == DocumentKind::Estimate ? Expected : Contracted; }

    std::shared_ptr<Form> fPay;
    virtual int EstEnd() const = 0;
    virtual Money Site(Amount) const = 0;
    virtual void Site(Amount, Money) = 0;
    virtual void Form_Set() = 0;
};

struct CustomerRecord : LedgerRecord {
    virtual void SetEstData(DocumentKind, const OpenSite::Row &) = 0;
};

struct ObjectRecord : LedgerRecord {
    // The table that says which field of the cover belongs to which of the record, and who has written it.
    struct Links {
        enum Mode { OfObjects = 0, OfEstimates = 3 };
        QStringList table;
        Mode mode;
    };

    std::shared_ptr<Form> fEstm;
    virtual int ObjectNum() const = 0;
    virtual void open(int number, Form &caller) = 0; // 0: a new one

    // It may fill fields of the cover in turn. False: the new record is dropped.
    virtual bool DataExchange(const Links &, Grid &mySpd, QStringList &yrTxt) = 0;
};

// The lists of the ledgers stand in basBrisk::PickForms. A record that does not exist is null.
struct LedgerList : LedgerWindow {
    bool QuerySW = false; // It shows an extract.

    virtual std::shared_ptr<Form> openRecord(int number) = 0; // 0: a new one
};

struct SiteLedgerList : LedgerList {
    virtual void pickModal(int site, const QStringList &entry) = 0;
    virtual void pickClose() = 0;
};

struct ObjectLedgerList : LedgerList {
    virtual bool hasRecord(const QString &id) = 0;
    virtual std::shared_ptr<Form> GetNewObjEst() = 0;
};

struct SiteAmountQuestion {
    struct Texts {
        QString lblEstCaption;
        QString lblEstAsk;
        QString fraEstAsk;
    };

    virtual ~SiteAmountQuestion() = default;

    // Two options for each amount of the site: to replace it, and to add to it.
    virtual std::optional<int> ask(const Texts &, int preset) = 0;
};

struct OrderSheet {
    virtual ~OrderSheet() = default;
    Ref<Form> father; // an OrderOwner
    int maxLines = 0;

    virtual Grid &spdOrder() = 0;
};

struct OrderOwner {
    virtual ~OrderOwner() = default;
    virtual void OrderReset() = 0; // takes the suppliers of the order sheet into the lines
};

struct ProcessChart {
    virtual ~ProcessChart() = default;
    Ref<Form> father;
    int IndexNumber = 0;
    int procNumber = 0;
    bool Locked = false;
    QString FileName;
};

struct FormulaReference {
    virtual ~FormulaReference() = default;
    Ref<Form> father;
};

// A document that was opened from this list is a reference view.
struct ReferenceList {
    struct Row {
        int EstNum;
        QString EstName;
        QDate issueDate;
        QString person;
    };

    virtual ~ReferenceList() = default;
    virtual void pickModal(const Row &) = 0;
    virtual void release(int EstNum) = 0; // its count of users and its lock, also in the list's companion
    virtual void mark(int EstNum) = 0;
};
