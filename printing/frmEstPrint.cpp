#include "frmEstPrint.h"

#include "document/formats/first_choice.h"
#include "printing/dialogs/paper_sources.h"
#include "shell/config/data_server.h"
#include "shell/config/printers.h"
#include "shell/config/ready_printer.h"
#include "shell/core/build.h"
#include "shell/core/input_seam.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/members/members.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/windows/screen_font.h"

#include <QScopedValueRollback>

using namespace basEstimate;
using namespace basQuillon;

static const QStringList papers{"A4", "B5", "A3", "B4"}; // The standard forms have the first two.

static void fill(ComboBox &list, const QStringList &entries, int index = 0)
{
    list.clear();
    list.addAll(entries);
    list.setListIndex(std::clamp(index, 0, list.count() - 1));
}

static void enable(std::initializer_list<Control *> controls, bool enabled)
{
    for (Control *control : controls)
        control->setEnabled(enabled);
}

frmEstPrint::frmEstPrint() : Form("frmEstPrint", "印刷", 6720, 6750, Border::Dialog)
{
    wireChoices();
    wireBoxes();
    cmdOk.on.click = &frmEstPrint::cmdOk_Click;
    cmdEsc.on.click = &frmEstPrint::cmdEsc_Click;
    cmdPrinter.on.click = &frmEstPrint::cmdPrinter_Click;
    cmdFont.on.click = &frmEstPrint::cmdFont_Click;
    cmdExpand.on.click = [this] { expand(!fraPaper.visible()); };
}

void frmEstPrint::wireChoices()
{
    chkAllPrint.on.click = &frmEstPrint::chkAllPrint_Click;
    for (CheckBox *part : {&chkFace, &chkItem, &chkDetail})
        part->on.click = &frmEstPrint::enableControls;
    for (Control *cost : std::initializer_list<Control *>{&chkGenkaPrint, &opEstCost, &opCost, &optDoubleLine})
        cost->on.click = &frmEstPrint::costChosen;
    chkBuibetu.on.click = &frmEstPrint::chkBuibetu_Click;
    cmbFormPrint.on.click = &frmEstPrint::SetPrintForm;
    cmbPaperSize.on.click = &frmEstPrint::cmbPaperSize_Click;
    cmbPaperFeed.on.click = [this] {
        if (cmbPaperFeed.listIndex() < 0)
            return;
        intBin = cmbPaperFeed.data(cmbPaperFeed.listIndex());
        if (!filling)
            chosenBin = intBin;
    };
    fraOutput.on.mouseDown = [this](const Mouse &mouse) {
        if (!chkMail.enabled() && mouse.y > chkMail.top())
            showHelpAbout(txtMail.text()); // It holds the reason, and leads to what helps.
    };
    chkMail.on.click = [this] {
        showPrinterName();
        enableControls();
    };
}

void frmEstPrint::wireBoxes()
{
    for (TextBox *box : {&page, &txtTime, &txtBuiDepth})
        inputMethod->serve(*box, {.mode = FieldMode::Number});
    for (TextBox *box : {&txtBuitop, &txtMail})
        inputMethod->serve(*box, {.mode = FieldMode::Alphanumeric});
    inputMethod->serve(cmbPolite, {});
    txtSpecItem.on.gotFocus = [this](int index) { txtSpecItem[index].selectAll(); };
    txtLeft.on.change = [this] { marginChanged(&PrintFormat::LeftMargin, txtLeft); };
    txtTop.on.change = [this] { marginChanged(&PrintFormat::TopMargin, txtTop); };
}

void frmEstPrint::onLoad()
{
    refreshOffice();
    const QScopedValueRollback setting(filling, true);
    fill(cmbPolite, {"自動", "様", "御中", "殿", "なし"});
    fill(cmbNumB, {"しない", "数量", "単価", "金額", "全数"});
    fill(cmbLineHeight, {"5mm", "6mm", "7mm", "8mm"});
    fill(cmbOrient, {"横", "縦"});
    fill(cmbEnglish, {"日本語", "英語", "日本語/英語"});
    ApplyUserFont(*this);
    expand(false);
    centre();
}

void frmEstPrint::expand(bool wide)
{
    const Control &last = wide ? static_cast<Control &>(fraPaper) : cmdExpand;
    fraPaper.setVisible(wide);
    fraParts.setVisible(wide);
    cmdExpand.setCaption(wide ? "<<" : ">>");
    setInnerSize(last.left() + last.width() + cmdOk.left(), Twips(innerSize().height()));
    if (wide)
        bringOntoScreen();
}

