#include "settings_frame.h"

#include "settings_panel.h"
#include "sub_panel.h"

SettingsFrame::SettingsFrame() : Form("frmUtility", title, panelWidth, lowerRow + rowHeight, Border::Fixed)
{
    nextIndex = -1;
    for (int position = 0; RibbonButton * button : ribbon()) {
        button->on.keyDown = [this, position](const Key &key) { ribbon_KeyDown(position, key); };
        ++position;
    }
}

std::array<RibbonButton *, 2 * SettingsFrame::rowLength> SettingsFrame::ribbon()
{
    return {&btnBaseChg,   &btnMyNameChg,  &btnInputChg, &btnEnvChg,    &btnPrinterChg, &btnDicChg, &btnQuit,
            &btnBackupChg, &btnNetWorkChg, &btnDiskChg,  &btnFormatChg, &btnGaijiChg,   &btnErrChg, &btnTaxChg};
}

void SettingsFrame::ribbon_KeyDown(int position, const Key &key)
{
    constexpr int count = 2 * rowLength;
    if (key.code == Keys::Right)
        ribbon()[(position + 1) % count]->setFocus();
    else if (key.code == Keys::Left)
        ribbon()[(position + count - 1) % count]->setFocus();
    else if (isOneOf(key.code, Keys::Up, Keys::Down))
        ribbon()[(position + rowLength) % count]->setFocus();
}

void SettingsFrame::FrameVisibleFalse(const Control *except)
{
    for (const SettingsPanel *panel : panels)
        if (&panel->button != except)
            panel->button.setPressed(false);
}

void SettingsFrame::closeSubPanels()
{
    for (SubPanel *panel : subPanels)
        panel->close();
}

void SettingsFrame::setWorking(bool working)
{
    for (RibbonButton *button : ribbon())
        button->setEnabled(!working);
}
