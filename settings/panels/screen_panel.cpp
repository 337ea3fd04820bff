#include "screen_panel.h"

#include "font_box.h"

#include "settings/window/settings_frame.h"

#include "shell/core/look.h"
#include "shell/members/members.h"
#include "shell/session/frmMenu.h"

#include "platform/values/value.h"

#include <cmath>
#include <utility>

using namespace basQuillon;

ScreenPanel::ScreenPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnEnvChg, "pnlEnvironment", {" [画面設定]", 41050, "画面", Right::ScreenSettings})
{
    txtStrSize.selectAllOnFocus();
    chkOldMenu.on.click = {this, &ScreenPanel::chkOldMenu_Click};
    chkTopMostBar.on.click = [this] { the<frmMenu>().setTopMost(chkTopMostBar.value()); };
    cmdEnvOk.on.click = {this, &ScreenPanel::cmdEnvOk_Click};
    cmdEnvEsc.on.click = [this] { cancel(); };
}

std::array<ScreenPanel::FontRow, 3> ScreenPanel::fontRows()
{
    return {{{look.ScreenFont, cmbStrFont, txtStrSize},
             {look.InputFont, cmbCapFont, txtCapSize},
             {look.PrintFont, cmbNumFont, txtNumsize}}};
}

void ScreenPanel::onOpen()
{
    window.defaultButton = &cmdEnvOk;
    window.cancelButton = &cmdEnvEsc;
    const QStringList installed = Font::names();
    for (const FontRow &row : fontRows()) {
        row.name.clear();
        for (const QString &name : installed) {
            row.name.add(name);
            if (name == row.font.name)
                row.name.setListIndex(row.name.newIndex());
        }
        row.name.setText(row.font.name);
        row.size.setText(generalText(row.font.size));
    }
    txtScale.setText(generalText(std::floor(look.ScreenScale * 100)));
    chkOldMenu.setValue(look.MenuStyle == BarMenuStyle);
    chkTopMostBar.setValue(look.TopMost);
    cmbStrFont.setFocus();
}

void ScreenPanel::chkOldMenu_Click()
{
    if (const int style = chkOldMenu.value() ? BarMenuStyle : RoundMenuStyle;
        std::exchange(look.MenuStyle, style) != style)
        the<frmMenu>().View();
}

void ScreenPanel::cmdEnvOk_Click()
{
    if (namesNoFont(cmbStrFont, look.ScreenFont.name))
        return;
    if (ChergeProtect(Right::ChangeScreen) == Access::Allowed)
        for (const FontRow &row : fontRows()) {
            if (!row.name.text().isEmpty())
                row.font.name = row.name.text();
            if (const double size = leadingNumber(row.size.text()); size > 0)
                row.font.size = size;
        }
    look.ScreenScale = leadingNumber(txtScale.text()) / 100;
    close();
}