void frmEstPrint::Form_Set()
{
    unload(); // What was chosen for another printout ends here.
    const auto may = [&](Right::Path (*right)(Right::Kind)) {
        return ChergeProtect(right(rightsKind())) == Access::Allowed;
    };
    const bool seesCosts = may(Right::ShowCosts); // Whoever may not would read them on the paper.
    allowed = {.costs = mayTakeCostsOut(rightsKind()),
               .comparison = seesCosts && may(Right::PrintComparison),
               .parts = may(Right::PrintParts),
               .partCosts = seesCosts && may(Right::PrintPartCosts)};
    {
        const QScopedValueRollback setting(filling, true);
        EstForm = formatFilePath(asked.wk);
        formats = pfLoad(EstForm, cmbFormPrint, asked.wk);
        pickedPrinter.reset();
        formBefore.reset();
        takeFont(asked.document->DialogFont);
        showDocument();
        preselectForm();
    }
    SetPrintForm();
}

void frmEstPrint::showDocument()
{
    const clsEstimate &document = *asked.document;
    const clsEstData &breakdown = document.estm(0);
    setCaption(document.flags.estTitle + " 印刷");
    if (asked.father)
        setIcon(asked.father->icon());
    EstName.setCaption(QString(document.cover.Face[Cover::Name]).replace("&", "&&"));
    chkThisTime.setCaption(asked.wk == DocumentKind::Estimate ? "今回見積金額(&Q)" : "今回請求金額(&Q)");
    cmbEnglish.setVisible(document.flags.mEnglish);
    cmbEnglish.setListIndex(0);

    endItem = QString::number(breakdown.numEnd());
    resetRange();
    const bool lacksBreakdown =
        document.ex == 0 && breakdown.numEnd() == 1 && breakdown.Name(1, Side::Estimate).isEmpty();
    chkAllPrint.setValue(!lacksBreakdown);
    chkItem.setValue(!lacksBreakdown);

    const QString obstacle = PrintMail::obstacle();
    chkMail.setEnabled(obstacle.isEmpty());
    const QString known = CustomText(document.cover.Face[Cover::CustomerNumber]);
    txtMail.setText(!obstacle.isEmpty() ? obstacle
                    : known.isEmpty()   ? PrintMail::unsentAddress(document.cover)
                                        : known);
}

void frmEstPrint::resetRange()
{
    for (CheckBox *part : {&chkFace, &chkItem, &chkDetail})
        part->setValue(1);
    txtSpecItem[0].setText("1");
    txtSpecItem[1].setText(endItem);
    page.setText("1");
}

void frmEstPrint::preselectForm()
{
    const int wanted = firstFormat(asked.wk);
    cmbFormPrint.setListIndex(wanted < cmbFormPrint.count() ? wanted : 0);
    standardForm = firstStandard();
}

// One that is missing from its file, or could not be read, gives way to the built-in standard form.
PrintFormat frmEstPrint::chosenFormat() const
{
    const PrintFormat format = formats.formats.value(uForm);
    return format.isEmpty() ? builtInFormat(standardForm, asked.wk) : format;
}

void frmEstPrint::SetPrintForm()
{
    if (filling)
        return;
    {
        const QScopedValueRollback setting(filling, true);
        FormPrint = std::max(0, cmbFormPrint.listIndex());
        uForm = isStandard() ? standardForm : FormPrint + 1;
        const PrintFormat format = chosenFormat();
        showPrinter(pickedPrinter.value_or(printerOf(format)));
        showPaper(format);
        chkLinePrint.setValue(format.RuleLines);
        cmbPolite.setText(format.Honorific.isEmpty() ? "自動" : format.Honorific);
        cmbLineHeight.setListIndex(std::clamp(format.LineHeight, 0, cmbLineHeight.count() - 1));
        txtTop.setText(generalText(format.TopMargin));
        txtLeft.setText(generalText(format.LeftMargin));
        chkThisTime.setValue(format.ThisTime || asksForPart());
        chkNextPage.setValue(format.PageBreakPerItem);
        chkMonoColor.setValue(format.NoColour);
        chkQuantityZeroOff.setValue(format.SkipZeroQuantity);
    }
    enableControls();
}

