#include "frmPrinterSetup.h"

namespace {

// The first entry names nothing, so that the printer does what it is set to.
void select(ComboBox &list, std::optional<bool> choice)
{
    list.setListIndex(!choice ? 0 : *choice ? 2 : 1);
}

std::optional<bool> choiceIn(const ComboBox &list)
{
    return list.listIndex() > 0 ? std::optional(list.listIndex() == 2) : std::nullopt;
}

}

frmPrinterSetup::frmPrinterSetup() : Form("frmPrinterSetup", "", 4080, 1890, Border::Dialog)
{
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
    const QString asSet = "プリンタの設定どおり";
    cmbSides.addAll({asSet, "片面", "両面"});
    cmbColor.addAll({asSet, "モノクロ", "カラー"});
}

void frmPrinterSetup::present(const Printer &shown)
{
    chosen = shown;
    setCaption(shown.name);
    select(cmbSides, shown.bothSides);
    select(cmbColor, shown.color);
    cmbSides.setEnabled(shown.hasBothSides());
    cmbColor.setEnabled(shown.hasColor());
}

void frmPrinterSetup::cmdOk_Click()
{
    chosen.bothSides = choiceIn(cmbSides);
    chosen.color = choiceIn(cmbColor);
    toDo = true;
    hide();
}
