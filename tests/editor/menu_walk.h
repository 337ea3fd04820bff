// Walks the menus of the document window, so that a test of all commands tries the next one, too.
#pragma once

#include "estimator.h"
#include "options.h"

#include "document/documents.h"
#include "printing/frmEstPrint.h"
#include "settings/exchange/frmData.h"
#include "shell/config/printers.h"
#include "shell/dialogs/frmInput.h"

struct MenuWalk : Estimator {
    using enum DocumentKind;

    // Where somebody is when he gives a command.
    struct Place {
        const char *name;
        int panel, row, col; // on the cover: its field
        int selected;        // so many lines from there on
    };
    static constexpr int all = 99;
    static inline const Place places[] = {{"", 0, rowOf(3), Price, 0},
                                          {" with quantities selected", 0, rowOf(1), Quantity, all},
                                          {" with costs selected", 0, rowOf(1, Side::Cost), Price, all},
                                          {" on the cover", coverPanel, 0, Cover::Site, 0}};
    static inline const Place lines[] = {{" with two lines selected", 0, rowOf(3), Price, 2},
                                         {" on an empty last line", 0, rowOf(all), Price, 0}};

    QString read;  // in the windows that a command has opened
    int boxes = 0; // that it left for him to fill in
    const YesMan clerk{[this](Form &form) {
        if (auto *rate = dynamic_cast<frmRate *>(&form))
            rate->optPlay[frmRate::Multiply].setValue(true);
        if (auto *box = dynamic_cast<frmInput *>(&form);
            box && box->txtInput.text().isEmpty() && !box->txtInput.passwordChar())
            box->txtInput.setText(++boxes == 1 ? "1" : "7"); // Names in several sheets have a 1.
        const bool stays = &form == window.get() || &form == list.get() || dynamic_cast<const frmData *>(&form);
        if (!stays)
            read += readIn(form);
        return stays;
    }};
    std::optional<User<frmData>> sender;
    const QScopedValueRollback<basBrisk::Factory> print{basBrisk::NewPrintDialog,
                                                        [] { return the<frmEstPrint>().shared_from_this(); }};
    const QScopedValueRollback<basBrisk::Factory> transfer{basBrisk::NewTransferDialog, [this] {
                                                               sender.emplace([](frmData &dialog) {
                                                                   dialog.cmbFileName[0].setText("C:\\sent");
                                                                   dialog.cmdSend.press();
                                                                   dialog.cmdEsc.press();
                                                               });
                                                               return std::make_shared<frmData>();
                                                           }};
    const QScopedValueRollback<basBrisk::Factory> format{
        basBrisk::NewFormatDialog, [] {
            return std::make_shared<AnsweredFormat>(
                [](FormatSettings &settings) { settings.sheetDecimals.estimate = "002"; });
        }};
    const QScopedValueRollback<decltype(basBrisk::ReadOtherData)> records{basBrisk::ReadOtherData, importSettings};
    const QScopedValueRollback<decltype(basBrisk::NewPickForm)> picker{basBrisk::NewPickForm,
                                                                       [this](basBrisk::List) { return list; }};

    MenuWalk()
    {
        services.PrinterName = "PDF";
        basQuillon::SetPdfFileName("C:\\EST\\out.pdf");
        File::replace(importPath, "1,in,100\r\n");
        paste("merged//個/1/100|");
        reopen();
    }

    Money cost = 98765;

    // Each command finds something to do in the third line's price.
    void begin()
    {
        window->closeUnsaved();
        create(++number, kind).menus.mnuItem.click();
        window->cover.Face(Cover::IssueDate, "2024/04/01");
        window->cover.Face(Cover::Site, "100");
        company.RateTable = {Money(50), "   "};
        paste("1//個/1/100|2//式|3//本/3/|4//〃/4.5/100.5|5//個/=RL(-2,3)/=RL(-1,5)*1.5|6|"
              "lump sum//式/1/200.5|fee//％/8.5/=RL(1,5)+RL(4,5)|all//％/2.5/=TOTAL(0)|");
        goTo(rowOf(2), Name);
        keys("Ctrl+D");
        paste("below 1//個/2/100|");
        menus().mnuItem.click();
        goTo(rowOf(6), Name);
        keys("Ctrl+Y");
        goTo(rowOf(4), Name);
        menus().mnuLineCopy.click();
        goTo(rowOf(1), Specification);
        keys("'s' Enter");
        goTo(rowOf(1), Note);
        keys("'x' Enter");
        sheet().peace(1, Side::Cost, 1);
        sheet().price(1, Side::Cost, cost);
        Clipboard::setText("a\tb\r\n");
        EXPECT_EQ(document().Account(), Recalculation::Consistent);
        window->panels.DetailAllDisp();
        goTo(rowOf(3), Price);
        menus().mnuView.click(); // lists what the menus offer
        begun = content();
    }

