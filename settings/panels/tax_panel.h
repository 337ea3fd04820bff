// The panel 消費税 keeps the rate of the consumption tax and its rounding.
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
    Frame   fraTaxRound {panel, "fraTaxRound", { 120,  930, 4395, 495 + 375 * Twips(RoundingRule::all.size())}, "端数"};
    Array<OptionButton> optTaxRound {fraTaxRound, "optTaxRound", roundings()};
    Button  cmdTaxOk    {panel, "cmdTaxOk",    {1890, 3135, 1260,  390}, "Ok"};
    Button  cmdTaxEsc   {panel, "cmdTaxEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    static std::vector<Element> roundings(); // one below the other
    bool mayOpen() override;
    void onOpen() override;
    void cmdTaxOk_Click();

    basQuillon::OfficeTax seen{};
};
