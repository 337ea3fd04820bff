#include "frmEstPrint.h"

#include "printing/estimate/estimate_layout.h"
#include "shell/config/printers.h"
#include "shell/text/number_format.h"

#include <QScopedValueRollback>

using namespace basQuillon;

bool frmEstPrint::ask(PrintChoice &chosen)
{
    if (atWork) // Another document's run lets events through.
        return false;
    const QScopedValueRollback working(atWork, true);
    delivery.reset();
    printout.reset();
    const bool firstPass = std::exchange(chosen.firstPass, false) || !isLoaded();
    asked = chosen;
    if (firstPass && !prepare())
        return false;

    do {
        doPrint = false;
        mail.reset();
        showModal();
        if (!doPrint)
            return false;
        if (chkMail.value())
            mail = PrintMail::ask(father(), printed(*asked.document), printOptions(), txtMail.text());
    } while (chkMail.value() && !mail);

    tellChoice(chosen);
    chkAccount.setValue(false);
    return true;
}

bool frmEstPrint::prepare()
try {
    const OnError rule{[](int error) {
        if (error != Err::PrinterFault)
            return Answer::Report;
        msgBox("ﾌﾟﾘﾝﾀの状態が不良です。ﾌﾟﾘﾝﾀ設定を確認してください", Msg::Exclamation, "印刷");
        return Answer::Leave;
    }};
    if (fpreviewCheck() == PrintCheck::Refused)
        return false;
    Form_Set();
    return true;
}
catch (const Leave &) {
    return false;
}

void frmEstPrint::tellChoice(PrintChoice &chosen)
{
    const auto needs = [&](const QString &feature, Right::Path (*right)(Right::Kind)) {
        chosen.feature = feature;
        chosen.right = right(rightsKind());
    };
    const QString &estTitle = asked.document->flags.estTitle;
    if (chkBuibetu.value() && chkGenkaPrint.value())
        needs("部位別原価印刷", Right::PrintPartCosts);
    else if (chkBuibetu.value())
        needs("部位別印刷", Right::PrintParts);
    else if (costMode() == CostMode::None)
        needs(estTitle + "印刷", Right::Print);
    else if (costMode() == CostMode::CostOnly)
        needs(estTitle + "原価印刷", Right::PrintCosts);
    else
        needs("原価対照印刷", Right::PrintComparison);
    if (chkGenkaPrint.value() && !chkBuibetu.value())
        chosenCosts = costMode();
    chosen.recalculate = chkAccount.value();
    chosen.preview = chkPreview.value();
    chosen.isForCustomer = isForCustomer();
}

PrintedDocument frmEstPrint::printed(clsEstimate &document) const
{
    return {document, asked.wk, asked.book, asked.EstNum, asked.SEE, asked.DetailTitle};
}

CostMode frmEstPrint::costMode() const
{
    if (!chkGenkaPrint.value())
        return CostMode::None;
    return opEstCost.value() ? CostMode::SideBySide : optDoubleLine.value() ? CostMode::TwoRows : CostMode::CostOnly;
}

PrintOptions frmEstPrint::printOptions()
{
    return {.cover = chkFace.value(),
            .breakdown = chkItem.value(),
            .details = chkDetail.value(),
            .firstSheet = chkAllPrint.value() ? QString() : txtSpecItem[0].text(),
            .lastSheet = chkAllPrint.value() ? QString() : txtSpecItem[1].text(),
            .firstDetailPage = ToInteger(page.text()),
            .pagePerItem = chkNextPage.value(),
            .rowPitch = int(leadingNumber(cmbLineHeight.text())),
            .rules = chkLinePrint.value(),
            .skipZeroQuantities = chkQuantityZeroOff.value(),
            .thisTime = chkThisTime.value(),
            .userFormat = !isStandard(),
            .honorific = cmbPolite.text(),
            .blank = cmbNumB.enabled() ? BlankFigures(std::max(0, cmbNumB.listIndex())) : BlankFigures::None,
            .costs = costMode(),
            .language = Language(std::max(0, cmbEnglish.listIndex()))};
}

PartOptions frmEstPrint::partOptions() const
{
    return {.head = txtBuitop.text(),
            .depth = ToInteger(txtBuiDepth.text()),
            .figures = optBuiAmount.value() ? PartFigures::Amounts : PartFigures::Quantities,
            .side = chkGenkaPrint.value() ? Side::Cost : Side::Estimate,
            .fitsPaper = chkBuiAdjust.value()};
}

Printer frmEstPrint::chosenPrinter() const
{
    Printer chosen = printerCalled(mail ? Printer::pdfName : printer);
    chosen.paper = paperSize(cmbPaperSize.text());
    chosen.landscape = cmbOrient.listIndex() != 1;
    if (chkMonoColor.value())
        chosen.color = false;
    chosen.bin = BinNumber(intBin);
    chosen.copies = std::max(1, ToInteger(txtTime.text()));
    return chosen;
}

bool frmEstPrint::record(clsEstimate &document)
{
    const QScopedValueRollback working(atWork, true);
    const BusyPointer busy;
    document.SetTmpfont(dspFontName, dspFontSize);
    delivery.emplace(chkPreview.value() ? Output::Preview : Output::Paper);
    const auto progress = [&](const QString &text) { return delivery->progress(caption(), text); };
    printout = chkBuibetu.value()
                   ? BuiPrint(printed(document), chosenFormat(), partOptions(), chosenPrinter())
                   : PrintOut(printed(document), chosenFormat(), printOptions(), chosenPrinter(), progress);
    if (printout && printout->pages.isEmpty()) {
        printout.reset();
        msgBox("印刷する頁がありません", Msg::Exclamation, caption());
    }
    if (!printout)
        delivery.reset();
    return printout.has_value();
}

PrintDialog::Outcome frmEstPrint::deliver()
{
    if (!printout)
        return Outcome::Kept;
    const QScopedValueRollback working(atWork, true);
    const auto outcome = mail ? mail->send(*delivery, *printout) : delivery->deliver(*printout);
    delivery.reset();
    printout.reset();
    if (mail && outcome == Delivery::Outcome::Stopped)
        return Outcome::Unsent;
    return outcome == Delivery::Outcome::Printed && isForCustomer() ? Outcome::GivenOut : Outcome::Kept;
}
