// What holds for every option of the dialogs that work on a document, and so for the next one.
#include "estimator.h"
#include "names.h"
#include "options.h"
#include "pdf.h"

#include "document/documents.h"
#include "printing/dialogs/frmEstFormat.h"
#include "printing/frmEstPrint.h"
#include "settings/exchange/frmData.h"
#include "shell/config/printers.h"

namespace {

struct Dialogs : Estimator, testing::WithParamInterface<OfferingDialog (*)(Dialogs &)> {
    const QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
    const QScopedValueRollback<basBrisk::Factory> print{basBrisk::NewPrintDialog,
                                                        [] { return the<frmEstPrint>().shared_from_this(); }};
    const QScopedValueRollback<basBrisk::Factory> format{basBrisk::NewFormatDialog,
                                                         [] { return std::make_shared<frmEstFormat>(); }};
    const QScopedValueRollback<basBrisk::Factory> transfer{basBrisk::NewTransferDialog,
                                                           [] { return std::make_shared<frmData>(); }};
    static constexpr const char *cost = "98765";
    static inline const QString sent = "C:\\sent.txt";

    void begin()
    {
        window->closeUnsaved();
        for (const QString &path : filesIn(home))
            QFile::remove(path);
        basQuillon::beginSettings(basQuillon::MemberFileName());
        company.RateTable = {Money(50), "   "};
        services.PrinterName = "PDF";
        basQuillon::SetPdfFileName("C:\\EST\\out.pdf");
        create(2).menus.mnuItem.click();
        document().cover.Face[Cover::Name] = awkwardName;
        document().cover.Face[Cover::Customer] = awkwardName + "株式会社";
        paste("1//個/3/101.37|2//式|3//本/3/107.82|4//本//107.82|");
        goTo(rowOf(2), Name);
        keys("Ctrl+D");
        paste("below//個/2/100|");
        menus().mnuItem.click();
        sheet().peace(3, Side::Cost, 1);
        sheet().price(3, Side::Cost, Money(QString(cost).toInt()));
        document().Account();
        goTo(rowOf(3), Price);
        told.clear();
    }

    void addLine() const
    {
        goTo(rowOf(5), Name);
        keys("'5' Enter");
        ASSERT_TRUE(window->editors.commit());
    }

    void addParts() const
    {
        document().flags.mEnglish = true;
        document().layout.ColFore.estimate = 0xFF;
        sheet().Name(1, Side::Cost, "one");
        addLine();
        sheet().LBui(5, PartMark::Head);
        goTo(rowOf(5), Name);
        keys("Ctrl+D '1f' Down '2f' Down '3f' Up Up Ctrl+D");
        paste("a//個/2/100|");
        menus().mnuItem.click();
    }

    void addSums() const
    {
        fill(sheet(), 6, "別途", 2, 500);
        sheet().UnCalcLine(6, 4); // in no sum
        fill(sheet(), 7, "諸経費", 8, 1000);
        sheet().Unit(7, Side::Estimate, "％");
        sheet().Name(8, Side::Estimate, "小計");
        sheet().MidleTotal(8, 1);
        document().Account();
    }

    // The total, and what each line has and says of it.
    static QString reckoned(const clsEstimate &document)
    {
        QStringList lines{generalText(document.Total(Side::Estimate))};
        for (int id = 0; id <= document.UboundEstm(); ++id)
            for (int line = 1; line <= document.estm(id).numEnd(); ++line) {
                const clsEstData &sheet = document.estm(id);
                lines += sheet.Position() + u'.' + QString::number(line) + u' ' +
                         clsEstData::marksIn(sheet.Note(line, Side::Cost));
                for (int part = 0; part <= sheet.Bnum; ++part)
                    lines.last() += u' ' + sheet.Data(line, {DataColumn::Amount, part}, Side::Estimate).text() + u' ' +
                                    generalText(sheet.MidleAmount(line, Side::Estimate, part));
            }
        lines.sort();
        return lines.join(u'\n');
    }

    void expectSoundSums()
    {
        EXPECT_EQ(document().Account(), Recalculation::Consistent) << "Lines that are made from others did not follow.";
        if (!File::exists(sent))
            return;
        const QString here = reckoned(document());
        window->closeUnsaved();
        create(3);
        File file = File::binary(sent, File::Read);
        EXPECT_TRUE(window->DataInput(file));
        EXPECT_EQ(difference(reckoned(document()), here), "") << "The receiver reckons otherwise.";
    }

