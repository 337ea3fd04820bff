// One panel of the settings window. It takes its ribbon button, which shows it when pressed and hides it when released.
// A further panel is a class like these and one more member of frmUtility.
#pragma once

#include "shell/members/rights.h"

#include "platform/controls.h"

class SettingsFrame;

class SettingsPanel {
public:
    struct Texts {
        const char *addedToCaption;
        int helpTopic;
        const char *feature =
            nullptr; // Whoever lacks the right hears that it is refused. Without one anybody may open it.
        Right::Path right{0};
    };
    virtual ~SettingsPanel() = default;
    SettingsPanel(const SettingsPanel &) = delete;

    RibbonButton &button;
    const Texts texts;
    bool isOpen() const { return panel.visible(); }
    void open() { button.setPressed(true); }
    void close() { button.setPressed(false); }
    virtual void onLoad() {} // with the window

protected:
    SettingsPanel(SettingsFrame &, RibbonButton &, const char *panelName, const Texts &);
    virtual bool mayOpen();    // A refusal has told why.
    virtual void onOpen() = 0; // fills the fields, gives one the focus; says what Enter and Escape press
    virtual void onClose() {}

    // Escape is easily pressed to leave one box: it asks before it throws away what was typed in all of them.
    void cancel();
    virtual bool holdsTyped() const { return typedTexts() != textsBefore; }

    SettingsFrame &window;
    Panel3D panel;

private:
    void button_Click();
    void button_DblClick();
    QStringList typedTexts() const;

    Control *firstField = nullptr;
    QStringList textsBefore;
};
