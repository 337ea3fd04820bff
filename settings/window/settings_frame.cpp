#include "settings_frame.h"

#include "settings_panel.h"

SettingsFrame::SettingsFrame() : Form("frmUtility", "各種構成", panelWidth, lowerRow + rowHeight, Border::Fixed) {}

void SettingsFrame::FrameVisibleFalse(const Control *except)
{
    for (const SettingsPanel *panel : panels)
        if (&panel->button != except)
            panel->button.setPressed(false);
}
