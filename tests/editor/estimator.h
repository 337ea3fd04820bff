// A typist who also pastes from spreadsheets and answers the dialogs of the commands.
#pragma once

#include "menus.h"
#include "typist.h"
#include "user.h"

#include "document/peers/format_dialog.h"
#include "editor/commands/frmRate.h"
#include "platform/system/system.h"
#include "shell/core/import_settings.h"

struct AnsweredFormat : Form, FormatDialog {
    explicit AnsweredFormat(const std::function<void(FormatSettings &)> &what)
        : Form("AnsweredFormat", "", 1, 1), change(what)
    {}
    bool ask(FormatSettings &settings) override
    {
        change(settings);
        return true;
    }
    std::function<void(FormatSettings &)> change;
};

struct Estimator : Typist {
    EstimateMenus &menus() const { return window->menus; }

    // Rows without an amount get the seven columns of this program.
    void paste(QString rows) const
    {
        const auto cells = [](const QString &row) { return row.count(u'/') + 1; };
        if (std::ranges::max(rows.split(u'|'), {}, cells).count(u'/') == 4)
            rows.replace(u'|', "//|");
        Clipboard::setText(rows.replace(u'|', "\r\n").replace(u'/', u'\t'));
        keys("Ctrl+V");
    }

    void setFormat(const std::function<void(FormatSettings &)> &change) const
    {
        const QScopedValueRollback<basBrisk::Factory> dialog(basBrisk::NewFormatDialog,
                                                             [&] { return std::make_shared<AnsweredFormat>(change); });
        menus().mnuFormat.click();
    }

    void setRate(const std::function<void(frmRate &)> &choose) const
    {
        const User<frmRate> user([&](frmRate &dialog) {
            choose(dialog);
            dialog.cmdOk.press();
        });
        menus().mnuChergeSet.click();
    }

    void merge() const
    {
        const QScopedValueRollback<decltype(basBrisk::NewPickForm)> picker(basBrisk::NewPickForm,
                                                                           [this](basBrisk::List) { return list; });
        menus().mnuMerge.click();
    }

    // Each record has a group code, a name and an amount.
    static inline const QString importPath = "C:\\EST\\in.csv";
    static ImportSettings importSettings()
    {
        using Target = ImportSettings::Target;
        return {importPath, ImportSettings::Split::Commas, 0, {Target::Group, Target::Name, Target::Amount}};
    }
    void import() const
    {
        const QScopedValueRollback<decltype(basBrisk::ReadOtherData)> dialog(basBrisk::ReadOtherData, importSettings);
        menus().mnuDataRead.click();
    }
};
