// The panel 消費税 keeps the rate of the consumption tax and its rounding.
#pragma once

#include "settings/window/settings_panel.h"

class TaxPanel final : public SettingsPanel {
public:
    explicit TaxPanel(SettingsFrame &);

    // clang-format off
    //                   in     name            left   top  width height  caption
    Label   lblTaxrate  {panel, "lblTaxrate",  { 300,  390, 1200,  240}, "消費税率(&T)"};
    TextBox txtTaxrate  {panel, "txtTaxrate",  {1530,  330,  840,  330}, "", {.align = Align::Right, .ime = Ime::Off}};
    Label   lblPercent  {panel, "lblPercent",  {2430,  390,  300,  240}, "%"};
    Frame   fraTaxRound {panel, "fraTaxRound", { 120,  930, 4395, 1620}, "端数"};
    Array<OptionButton> optTaxRound {fraTaxRound, "optTaxRound", {{0, {180,  360, 4035, 300}, "切り捨て(&C)"},
                                                                  {1, {180,  735, 4035, 300}, "四捨五入(&M)"},
                                                                  {2, {180, 1110, 4035, 300}, "切り上げ(&R)"}}};
    Button  cmdTaxOk    {panel, "cmdTaxOk",    {1890, 3135, 1260,  390}, "Ok"};
    Button  cmdTaxEsc   {panel, "cmdTaxEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    bool mayOpen() override;
    void onOpen() override;
    void cmdTaxOk_Click();
};