void frmEstPrint::showPaper(const PrintFormat &format)
{
    const bool parts = chkBuibetu.value();
    if (parts)
        fill(cmbPaperSize, papers);
    else if (isStandard())
        fill(cmbPaperSize, papers.first(2), standardForm);
    else
        fill(cmbPaperSize, papers, int(papers.indexOf(format.PaperSize)));
    cmbOrient.setListIndex(!parts && format.Portrait ? 1 : 0);
}

// A form may name one that this station lacks.
QString frmEstPrint::printerOf(const PrintFormat &format) const
{
    const bool isElsewhere = format.Printer != services.PrinterName && !Printer::find(format.Printer);
    return isElsewhere ? services.PrinterName : format.Printer;
}

void frmEstPrint::showPrinter(const QString &name)
{
    printer = name;
    showPrinterName();
    const QScopedValueRollback setting(filling, true);
    listPaperSources(cmbPaperFeed, name, chosenBin);
}

void frmEstPrint::showPrinterName()
{
    const QString shown = chkMail.value() ? Printer::pdfName : printer;
    lblPrinter.setCaption(Printer::find(shown) ? shown : shown + " (つながりません)");
}

void frmEstPrint::enableControls()
{
    if (filling)
        return;
    const bool parts = chkBuibetu.value();
    const bool some = !chkAllPrint.value();
    const bool sheets = !parts && (chkItem.value() || chkDetail.value());
    enable({&fraRange, &chkNextPage, &chkLinePrint, &chkThisTime, &cmbEnglish}, !parts);
    enable({&chkFace, &chkItem, &chkDetail}, some);
    enable({&txtSpecItem[0], &txtSpecItem[1], &lblSpecTo, &lblPage, &page, &lblPageFrom},
           some && !parts && chkDetail.value());
    enable({&lblPolite, &cmbPolite}, !parts && chkFace.value());
    enable({&lblNumB, &cmbNumB}, sheets);
    enable({&lblLineHeight, &cmbLineHeight}, sheets && isStandard());
    enable({&lblForm, &cmbFormPrint}, !parts && costMode() != CostMode::SideBySide);
    enable({&lblPaperSize, &cmbPaperSize}, parts || isStandard());
    enable({&lblOrient, &cmbOrient, &lblBuitop, &txtBuitop, &lblBuiDepth, &txtBuiDepth, &lblBuiLevels}, parts);
    enable({&fraBuiKind, &optBuiAmount, &optBuiNum, &chkBuiAdjust}, parts);
    chkBuibetu.setEnabled(allowed.parts && asked.document->ex > 0);
    txtMail.setEnabled(chkMail.value());
    cmdOk.setEnabled(parts || sheets || chkFace.value());
    enableCostControls();

    for (TextBox *box : {&txtSpecItem[0], &txtSpecItem[1], &page, &txtMail, &txtBuitop, &txtBuiDepth})
        box->setBackColor(box->enabled() ? SystemColor::Window : SystemColor::Face);
    if (asked.document->ex == 0)
        for (TextBox &box : txtSpecItem.each())
            box.setBackColor(0xC0C0C0);
}

void frmEstPrint::enableCostControls()
{
    const bool parts = chkBuibetu.value();
    const bool costs = chkGenkaPrint.value();
    chkGenkaPrint.setEnabled(parts ? allowed.partCosts : allowed.costs || allowed.comparison);
    enable({&opEstCost, &optDoubleLine}, costs && !parts && allowed.comparison);
    opCost.setEnabled(costs && (parts || allowed.costs));
}

void frmEstPrint::chkAllPrint_Click()
{
    if (chkAllPrint.value())
        resetRange();
    enableControls();
}

// The choice moves to a kind of cost print that this member may make.
void frmEstPrint::costChosen()
{
    if (filling)
        return;
    enableCostControls();
    if (!chkGenkaPrint.enabled())
        chkGenkaPrint.setValue(false);
    const auto holds = [](const OptionButton &option) { return option.value() && option.enabled(); };
    OptionButton &before = chosenCosts == CostMode::CostOnly  ? opCost
                           : chosenCosts == CostMode::TwoRows ? optDoubleLine
                                                              : opEstCost;
    if (chkGenkaPrint.value() && !holds(opEstCost) && !holds(opCost) && !holds(optDoubleLine))
        (before.enabled() ? before : opEstCost.enabled() ? opEstCost : opCost).setValue(true);
    adaptForm();
    enableControls();
}

