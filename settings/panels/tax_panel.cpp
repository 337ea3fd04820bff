#include "tax_panel.h"

#include "settings/window/settings_frame.h"

#include "document/pricing/tax.h"
#include "shell/config/office_tax.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/windows/control_routines.h"

using namespace basQuillon;

TaxPanel::TaxPanel(SettingsFrame &owner) : SettingsPanel(owner, owner.btnTaxChg, "pnlTaxFrm", {" [消費税]", 41210})
{
    txtTaxrate.selectAllOnFocus();
    txtTaxrate.on.keyPress = [](char16_t &letter) {
        if (ChergeProtect("消費税", Right::ChangeTaxOrInitialise) == Access::Refused)
            letter = 0;
    };
    cmdTaxOk.on.click = {this, &TaxPanel::cmdTaxOk_Click};
    cmdTaxEsc.on.click = [this] { cancel(); };
}

std::vector<Element> TaxPanel::roundings()
{
    std::vector<Element> options;
    for (const RoundingRule &rule : RoundingRule::all) {
        const auto above = int(options.size());
        options.push_back({above, {180, 300 + 300 * Twips(above), 4035, 300}, rule.title});
    }
    return options;
}

void TaxPanel::onLoad()
{
    for (ComboBox &box : cmbUsualTax.each())
        box.addAll(usualTaxes);
}

bool TaxPanel::mayOpen()
{
    constexpr int membersTopic = 41160;
    if (ChergeProtect(Right::TaxSettings) == Access::Allowed)
        return true;
    msgBox("使用者制限の為消費税の変更はできません", Msg::Critical, "消費税", membersTopic);
    return false;
}

void TaxPanel::onOpen()
{
    window.defaultButton = &cmdTaxOk;
    window.cancelButton = &cmdTaxEsc;
    TaxLoad();
    seen = {isTaxKnown() ? company.TaxRate : lawfulTaxRate(now().date()), company.TaxRound};
    txtTaxrate.setText(generalText(seen.rate / 10.0));
    for (OptionButton &option : optTaxRound.each())
        option.setValue(RoundingRule::all[size_t(option.index())].way == seen.rounding);
    for (ComboBox &box : cmbUsualTax.each()) {
        const QString &usual = seenUsual[box.index()] = usualTax(DocumentKind(box.index()), books.CurBook);
        const QString shown = usual.isEmpty() && !isTaxKnown() ? usualTaxes[0] : basEstimate::taxKind(usual);
        box.setListIndex(int(usualTaxes.indexOf(shown)));
    }
    txtTaxrate.setFocus();
}

void TaxPanel::cmdTaxOk_Click()
{
    if (ChergeProtect(Right::ChangeTaxOrInitialise) == Access::Allowed) {
        const auto rate = typedTaxRate(txtTaxrate.text());
        if (!rate)
            return txtTaxrate.setFocus();
        saveTax(seen, {*rate, RoundingRule::all[size_t(std::max(OptionIndex(optTaxRound), 0))].way});
        for (const ComboBox &box : cmbUsualTax.each())
            if (const QString &usual = seenUsual[box.index()];
                box.listIndex() >= 0 && box.text() != basEstimate::taxKind(usual))
                saveUsualTax(DocumentKind(box.index()), box.text(), usual);
    }
    close();
}
