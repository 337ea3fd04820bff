// Tries all that a dialog offers: each box, option and entry, also those that another one opens up. None may be without
// an effect, leave anything after Cancel, or still be chosen the next time.
#pragma once

#include "home.h"
#include "print.h"

#include "document/file/file_head.h"
#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/controls/timer.h"
#include "platform/forms/form.h"
#include "platform/grid/grid.h"

#include <deque>
#include <gmock/gmock.h>
#include <QDirIterator>
#include <QRegularExpression>
#include <set>
#include <typeindex>

inline bool isReached(const Control &control)
{
    const Control *around = control.container();
    const auto *tabs = dynamic_cast<const TabControl *>(around);
    return !around || (control.visible() && control.enabled() &&
                       (!tabs || control.page() < 0 || tabs->pageEnabled(control.page())) && isReached(*around));
}

inline bool isOption(const Control &control)
{
    return dynamic_cast<const CheckBox *>(&control) || dynamic_cast<const OptionButton *>(&control) ||
           dynamic_cast<const ComboBox *>(&control);
}

inline QString told(const Control &control)
{
    if (const auto *box = dynamic_cast<const CheckBox *>(&control))
        return box->value() ? "on" : "off";
    if (const auto *option = dynamic_cast<const OptionButton *>(&control))
        return option->value() ? "on" : "off";
    if (const auto *combo = dynamic_cast<const ComboBox *>(&control))
        return combo->text();
    if (const auto *list = dynamic_cast<const ListBox *>(&control))
        return list->text();
    const auto *text = dynamic_cast<const TextBox *>(&control);
    return text ? text->text() : QString();
}

// All that is read in a window, in the rows of its tables that are not hidden.
inline QString readIn(const Form &form)
{
    const auto isSeen = [](const Control *control) {
        while (control && control->visible())
            control = control->container();
        return !control;
    };
    QStringList texts{form.caption()};
    for (const Control *control : form.controls()) {
        if (!isSeen(control))
            continue;
        texts << control->caption() << told(*control);
        if (const auto *grid = dynamic_cast<const Grid *>(control))
            for (int row = 0; row < grid->rows(); ++row)
                for (int col = 0; grid->rowHeight(row) > 0 && col < grid->cols(); ++col)
                    texts += grid->text(row, col);
    }
    return texts.join(u'\n');
}

// Acts in the dialog that comes up, and says yes in all that it opens. A dialog that comes back is cancelled.
class Visitor : public Form {
public:
    explicit Visitor(std::function<void(Form &)> act) : Form("Visitor", "", 1, 1), action(std::move(act))
    {
        for (const auto &form : Form::all())
            if (form->visible())
                hosts.insert(form.get());
        tick.on.tick = [this] {
            for (const auto &form : Form::all())
                if (form->visible() && !hosts.contains(form.get()))
                    return meet(*form);
        };
        load();
    }
    ~Visitor() override
    {
        unload();
        EXPECT_TRUE(dialog) << "No dialog came.";
    }
    static void cancel(Form &form) { dynamic_cast<Button &>(*form.cancelButton).press(); }

private:
    void meet(Form &form)
    {
        if (!dialog) {
            dialog = &form;
            hosts.insert(dialog); // to what its options open
            action(form);
            hosts.erase(dialog);
        }
        else if (&form == dialog)
            cancel(form);
        else if (form.defaultButton && form.defaultButton->enabled())
            dynamic_cast<Button &>(*form.defaultButton).press();
        else if (form.cancelButton && form.cancelButton->caption() != "中断") // which would stop some work
            cancel(form);
    }

    std::function<void(Form &)> action;
    std::set<const Form *> hosts;
    const Form *dialog = nullptr;
    Timer tick{this, "tick", 5};
};

inline QStringList filesIn(const Home &home)
{
    QStringList found;
    for (QDirIterator each(home.path(), QDir::Files, QDirIterator::Subdirectories); each.hasNext();)
        found += each.next();
    found.sort();
    return found;
}

// Only its identity tells one new document from another, and only the time one PDF.
inline QString contentsOf(const QStringList &files)
{
    static const QRegularExpression time(R"(/CreationDate \(.*?\))");
    QString all;
    for (const QString &path : files) {
        if (path.endsWith("Backup.mit")) // as it was saved before
            continue;
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        QByteArray content = file.readAll();
        if (const auto identity = FileHead::identity(content))
            content.replace(identity->toRfc4122(), {});
        all += path + ' ' + QString::fromLatin1(content.toPercentEncoding(" ()/:")).remove(time) + '\n';
    }
    return all;
}

struct OfferingDialog {
    std::type_index type;
    std::function<void()> begin;   // the same each time
    std::function<void()> open;    // by its command
    std::function<QString()> left; // All that a choice can change; a line for each thing.
    QStringList idle = {};         // These options or entries have no effect here, or nobody can choose them.
    std::function<void(Form &)> prepare = [](Form &) {};
    std::function<void(Form &)> accept = [](Form &form) { dynamic_cast<Button &>(*form.defaultButton).press(); };
    bool remembers = false;     // What was chosen comes back, also after Cancel.
    std::set<QString> met = {}; // the options that were tried
    std::map<QString, bool> canBeChosen = {};
    QString atFirst = {}; // all options, as the dialog came up the first time

    ~OfferingDialog();
    // Each option once, also over several calls: for somebody with more rights, only what he alone is offered.
    void tryEach(const std::function<void()> &check = [] {});

private:
    struct Choice {
        QString control;
        int index;
        int entry; // of a list

