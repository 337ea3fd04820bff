// What holds for every option of the dialogs of the price list, and so for the next one.
#include "options.h"
#include "price_window.h"

#include "settings/dialogs/frmPath.h"
#include "shell/core/build.h"
#include "shell/dialogs/frmInput.h"

#include <QDir>

namespace {

struct PriceDialogs : PriceWindow, testing::WithParamInterface<OfferingDialog (*)(PriceDialogs &)> {
    const QScopedValueRollback<decltype(basBrisk::PickFolder)> picker{basBrisk::PickFolder, frmPath::pick};

    PriceDialogs()
    {
        QFile::remove(home.path() + "/drives/z"); // It would lead out of the test, to the whole machine.
        QDir(home.path()).mkpath("drives/d/EST");
    }
    void begin()
    {
        window.unload();
        for (const QString &file : filesIn(home))
            QFile::remove(file);
        basQuillon::beginSettings(basQuillon::MemberFileName());
        folders.PricePath = path;
        writeUsual();
        open();
    }
    QString left()
    {
        window.DataPut();
        return folders.PricePath + '\n' + contentsOf(filesIn(home));
    }
    OfferingDialog of(MenuItem &item, std::type_index type)
    {
        return {.type = type,
                .begin = [this] { begin(); },
                .open = [&item] { item.click(); },
                .left = [this] { return left(); }};
    }
};

OfferingDialog raiseDialog(PriceDialogs &desk)
{
    OfferingDialog dialog = desk.of(desk.window.mnuRaise, typeid(frmInput));
    dialog.prepare = [](Form &box) { dynamic_cast<frmInput &>(box).txtInput.setText("104"); };
    return dialog;
}

OfferingDialog copyDialog(PriceDialogs &desk)
{
    return desk.of(desk.window.mnuPriceCopy, typeid(frmPath));
}

OfferingDialog pathDialog(PriceDialogs &desk)
{
    return desk.of(desk.window.mnuPath, typeid(frmPath));
}

}

TEST_P(PriceDialogs, HaveNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    GetParam()(*this).tryEach();
}

INSTANTIATE_TEST_SUITE_P(All, PriceDialogs, testing::Values(raiseDialog, copyDialog, pathDialog));
