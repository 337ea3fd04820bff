#include "settings_panel.h"

#include "settings_frame.h"

#include "shell/members/members.h"

#include "platform/dialogs/dialogs.h"

SettingsPanel::SettingsPanel(SettingsFrame &owner, RibbonButton &ribbon, const char *panelName, const Texts &captions)
    : button(ribbon), texts(captions), window(owner),
      panel(owner, panelName, {0, SettingsFrame::rowHeight, SettingsFrame::panelWidth, SettingsFrame::panelHeight}, "",
            {.visible = false})
{
    owner.panels.push_back(this);
    button.on.click = {this, &SettingsPanel::button_Click};
    button.on.dblClick = {this, &SettingsPanel::button_DblClick};
}

bool SettingsPanel::mayOpen()
{
    return !texts.feature || basQuillon::ChergeProtect(texts.feature, texts.right) == Access::Allowed;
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
        textsBefore = typedTexts();
        window.setCaption(SettingsFrame::title + texts.addedToCaption);
        return;
    }
    if (!isOpen())
        return;
    window.closeSubPanels();
    const bool hadFocus = panel.contains(window.activeControl());
    panel.setVisible(false);
    if (hadFocus && button.enabled())
        button.setFocus();
    window.cmdHomepage.setVisible(true);
    window.defaultButton = window.cancelButton = nullptr;
    onClose();
    window.setCaption(SettingsFrame::title);
    window.showHeader();
}

// The second click leaves open what the first has opened, but it has taken the focus from there.
void SettingsPanel::button_DblClick()
{
    if (isOpen() && firstField)
        tried([this] { firstField->setFocus(); });
}

void SettingsPanel::cancel()
{
    const bool byEscape = window.activeControl() != window.cancelButton;
    if (!byEscape || !holdsTyped() ||
        askYesNo("入力した内容を保存せずに閉じますか", Msg::Question + Msg::SecondDefault, window.caption()))
        close();
}

QStringList SettingsPanel::typedTexts() const
{
    QStringList texts;
    for (const Control *c : window.controls())
        if (const auto *box = dynamic_cast<const TextBox *>(c); box && panel.contains(box))
            texts += box->text();
    return texts;
}