    // The quickest way back to what begin() has made.
    void beginAgain()
    {
        if (content() != begun && document().history.canUndo())
            keys("Ctrl+Z");
        if (content() != begun)
            begin();
    }

    // Whoever has changed something may take that back.
    bool isWayBack() const
    {
        const EstimateMenus &all = menus();
        const MenuItem *const item = &command();
        return item == &all.edit.mnuUndo || item == &all.edit.mnuRedo || item == &all.mnuRev || item == &all.mnuPoprev;
    }

    MenuItem &command() const { return *commandsOf(*window)[at]; } // The window may be another one by now.

    std::string here() const
    {
        const QString name = command().name() + ' ' + command().caption();
        return (name + place->name + (kind == Bill ? " in a bill" : "")).toStdString();
    }
    void forEachCommand(const std::function<void()> &act, std::span<const Place> from = places)
    {
        for (const Place &each : from)
            for (at = 0; at < commandsOf(*window).size(); ++at) {
                place = &each;
                SCOPED_TRACE(here());
                act();
            }
    }
    void show(int id, int part) const
    {
        ASSERT_TRUE(window->editors.commit());
        window->panels.show(0, id, part);
        window->panels.makeCurrent(0);
        window->editors.resume();
    }
    bool give() // False: it is grey.
    {
        boxes = 0;
        if (place->panel == coverPanel) {
            menus().mnuFace.click();
            window->cover.txtFace[place->col].setFocus();
        }
        else {
            show(sheetInFront, partInFront);
            if (const bool isOnCost = sideOf(place->row) == Side::Cost; isOnCost != window->panels.view().gk)
                window->panels.showCosts(window->panels.current(), isOnCost);
            const int last = sheet().numEnd();
            goTo(std::min(place->row, rowOf(last, sideOf(place->row))), place->col);
            if (RowToLine(place->row) > last)
                keys("Down");
            if (const int first = RowToLine(place->row); place->selected)
                window->panels.select(first, std::min(first + place->selected - 1, last));
        }
        return choose(command());
    }

    template<class Read> auto whileClosed(const Read &read) const // the cell that is open
    {
        EXPECT_TRUE(window->editors.commit());
        const auto found = read();
        window->editors.resume();
        return found;
    }

    QString content() const
    {
        return whileClosed([this] {
            const QString withoutDate = listed(document()).section(u'\n', 1); // Its text is the window's.
            return document().cover.issueDate.toString(Qt::ISODate) + u'\n' + withoutDate;
        });
    }

    // What stands beside the documents, their backups and the settings.
    using Files = QMap<QString, QByteArray>;
    Files left() const
    {
        Files files;
        for (QDirIterator each(home.path(), QDir::Files, QDirIterator::Subdirectories); each.hasNext();)
            if (const QString path = each.next();
                !path.endsWith(".mit") && (!path.endsWith(".dt") || path.endsWith("Store.dt")))
                if (QFile file(path); file.open(QFile::ReadOnly))
                    files[path] = file.readAll();
        return files;
    }
    static QStringList changed(const Files &before, const Files &after)
    {
        QStringList paths;
        for (const auto &[path, bytes] : after.asKeyValueRange())
            if (before.value(path) != bytes)
                paths += path;
        return paths;
    }

    DocumentKind kind = Estimate;
    int number = 1;
    QString begun;
    int sheetInFront = 0, partInFront = 0;
    size_t at = 0;
    const Place *place = places;
};
