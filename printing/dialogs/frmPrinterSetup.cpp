#include "frmPrinterSetup.h"

#include "shell/config/printers.h"
#include "shell/windows/screen_font.h"

#include "platform/values/value.h"

#include <algorithm>

frmPrinterSetup::frmPrinterSetup() : Form("frmPrinterSetup", "", 4080, 2850, Border::Dialog)
{
    txtCount.selectAllOnFocus();
    cmdOk.on.click = &frmPrinterSetup::cmdOk_Click;
    cmdCancel.on.click = [this] { hide(); };
}

bool frmPrinterSetup::edit(Printer &edited)
{
    const auto window = std::make_shared<frmPrinterSetup>();
    window->present(edited);
    window->showModal();
    window->unload();
    if (window->toDo)
        edited = window->chosen;
    return window->toDo;
}

void frmPrinterSetup::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    centre();
    cmbOrient.addAll({"縦", "横"});
    cmbColor.addAll({"カラー", "モノクロ"});
}

void frmPrinterSetup::present(const Printer &shown)
{
    chosen = shown;
    setCaption(shown.name);
    for (const char *word : {"A2", "A3", "A4", "A5", "B4", "B5", "葉書"}) {
        const QSizeF size = basQuillon::paperSize(word);
        if (size != shown.paper && !shown.takes(size))
            continue;
        cmbPaper.add(word);
        if (size == shown.paper)
            cmbPaper.setListIndex(cmbPaper.newIndex());
    }
    cmbOrient.setText(shown.landscape ? "横" : "縦");
    cmbColor.setText(shown.color ? "カラー" : "モノクロ");
    updCount.setValue(shown.copies);
}

void frmPrinterSetup::cmdOk_Click()
{
    chosen.paper = basQuillon::paperSize(cmbPaper.text());
    chosen.landscape = cmbOrient.text() == "横";
    chosen.color = cmbColor.text() == "カラー";
    chosen.copies = int(std::clamp<double>(leadingNumber(txtCount.text()), 1, updCount.max()));
    toDo = true;
    hide();
}
