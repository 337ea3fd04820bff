// A station with its list of estimates on the screen.
#pragma once

#include "driver.h"
#include "stand_ins.h"
#include "user.h"

#include "lists/frmEstimatePick.h"
#include "platform/forms/waits.h"
#include "shell/config/office_tax.h"
#include "shell/core/look.h"
#include "shell/dialogs/frmInput.h"
#include "shell/dialogs/frmStatus.h"
#include "shell/session/frmMenu.h"

#include <gmock/gmock.h>
#include <list>
#include <QScopedValueRollback>

// He answers the windows that come up, one after the other, and waves status boxes away.
class Clerk : public Form {
public:
    Clerk() : Form("Clerk", "", 100, 100)
    {
        timer.on.tick = [this] { lookUp(); };
    }

    template<class Window> void on(std::function<void(Window &)> act)
    {
        expected.push_back([act](Form &form) {
            auto *window = dynamic_cast<Window *>(&form);
            return window ? std::function<void()>([act, window] { act(*window); }) : nullptr;
        });
    }
    void types(const QString &answer)
    {
        on<frmInput>([answer](frmInput &box) {
            box.txtInput.setText(answer);
            box.cmdOk.press();
        });
    }
    bool isDone() const { return expected.empty(); }

    QStringList boxes;

private:
    void lookUp()
    {
        for (const auto &form : Form::all()) {
            if (auto *box = dynamic_cast<frmStatus *>(form.get());
                box && box->visible() && box->find<Timer>("timLimit")->running()) {
                boxes.append(box->lblStatus.caption());
                return box->hide();
            }
            if (const auto act = form->visible() && !expected.empty() ? expected.front()(*form) : nullptr) {
                expected.pop_front();
                return act();
            }
        }
    }

    std::list<std::function<std::function<void()>(Form &)>> expected;
    Timer timer{this, "timer", 5};
};

struct Desk : testing::Test, DataFolder {
    Book book{BookPlace::own(Estimate, 0)}; // as another station has it
    const Station ito{.member = 4, .network = true, .today = now().date()};
    std::shared_ptr<Clerk> clerk = std::make_shared<Clerk>();
    QStringList said;
    std::function<int(const QString &)> answer; // 0 stands for Yes or OK.

    void SetUp() override
    {
        look = {};
        company.TaxRate = basQuillon::lawfulTaxRate(now().date()); // Nobody is asked for it.
        for (const DocumentKind kind : {Estimate, Bill})
            basQuillon::saveUsualTax(kind, "税抜");
        folders.DataReady = true;
        folders.DiskState = Folders::ByKind;
        members.NetWork = true;
        members.ChergeNum = 3;
        DocumentStandIn::log.clear();
        DocumentStandIn::readsBack = true;
        for (const DocumentKind kind : {Estimate, Bill})
            File::replace(BookPlace::own(kind, 0).listPath(), "");
        basBrisk::NewEstimate = [] { return std::make_shared<DocumentStandIn>(); };
        basBrisk::NewPickForm = [](basBrisk::List kind) {
            return std::make_shared<frmEstimatePick>(DocumentKind(kind));
        };
        msgBoxReply = [this](const QString &text, int style, const QString &) {
            said.append(text);
            const int chosen = answer ? answer(text) : 0;
            return chosen ? chosen : (style & 15) >= Msg::YesNoCancel ? Msg::yesPressed : Msg::okPressed;
        };
        reportError = [this](const Error &error, const Where &where, int) {
            said.append(where.procedure + ": error " + QString::number(error.number));
            return errorAnswer;
        };
        clerk->load();
    }

    void TearDown() override
    {
        EXPECT_TRUE(clerk->isDone());
        for (const auto &form : Form::all())
            EXPECT_TRUE(form->unload()) << form->typeName();
        basBrisk::PickForms = {};
        msgBoxReply = nullptr;
        reportError = nullptr;
    }

    Answer errorAnswer = Answer::Next;

    static frmEstimatePick &list(DocumentKind kind = Estimate)
    {
        auto &form = basBrisk::PickForms[size_t(kind)];
        if (!form)
            form = std::make_shared<frmEstimatePick>(kind);
        if (!form->visible())
            form->show();
        doEvents();
        return static_cast<frmEstimatePick &>(*form);
    }
    static DocumentStandIn *document()
    {
        const auto open = basEstimate::EstmForms();
        return open.empty() ? nullptr : static_cast<DocumentStandIn *>(open.back().get());
    }
    static void keys(std::initializer_list<const char *> all)
    {
        for (const char *key : all)
            press(list(), key);
    }
    static Hand onRow(int row) { return {.x = 1500, .y = (row + 0.5) * list().EB.rowHeight(0)}; }

    // The numbers on the screen: ">" stands before the marked one, "!" behind one that is locked.
    static QString rows(frmEstimatePick &window = list())
    {
        QStringList shown;
        const Grid &grid = window.EB;
        for (int row = 1; row < grid.rows() && !grid.text(row, 0).isEmpty(); ++row)
            shown.append((row == grid.row() && grid.highlight() ? ">" : "") + grid.text(row, 0).trimmed() +
                         (grid.fore(row, 0) == look.LockColor ? "!" : ""));
        return shown.join(u' ');
    }
    static int marked() { return list().EB.text(list().EB.row(), 0).toInt(); }
    QStringList heard() { return std::exchange(said, {}); }
    PickEntry entry(int number) const { return book.find({number}).value_or(PickEntry()); }
};
