#include "options.h"
#include "print_room.h"
#include "print_server.h"
#include "user.h"

#include "printing/dialogs/frmFont.h"
#include "printing/dialogs/frmPrinter.h"
#include "printing/dialogs/frmPrinterSetup.h"

#include "platform/forms/waits.h"

using testing::ElementsAre;

namespace {

struct PrinterDialog : PrintRoom {
    bool ask(const std::function<void(frmPrinter &)> &act)
    {
        const User<frmPrinter> user(act);
        return frmPrinter::setPrinter(name, bin, copies);
    }

    PrintServer server;
    QString name = "off";
    int bin = 258;
    int copies = 3;
};

struct FontDialog : PrintRoom {
    bool ask(const std::function<void(frmFont &)> &act)
    {
        const User<frmFont> user(act);
        return frmFont::FontDialog(spec, "");
    }

    FontSpec spec{
        .name = "標準明朝", .size = 10.5, .underline = FontSpec::Underline::Double, .color = 0xC0C0C0, .ratio = 2};
};

}

TEST_F(PrinterDialog, KeepsTheTrayThatItWasGiven)
{
    EXPECT_TRUE(ask([](frmPrinter &window) { press(window, "Return"); }));
    EXPECT_EQ(name, "Office");
    EXPECT_EQ(bin, 258);
    EXPECT_EQ(copies, 3);
}

TEST_F(PrinterDialog, FallsBackOnTheAutomaticSourceOfTheConfiguredPrinter)
{
    services.PrinterName = "Office";
    name.clear();
    bin = 99;
    EXPECT_TRUE(ask([](frmPrinter &window) {
        EXPECT_EQ(window.cmbCasset.count(), 4);
        window.txtCount.setText("x");
        window.cmdPrinter.press();
        window.cmdOk.press();
    }));
    EXPECT_THAT(messages, ElementsAre("このプリンタは設定できません"));
    EXPECT_EQ(name, "設定プリンタ");
    EXPECT_EQ(bin, PaperBin::automatic);
    EXPECT_EQ(copies, 1);
}

TEST_F(PrinterDialog, DetailsStayWithTheirPrinter)
{
    copies = 0;
    const User<frmPrinterSetup> details([](frmPrinterSetup &window) {
        EXPECT_FALSE(window.cmbColor.enabled() && window.cmbColor.listIndex() > 0);
        window.cmbSides.setText("片面");
        window.cmdOk.press();
    });
    EXPECT_FALSE(ask([](frmPrinter &window) {
        EXPECT_FALSE(window.txtCount.enabled());
        window.cmdPrinter.press();
        window.cmbCasset.setListIndex(0);
        window.unload(CloseBy::ControlMenu);
    }));
    EXPECT_EQ(bin, 258);
    EXPECT_EQ(basQuillon::printerCalled("office").bothSides, false);
    EXPECT_EQ(basQuillon::printerCalled("office").color, std::nullopt);
    EXPECT_EQ(basQuillon::printerCalled(PrintServer::copier).bothSides, std::nullopt);
}

TEST_F(FontDialog, KeepsWhatItsListsDoNotHold)
{
    const FontSpec before = spec;
    EXPECT_TRUE(ask([](frmFont &window) {
        EXPECT_EQ(window.cmbColor.text(), "C0C0C0");
        EXPECT_EQ(window.txtFontWidth.text(), "横倍");
        EXPECT_EQ(window.pctSample.shownPage().texts().value(0).font.wide, 2);
        press(window, "Return");
    }));
    EXPECT_EQ(spec, before);
}

TEST_F(FontDialog, TakesWhatWasChosen)
{
    EXPECT_TRUE(ask([](frmFont &window) {
        window.cmbColor.setListIndex(3);
        window.chkBold.setValue(true);
        window.txtFontWidth.setText("縦倍");
        window.txtFontWidth.setFocus();
        press(window, "Return");
        EXPECT_EQ(window.pctSample.shownPage().texts().value(0).font.tall, 2);
        doEvents();
        press(window, "Tab");
        doEvents();
        press(window, "Return");
    }));
    EXPECT_EQ(spec.color, 0x008000u);
    EXPECT_TRUE(spec.bold);
    EXPECT_EQ(spec.ratio, 100);
}

TEST_F(PrinterDialog, HasNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    OfferingDialog{.type = typeid(frmPrinter),
                   .begin = [this] { name = PrintServer::office, bin = PaperBin::automatic, copies = 3; },
                   .open = [this] { frmPrinter::setPrinter(name, bin, copies); },
                   .left = [this] { return QString("%1 %2 %3").arg(name).arg(bin).arg(copies); }}
        .tryEach();
}

TEST_F(PrinterDialog, HasNoDetailWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    const auto shown = [](std::optional<bool> choice) { return !choice ? " as set" : *choice ? " yes" : " no"; };
    Printer edited;
    OfferingDialog details{.type = typeid(frmPrinterSetup),
                           .begin = [&] { edited = {.name = name}; },
                           .open = [&] { frmPrinterSetup::edit(edited); },
                           .left = [&] { return QString(shown(edited.bothSides)) + shown(edited.color); }};
    for (const QString &each : {PrintServer::office, Printer::pdfName}) {
        name = each;
        details.tryEach();
    }
}

TEST_F(FontDialog, HasNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    const FontSpec before = spec;
    QList<FontSpec> seen;
    OfferingDialog{.type = typeid(frmFont),
                   .begin = [&] { spec = before; },
                   .open = [&] { frmFont::FontDialog(spec, ""); },
                   .left =
                       [&] {
                           if (!seen.contains(spec))
                               seen += spec;
                           return QString::number(seen.indexOf(spec));
                       }}
        .tryEach();
}
