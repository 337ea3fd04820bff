// What holds for every option of the dialogs of the lists, and so for the next one.
#include "desk.h"
#include "office.h"
#include "options.h"

#include "shell/core/services.h"

namespace {

struct ListDialogs : Desk, testing::WithParamInterface<OfferingDialog (*)(ListDialogs &)> {
    const QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> engine{basBrisk::NewPrint, [this] {
                                                                        printer = std::make_shared<PrinterStandIn>();
                                                                        return printer;
                                                                    }};
    std::shared_ptr<PrinterStandIn> printer;

    void begin()
    {
        for (auto &form : basBrisk::PickForms)
            if (form)
                std::exchange(form, nullptr)->unload();
        for (const QString &path : filesIn(home))
            QFile::remove(path);
        basQuillon::beginSettings(basQuillon::NameFileName());
        for (const DocumentKind kind : {Estimate, Bill})
            File::replace(BookPlace::own(kind, 0).listPath(), "");
        services.PrinterName = "PDF";
        for (int number = 0; const char *name : {"倉庫", "工事3", "増築*3"})
            put(book, ++number, coverOf(name));
        printer = nullptr;
        list();
    }
    QString left()
    {
        return rows() + '\n' +
               (printer ? QString::number(int(printer->output)) + printer->lines.join(u'\n') : QString()) + '\n' +
               contentsOf(filesIn(home));
    }
};

OfferingDialog printDialog(ListDialogs &desk)
{
    return {.begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuListPrint.click(); },
            .left = [&] { return desk.left(); },
            .prepare = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).txtEstName.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).cmdPrint.press(); },
            .remembers = true};
}

OfferingDialog extractDialog(ListDialogs &desk)
{
    return {.begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuQueryList.click(); },
            .left = [&] { return desk.left(); },
            .prepare = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).txtEstName.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).cmdPrint.press(); }};
}

OfferingDialog copyDialog(ListDialogs &desk)
{
    return {.begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuCopy.click(); },
            .left = [&] { return desk.left(); }};
}

OfferingDialog settingsDialog(ListDialogs &desk)
{
    return {.begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuSetting.click(); },
            .left = [&] { return desk.left(); }};
}

}

TEST_P(ListDialogs, HaveNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    GetParam()(*this).tryEach();
}

INSTANTIATE_TEST_SUITE_P(All, ListDialogs, testing::Values(printDialog, extractDialog, copyDialog, settingsDialog));
