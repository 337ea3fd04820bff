#include "printer_panel.h"

#include "font_box.h"

#include "settings/window/settings_frame.h"

#include "document/formats/first_choice.h"
#include "document/formats/format_file.h"
#include "shell/config/printers.h"
#include "shell/core/look.h"
#include "shell/core/services.h"
#include "shell/members/members.h"

#include "platform/forms/screen.h"
#include "platform/values/value.h"

#include <QScopedValueRollback>

using namespace basEstimate;
using namespace basQuillon;

namespace {

enum FontBox { TextFont, NumberFont };
constexpr DocumentKind kinds[] = {DocumentKind::Estimate, DocumentKind::Bill};

QStringList itemsOf(const ComboBox &box)
{
    QStringList items;
    for (int i = 0; i < box.count(); ++i)
        items.append(box.item(i));
    return items;
}

// A font that is not installed under its own name is looked for inside the longer names.
void listFonts(ComboBox &box, const QString &wanted)
{
    box.clear();
    box.addAll(Font::names());
    const QStringList sorted = itemsOf(box);
    const QString nearest = sorted.contains(wanted) ? wanted : sorted.filter(wanted).value(0);
    box.setListIndex(int(sorted.indexOf(nearest)));
}

}

PrinterPanel::PrinterPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnPrinterChg, "pnlPrinter", {" [プリンタ設定]", 41060})
{
    cmbPrinterName.on.click = {this, &PrinterPanel::cmbPrinterName_Click};
    cmbPrinterName.on.gotFocus = {this, &PrinterPanel::showPdfMark};
    chkPDF.on.click = {this, &PrinterPanel::chkPDF_Click};
    txtPrintFontSize.selectAllOnFocus();
    PrinterOk.on.click = {this, &PrinterPanel::PrinterOk_Click};
    PrinterEsc.on.click = [this] { cancel(); };
}

// A label's access key leads to the control behind it in the tab order.
void PrinterPanel::onLoad()
{
    lblNumberFont.setTabIndex(cmbPrinterFont[NumberFont].tabIndex());
    lblBillForm.setTabIndex(cmbFirstForm[int(DocumentKind::Bill)].tabIndex());
    cmbStandard.addAll({"A4", "B5"});
}

bool PrinterPanel::mayOpen()
{
    if (ChergeProtect("プリンタ", Right::PrinterSettings) == Access::Refused)
        return false;
    QStringList names = [] {
        const BusyPointer busy;
        return Printer::installed();
    }();
    // One that is switched off stays chosen, or a change of the font would send all papers to another one.
    if (!services.PrinterName.isEmpty() && !names.contains(services.PrinterName, Qt::CaseInsensitive))
        names += services.PrinterName;
    cmbPrinterName.clear();
    cmbPrinterName.addAll(names);
    return true;
}

void PrinterPanel::onOpen()
{
    window.defaultButton = &PrinterOk;
    window.cancelButton = &PrinterEsc;
    window.keyPreview = false;
    cmbPrinterName.setListIndex(-1);
    cmbPrinterName.setText(services.PrinterName);
    if (cmbPrinterName.listIndex() < 0)
        cmbPrinterName.setListIndex(0);
    txtPrintFontSize.setText(generalText(look.EstFont.size));
    const bool mayChange = ChergeProtect(Right::ChangePrinter) == Access::Allowed;
    showFirstForms();
    for (Control *field : std::initializer_list<Control *>{&cmbPrinterName, &txtPrintFontSize, &cmbStandard})
        field->setEnabled(mayChange);
    for (Array<ComboBox> *boxes : {&cmbPrinterFont, &cmbFirstForm})
        for (ComboBox &box : boxes->each())
            box.setEnabled(mayChange);
    PrinterOk.setFocus();
}

void PrinterPanel::onClose()
{
    window.keyPreview = true;
}

void PrinterPanel::cmbPrinterName_Click()
{
    if (cmbPrinterName.listIndex() < 0)
        return;
    PrinterSelect(cmbPrinterName.text());
    listFonts(cmbPrinterFont[TextFont], look.EstFont.name);
    listFonts(cmbPrinterFont[NumberFont], look.PrintFont.name);
    showPdfMark();
}

// Only one printer makes PDF files, whatever name an older installation has stored for it.
void PrinterPanel::showPdfMark()
{
    const QScopedValueRollback filling(showing, true);
    const bool makesPdf = Printer{.name = cmbPrinterName.text()}.isPdf();
    chkPDF.setEnabled(makesPdf);
    chkPDF.setValue(makesPdf && !services.PdfPrinter.isEmpty());
}

void PrinterPanel::chkPDF_Click()
{
    if (showing)
        return;
    services.isPdfSettled = true;
    if (!chkPDF.value())
        return services.PdfPrinter.clear();
    const QString question = "見積請求書のPDFファイルのメール送信をするときには\r\n"
                             "このチェックをつける必要があります\r\n"
                             "設定しますか";
    if (askYesNo(question, Msg::Exclamation, "PDFファイルの指定"))
        services.PdfPrinter = cmbPrinterName.text();
    showPdfMark();
}

void PrinterPanel::showFirstForms()
{
    cmbStandard.setListIndex(firstStandard());
    for (const DocumentKind kind : kinds) {
        ComboBox &box = cmbFirstForm[int(kind)];
        pfLoad(formatFilePath(kind), box, kind);
        shownForm[int(kind)] = firstFormat(kind) < box.count() ? firstFormat(kind) : 0;
        box.setListIndex(shownForm[int(kind)]);
    }
}

void PrinterPanel::PrinterOk_Click()
{
    if (ChergeProtect(Right::ChangePrinter) == Access::Refused)
        return close();
    if (namesNoFont(cmbPrinterFont[TextFont], look.EstFont.name) ||
        namesNoFont(cmbPrinterFont[NumberFont], look.PrintFont.name))
        return;
    makeFirstStandard(cmbStandard.listIndex());
    for (const DocumentKind kind : kinds) // A format that is out of reach just now stays the first choice.
        if (const int chosen = cmbFirstForm[int(kind)].listIndex(); chosen != shownForm[int(kind)])
            makeFirst(kind, chosen);
    services.PrinterName = cmbPrinterName.text();
    PrinterSelect();
    if (const double size = leadingNumber(txtPrintFontSize.text()); size > 0)
        look.EstFont.size = look.PrintFont.size = size;
    for (const auto &[box, font] : {std::pair{TextFont, &look.EstFont}, {NumberFont, &look.PrintFont}})
        if (const QString name = cmbPrinterFont[box].text(); !name.isEmpty())
            font->name = name;
    close();
}
