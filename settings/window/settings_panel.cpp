#include "settings_panel.h"

#include "settings_frame.h"

SettingsPanel::SettingsPanel(SettingsFrame &owner, RibbonButton &ribbon, const char *panelName, const Texts &captions)
    : button(ribbon), texts(captions), window(owner),
      panel(owner, panelName, {0, SettingsFrame::rowHeight, SettingsFrame::panelWidth, SettingsFrame::panelHeight}, "",
            {.visible = false})
{
    owner.panels.push_back(this);
    button.on.click = {this, &SettingsPanel::button_Click};
    button.on.dblClick = {this, &SettingsPanel::button_DblClick};
}

void SettingsPanel::button_Click()
{
    if (button.pressed() && !mayOpen())
        return button.setPressed(false);
    if (button.pressed()) {
        window.FrameVisibleFalse(&button);
        window.cmdHomepage.setVisible(false); // covered: no key may reach it
        panel.setVisible(true);
        panel.toFront();
        onOpen();
        firstField = window.activeControl();
        window.setCaption(window.caption() + texts.pressed);
        return;
    }
    if (!isOpen())
        return window.setCaption(texts.released);
    window.closeSubPanels();
    const bool hadFocus = panel.contains(window.activeControl());
    panel.setVisible(false);
    if (hadFocus && button.enabled())
        button.setFocus();
    window.cmdHomepage.setVisible(true);
    window.defaultButton = window.cancelButton = nullptr;
    onClose();
    window.setCaption(texts.released);
}

// The second click leaves open what the first has opened, but it has taken the focus from there.
void SettingsPanel::button_DblClick()
{
    if (isOpen() && firstField)
        tried([this] { firstField->setFocus(); });
}
