// An estimator's desk: a data folder, a list that notes what is asked of it, and the window of one document.
#pragma once

#include "driver.h"
#include "home.h"
#include "office.h"
#include "print.h"

#include "document/peers/document_list.h"
#include "editor/frmEstimate.h"
#include "editor/rules/sub_items.h"
#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/waits.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/look.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

struct NotingList : Form, DocumentList, basBrisk::ListWindow {
    NotingList() : Form("NotingList", "", 1000, 1000) {}

    Image imgEstDrag{this, "imgEstDrag"};
    std::optional<ListedCover> row;
    PaymentNews news;
    std::function<bool(Money noted)> isCredit;
    bool isLocked = false;
    bool isOutOfReach = false;
    Renewal renewal = Renewal::Renewed;
    int picked = 1;

    bool DirModal(const DocumentId &, const ListedCover &cover, const PaymentNews &paymentNews) override
    {
        row = cover;
        news = paymentNews;
        isLocked = false;
        return true;
    }
    bool mayBeCredit(const DocumentId &, const QStringList &, Money noted) override
    {
        return isCredit && isCredit(noted);
    }
    bool releaseLock(const DocumentId &) override
    {
        isLocked = isLocked && isOutOfReach;
        return !isOutOfReach;
    }
    Whereabouts renewLock(const DocumentToOpen &opened, const IsStoredIn &) override
    {
        return {renewal, opened.id.EstNum, opened.EstFile, "佐藤が開いています"};
    }
    Whereabouts addAgain(const DocumentToOpen &) override
    {
        isLocked = true;
        renewal = Renewal::Renewed;
        return {renewal, 99, folders.EstPath + "MI99"};
    }
    QString takeFileName(const DocumentId &id) override { return folders.EstPath + "MI" + QString::number(id.EstNum); }
    std::shared_ptr<Form> EstmLoad(const DocumentId &id, Showing view) override
    {
        for (const auto &form : basEstimate::EstmForms())
            if (as<DocumentWindow>(form.get())->opened().id == id)
                return form;
        const auto form = std::make_shared<frmEstimate>();
        isLocked = true;
        return form->Form_Set({.id = id, .EstFile = takeFileName(id), .father = shared_from_this()}, view) ? form
                                                                                                           : nullptr;
    }
    std::shared_ptr<Form> EstmNew(int, int) override { return nullptr; }
    void takeBack(const DocumentId &) override {}
    std::optional<DocumentId> pickForMerge() override { return DocumentId{.EstNum = picked}; }
    void Form_Set() override {}
    void Form_Resize() override {}
};

class Desk : public testing::Test {
public:
    Desk()
    {
        folders = {};
        books = {};
        company = {};
        look = {};
        members = {};
        services = {};
        typing = {};
        folders.ProgPath = "C:\\EST\\";
        folders.DataPath = "C:\\EST\\DATA\\";
        folders.EstPath = "C:\\EST\\DATA\\est\\";
        Folder::makeAll(folders.EstPath);
        basQuillon::beginSettings(basQuillon::MemberFileName());
        books.DetailMax = {3, 3};
        installInputMethod();
    }

    ~Desk() override
    {
        for (const auto &form : basEstimate::EstmForms())
            as<DocumentWindow>(form.get())->closeUnsaved();
    }

    DocumentToOpen entry(int number = 1, DocumentKind kind = DocumentKind::Estimate) const
    {
        const DocumentId id{.wk = kind, .EstNum = number};
        return {.id = id, .EstFile = list->takeFileName(id), .father = std::shared_ptr<Form>(list)};
    }

    frmEstimate &open(const DocumentToOpen &document)
    {
        list->isLocked = !document.Locked;
        window = std::make_shared<frmEstimate>();
        EXPECT_TRUE(window->Form_Set(document, Showing::Shown));
        doEvents();
        return *window;
    }

    frmEstimate &create(int number = 1, DocumentKind kind = DocumentKind::Estimate)
    {
        DocumentToOpen document = entry(number, kind);
        document.Append = true;
        return open(document);
    }

    frmEstimate &reopen()
    {
        const DocumentId id = window->opened().id;
        EXPECT_TRUE(window->unload());
        return open(entry(id.EstNum, id.wk));
    }

    void dropOnCover(Image &picture, const QString &tag) const
    {
        const QScopedValueRollback<std::shared_ptr<Form>> estimates(basBrisk::PickForms[basBrisk::Estimates], list);
        picture.setTag(tag);
        TextBox &field = window->cover.txtFace[Cover::Name];
        window->cover.txtFace.on.drop.raise(field, Drop{&picture});
    }

    StoredEstimate &document() const { return window->cEst; }
    clsEstData &sheet() const { return window->panels.sheet(); }

    // A line as it would stand after typing.
    static void fill(clsEstData &into, int line, const QString &name, Money quantity, Money price)
    {
        into.Name(line, Side::Estimate, name);
        into.Unit(line, Side::Estimate, "個");
        into.peace(line, Side::Estimate, quantity);
        into.price(line, Side::Estimate, price);
        SubItems::completeAbove(into);
    }

    Home home;
    const std::shared_ptr<NotingList> list = std::make_shared<NotingList>();
    std::shared_ptr<frmEstimate> window;
    QStringList told;             // the texts of all message boxes
    int answer = Msg::yesPressed; // to their questions

private:
    int reply(const QString &text, int style)
    {
        told += text;
        const int buttons = style & 7;
        return buttons == Msg::Ok || (buttons == Msg::OkCancel && answer == Msg::yesPressed) ? Msg::okPressed : answer;
    }

    const QScopedValueRollback<decltype(msgBoxReply)> boxes{
        msgBoxReply, [this](const QString &text, int style, const QString &) { return reply(text, style); }};
    const QScopedValueRollback<decltype(reportError)> errors{
        reportError, [](const Error &error, const Where &where, int line) {
            ADD_FAILURE() << "Error " << error.number << " in " << where.procedure.toStdString() << ", line " << line;
            return Answer::Leave;
        }};
};
