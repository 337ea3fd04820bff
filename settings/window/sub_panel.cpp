#include "sub_panel.h"

#include "settings_frame.h"

#include <utility>

SubPanel::SubPanel(SettingsFrame &owner, const char *panelName)
    : window(owner),
      panel(owner, panelName, {0, SettingsFrame::rowHeight, SettingsFrame::panelWidth, SettingsFrame::panelHeight}, "",
            {.visible = false})
{
    owner.subPanels.push_back(this);
}

void SubPanel::openFrom(Button &caller, const QString &caption, Button &ok, Button &cancel)
{
    window.closeSubPanels();
    opener = &caller;
    defaultBelow = std::exchange(window.defaultButton, &ok);
    cancelBelow = std::exchange(window.cancelButton, &cancel);
    lblCaption.setCaption(caption);
    panel.setVisible(true);
    panel.toFront();
    ok.setFocus();
    opener->container()->setEnabled(false); // It is covered, and no key may reach it.
}

void SubPanel::close()
{
    if (!isOpen())
        return;
    window.defaultButton = defaultBelow;
    window.cancelButton = cancelBelow;
    opener->container()->setEnabled(true);
    opener->setFocus();
    panel.setVisible(false);
}
