// The panel 消費税 keeps the rate of the consumption tax, its rounding, and how new documents show it.
#pragma once

#include "settings/window/settings_panel.h"

#include "shell/config/office_tax.h"

class TaxPanel final : public SettingsPanel {
public:
    explicit TaxPanel(SettingsFrame &);

    // clang-format off
    //                   in     name            left   top  width height  caption
    Label   lblTaxrate  {panel, "lblTaxrate",  { 300,  390, 1200,  240}, "消費税率(&T)"};
    TextBox txtTaxrate  {panel, "txtTaxrate",  {1530,  330,  840,  330}, "", {.align = Align::Right, .ime = Ime::Off}};
    Label   lblPercent  {panel, "lblPercent",  {2430,  390,  300,  240}, "%"};
    Frame   fraTaxRound {panel, "fraTaxRound", { 120,  885, 4395, 420 + 300 * Twips(RoundingRule::all.size())}, "端数"};
    Array<OptionButton> optTaxRound {fraTaxRound, "optTaxRound", roundings()};
    Frame   fraUsualTax {panel, "fraUsualTax", { 120, 2340, 4395,  720}, "これから作る書類"};
    Array<Label> lblUsualTax {fraUsualTax, "lblUsualTax", {{0, { 180, 345, 1020, 240}, "見積書(&E)"},
                                                           {1, {2310, 345, 1020, 240}, "請求書(&B)"}}};
    Array<ComboBox> cmbUsualTax {fraUsualTax, "cmbUsualTax", {{0, {1200, 285, 960, 330}, "", {.listOnly = true}},
                                                              {1, {3330, 285, 960, 330}, "", {.listOnly = true}}}};
    Button  cmdTaxOk    {panel, "cmdTaxOk",    {1890, 3135, 1260,  390}, "Ok"};
    Button  cmdTaxEsc   {panel, "cmdTaxEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    static std::vector<Element> roundings(); // one below the other
    void onLoad() override;
    bool mayOpen() override;
    void onOpen() override;
    void cmdTaxOk_Click();

    basQuillon::OfficeTax seen{};
    QString seenUsual[2]; // of each DocumentKind
};
