#include "frmPrinter.h"

#include "frmPrinterSetup.h"
#include "item_search.h"
#include "paper_sources.h"
#include "shell/config/printers.h"

#include "platform/dialogs/dialogs.h"
#include "platform/values/value.h"

#include <algorithm>

frmPrinter::frmPrinter() : Form("frmPrinter", "ﾌﾟﾘﾝﾀ設定", 6180, 2370, Border::Dialog)
{
    cmbPrinter.on.click = [this] { listPaperSources(cmbCasset, cmbPrinter.text(), intBin); };
    cmbCasset.on.click = [this] {
        if (cmbCasset.listIndex() >= 0)
            intBin = cmbCasset.data(cmbCasset.listIndex());
    };
    txtCount.selectAllOnFocus();
    cmdPrinter.on.click = &frmPrinter::cmdPrinter_Click;
    cmdOk.on.click = &frmPrinter::cmdOk_Click;
    cmdCancel.on.click = [this] { hide(); };
}

bool frmPrinter::setPrinter(QString &name, int &bin, int &copies)
try {
    const OnError report;
    const auto window = std::make_shared<frmPrinter>();
    window->PrName = name;
    window->PrCount = copies;
    window->intBin = bin;
    window->txtCount.setEnabled(copies >= 1);
    window->updCount.setEnabled(copies >= 1);
    window->showModal();
    window->unload();
    if (window->toDo) {
        name = window->PrName;
        copies = window->PrCount;
        bin = window->intBin;
    }
    return window->toDo;
}
catch (const Leave &) {
    return false;
}

void frmPrinter::onLoad()
{
    const OnError skip{Answer::Next};
    toDo = false;
    if (PrCount < 1 || PrCount > updCount.max())
        PrCount = 1;
    updCount.setValue(PrCount);
    txtCount.setText(QString::number(PrCount));

    if (PrName.isEmpty())
        PrName = configuredPrinter;
    cmbPrinter.addAll(QStringList{configuredPrinter} + Printer::installed());
    int index = indexOf(cmbPrinter, PrName);
    if (index < 0)
        index =
            firstItem(cmbPrinter, [this](const QString &name) { return name.contains(PrName, Qt::CaseInsensitive); });
    cmbPrinter.setListIndex(std::max(0, index));
}

void frmPrinter::cmdPrinter_Click()
{
    if (!Printer::installed().contains(cmbPrinter.text())) {
        msgBox("このプリンタは設定できません", Msg::Critical, "プリンタ");
        return;
    }
    basQuillon::PrinterSelect(cmbPrinter.text());
    if (frmPrinterSetup::edit(printer))
        basQuillon::keepSetup(printer);
    cmdOk.setFocus(); // Enter goes on, and does not come back here.
}

void frmPrinter::cmdOk_Click()
{
    toDo = true;
    PrName = cmbPrinter.text();
    PrCount = int(std::clamp<double>(leadingNumber(txtCount.text()), 1, updCount.max()));
    hide();
}