        QString option() const { return control + (index < 0 ? "" : QString("[%1]").arg(index)); }
        QString name() const { return option() + (entry < 0 ? "" : QString("=%1").arg(entry)); }
        void make(Form &) const;
    };
    using Choices = std::vector<Choice>;

    Choices offered(const Form &); // What is chosen already counts as tried.
    static QStringList shown(const Form &);
    void expectAFreshStart(const Form &);
    QString outcome(const Choices &, Choices &further);
    void expectNothingAfterCancel(const Choices &) const;
};

inline OfferingDialog::~OfferingDialog()
{
    for (const auto &[option, can] : canBeChosen)
        EXPECT_TRUE(can || idle.contains(option)) << "Nobody could choose " << qPrintable(option) << " here.";
}

inline void OfferingDialog::Choice::make(Form &dialog) const
{
    Control *chosen = dialog.control(control, index);
    if (!isReached(*chosen)) // An earlier choice has closed it.
        return;
    if (auto *box = dynamic_cast<CheckBox *>(chosen))
        box->setValue(!box->value());
    else if (auto *option = dynamic_cast<OptionButton *>(chosen))
        option->setValue(true);
    else
        dynamic_cast<ItemList &>(*chosen).setListIndex(entry);
}

inline OfferingDialog::Choices OfferingDialog::offered(const Form &dialog)
{
    Choices found;
    const auto add = [&](const Choice &choice, bool isMade) {
        isMade ? void(met.insert(choice.name())) : found.push_back(choice);
    };
    for (const Control *control : dialog.controls()) {
        const Choice one{control->name(), control->index(), -1};
        const auto *list = dynamic_cast<const ItemList *>(control);
        if (isOption(*control))
            canBeChosen[one.option()] |= isReached(*control) && !(list && list->count() == 1);
        if (!isReached(*control))
            continue;
        if (dynamic_cast<const CheckBox *>(control))
            add(one, false);
        if (const auto *option = dynamic_cast<const OptionButton *>(control))
            add(one, option->value());
        if (list)
            for (int entry = 0; entry < list->count(); ++entry)
                add({one.control, one.index, entry}, entry == list->listIndex());
    }
    return found;
}

inline QStringList OfferingDialog::shown(const Form &dialog)
{
    QStringList all;
    for (const Control *control : dialog.controls())
        if (const QString text = told(*control); !text.isEmpty() && isReached(*control))
            all += control->name() + QString::number(control->index()) + ' ' + text;
    return all;
}

inline void OfferingDialog::expectAFreshStart(const Form &dialog)
{
    QStringList all;
    for (const Control *control : dialog.controls())
        if (isOption(*control))
            all += control->name() + QString::number(control->index()) + ' ' + told(*control);
    const QString now = all.join(u'\n');
    if (atFirst.isEmpty())
        atFirst = now;
    if (!remembers) {
        EXPECT_EQ(difference(now, atFirst), "") << "It was chosen the time before, for something else.";
    }
}

inline QString OfferingDialog::outcome(const Choices &choices, Choices &further)
{
    begin();
    const auto act = [&](Form &dialog) {
        EXPECT_TRUE(type == typeid(dialog)) << "It is another dialog.";
        expectAFreshStart(dialog);
        prepare(dialog);
        for (const Choice &each : choices)
            each.make(dialog);
        further = offered(dialog);
        accept(dialog);
        if (dialog.visible())
            Visitor::cancel(dialog);
    };
    {
        const Visitor visitor(act);
        open();
    }
    return left();
}

inline void OfferingDialog::expectNothingAfterCancel(const Choices &choices) const
{
    const auto visit = [this](const std::function<void(Form &)> &act) {
        QStringList first;
        const Visitor visitor([&](Form &dialog) {
            first = shown(dialog);
            act(dialog);
            Visitor::cancel(dialog);
        });
        open();
        return first;
    };
    const auto look = [](Form &) {};
    begin();
    const QStringList first = visit(look);
    const QString before = left();
    visit([&](Form &dialog) {
        prepare(dialog);
        for (const Choice &each : choices)
            each.make(dialog);
    });
    EXPECT_EQ(difference(left(), before), "") << "It was cancelled.";
    if (!remembers) {
        EXPECT_EQ(difference(visit(look).join(u'\n'), first.join(u'\n')), "") << "It was cancelled the time before.";
    }
}

inline void OfferingDialog::tryEach(const std::function<void()> &check)
{
    struct Trial {
        Choices choices;
        QString withoutLast;
    };
    for (std::deque<Trial> waiting{{}}; !waiting.empty(); waiting.pop_front()) {
        const Trial &trial = waiting.front();
        QStringList names;
        for (const Choice &each : trial.choices)
            names += each.name();
        SCOPED_TRACE(qPrintable(names.join(", ")));
        Choices further;
        const QString found = outcome(trial.choices, further);
        check();
        if (trial.choices.empty()) {
            EXPECT_EQ(difference(outcome({}, further), found), "") << "Nothing was chosen.";
        }
        else if (!idle.contains(trial.choices.back().option()) && !idle.contains(trial.choices.back().name())) {
            EXPECT_TRUE(found != trial.withoutLast) << "It has no effect.";
        }
        Choices all = trial.choices;
        for (const Choice &each : further)
            if (met.insert(each.name()).second) {
                all.push_back(each);
                waiting.push_back({trial.choices, found});
                waiting.back().choices.push_back(each);
            }
        if (trial.choices.empty() || all.size() > trial.choices.size())
            expectNothingAfterCancel(all);
    }
}