    QString left() const
    {
        menus().mnuSave.click();
        return contentsOf(filesIn(home));
    }
};

OfferingDialog rateDialog(Dialogs &desk)
{
    return {.type = typeid(frmRate),
            .begin =
                [&] {
                    desk.begin();
                    desk.goTo(rowOf(5), Dialogs::Name);
                    desk.paste("fee//％/10/=RL(1,5)+RL(3,5)|");
                    desk.goTo(rowOf(3), Dialogs::Price);
                },
            .open = [&] { desk.menus().mnuChergeSet.click(); },
            .left = [&] { return desk.left(); },
            .prepare =
                [](Form &dialog) {
                    auto &form = dynamic_cast<frmRate &>(dialog);
                    form.optPlay[frmRate::Multiply].setValue(true);
                    form.txtDegit.setText("1");
                }};
}

OfferingDialog formatDialog(Dialogs &desk)
{
    return {.type = typeid(frmEstFormat),
            .begin =
                [&] {
                    desk.begin();
                    desk.goTo(rowOf(2), Dialogs::Name);
                    desk.keys("Ctrl+D");
                },
            .open = [&] { desk.menus().mnuFormat.click(); },
            .left = [&] { return desk.left(); },
            .idle = {"chkParts", "chkColFix[1]"}}; // The second only shows what the first says.
}

OfferingDialog formatOfEmptySheet(Dialogs &desk) // It can still get parts.
{
    OfferingDialog dialog = formatDialog(desk);
    dialog.begin = [&] {
        desk.begin();
        desk.addLine();
        desk.goTo(rowOf(5), Dialogs::Name);
        desk.keys("Ctrl+D");
    };
    dialog.idle = {"chkColFix[1]", "chkInterLock", "optBeta", "optNoprint"};
    return dialog;
}

OfferingDialog printDialog(Dialogs &desk)
{
    return {.type = typeid(frmEstPrint),
            .begin =
                [&] {
                    desk.begin();
                    desk.addParts();
                },
            .open = [&] { desk.menus().mnuPrint.click(); },
            .left = [&] { return desk.left(); },
            // There is no mail server, "PDF" has one tray, 自動 means 御中, and the others are for other editions.
            .idle = {"chkMail", "cmbPaperFeed", "cmbPolite=2", "optOrder", "chkFloorOrder"},
            .prepare =
                [](Form &dialog) {
                    auto &form = dynamic_cast<frmEstPrint &>(dialog);
                    form.cmdExpand.press();
                    form.txtBuitop.setText("5");
                    form.txtSpecItem[0].setText("5");
                    form.dspFontName = look.EstFont.name;
                    form.dspFontSize = 19; // The table of the parts is wider than the paper.
                }};
}

OfferingDialog transferDialog(Dialogs &desk)
{
    return {.type = typeid(frmData),
            .begin =
                [&] {
                    desk.begin();
                    desk.addParts();
                    desk.addSums();
                },
            .open = [&] { desk.menus().mnuDataWrite.click(); },
            .left = [&] { return desk.left(); },
            .idle = {"chkPriceCut", "cmbFileName[1]", "chkOverWrite", "chkProcReject"}, // Only the list receives.
            .prepare = [](Form &dialog) { dynamic_cast<frmData &>(dialog).cmbFileName[0].setText(Dialogs::sent); },
            .accept = [](Form &dialog) { dynamic_cast<frmData &>(dialog).cmdSend.press(); }};
}

}

TEST_P(Dialogs, HaveNoOptionThatIsIdleOrStaysAfterCancelOrGivesCostsAway)
{
    OfferingDialog dialog = GetParam()(*this);
    deny(Right::ShowCosts(DocumentKind::Estimate));
    dialog.tryEach([this] {
        EXPECT_EQ(document().Total(Side::Cost), Money(QString(cost).toInt()));
        QString seen = told.join(u' ');
        if (File::exists("C:\\EST\\out.pdf"))
            seen += outputOf("pdftotext", {home.path() + "/drives/c/EST/out.pdf", "-"});
        if (File::exists(sent))
            seen += File::content(sent);
        EXPECT_FALSE(seen.remove(u',').contains(cost)) << "It gives costs away.";
        expectSoundSums();
    });
    signIn(1); // He has all rights.
    dialog.tryEach([this] { expectSoundSums(); });
}

INSTANTIATE_TEST_SUITE_P(All, Dialogs,
                         testing::Values(rateDialog, formatDialog, formatOfEmptySheet, printDialog, transferDialog));