// A comparison and the table of parts have only the standard form. The one chosen before them comes back.
void frmEstPrint::adaptForm()
{
    const int shown = cmbFormPrint.listIndex();
    int wanted = 0;
    if (chkBuibetu.value() || costMode() == CostMode::SideBySide)
        formBefore = formBefore.value_or(shown);
    else
        wanted = std::exchange(formBefore, std::nullopt).value_or(shown);
    if (wanted != shown)
        cmbFormPrint.setListIndex(wanted);
}

void frmEstPrint::chkBuibetu_Click()
{
    if (filling)
        return;
    cmbEnglish.setListIndex(0);
    if (!chkBuibetu.value() && chkGenkaPrint.value() && allowed.comparison)
        opEstCost.setValue(true);
    costChosen();
    SetPrintForm();
}

void frmEstPrint::cmbPaperSize_Click()
{
    if (filling || chkBuibetu.value() || !isStandard())
        return;
    const bool isOwnHeight = cmbLineHeight.listIndex() != chosenFormat().LineHeight;
    uForm = standardForm = std::max(0, cmbPaperSize.listIndex());
    const PrintFormat format = chosenFormat();
    chkLinePrint.setValue(format.RuleLines);
    if (!isOwnHeight)
        cmbLineHeight.setListIndex(std::clamp(format.LineHeight, 0, cmbLineHeight.count() - 1));
}

void frmEstPrint::marginChanged(Money PrintFormat::*margin, const TextBox &box)
{
    if (filling || uForm >= formats.formats.size())
        return;
    formats.formats[uForm].*margin = ToCurrency(box.text());
    editedMargins.emplace_back(uForm, margin);
}

void frmEstPrint::storeMargins()
{
    const auto edited = std::exchange(editedMargins, {});
    if (edited.empty() || !formats.whole)
        return;
    FormatSet stored = pfLoad(EstForm, asked.wk); // Another station may have changed them since.
    for (const auto &[form, margin] : edited)
        if (const PrintFormat &mine = formats.formats[form]; stored.formats.value(form).Name == mine.Name)
            stored.formats[form].*margin = mine.*margin;
    if (stored.whole)
        pfPut(EstForm, stored.formats);
}

void frmEstPrint::cmdPrinter_Click()
{
    QString name = printer;
    int bin = chosenBin, copies = 0; // They are chosen here, not there.
    if (!basBrisk::setPrinter(name, bin, copies))
        return;
    if (printerCalled(name).bins().size() > 1) // A PDF has no tray.
        chosenBin = bin;
    pickedPrinter = name == configuredPrinter ? services.PrinterName : name;
    showPrinter(*pickedPrinter);
    cmdOk.setFocus(); // Enter prints now.
}

void frmEstPrint::cmdFont_Click()
{
    const Font shown = dspFontName.isEmpty() ? Font(look.EstFont) : Font{dspFontName, dspFontSize, dspFontBold};
    if (const std::optional<Font> font = askFont(shown))
        takeFont(*font);
}

void frmEstPrint::takeFont(const Font &font)
{
    dspFontName = dspNumFont = font.name;
    dspFontSize = font.size;
    dspFontBold = font.bold;
}

// Where no stamps can be set, a form that asks for one could never be printed.
bool frmEstPrint::isApproved()
{
    const QString needed = chosenFormat().PrintEnable;
    const MemberRank best = asked.document->PermissionRank();
    const bool canBeStamped = members.NetWork && asked.document->ex > 0;
    if (needed.isEmpty() || (best.isKnown() ? best.isAtLeast(needed) : !canBeStamped))
        return true;
    msgBox("この印刷用紙は" + needed + "ﾗﾝｸ以上の承認が必要です");
    return false;
}

void frmEstPrint::cmdOk_Click()
{
    const bool prints = !chkPreview.value();
    if (prints && !isApproved())
        return;
    if (prints && !chkMail.value() && !canReach(printer))
        return cmdPrinter.setFocus();
    if (chkPreview.value())
        chkMail.setValue(false);
    if (ToInteger(txtTime.text()) <= 0)
        txtTime.setText("1");
    doPrint = true;
    hide();
}

void frmEstPrint::cmdEsc_Click()
{
    asked.document->SetTmpfont({}, 0);
    hide();
}
