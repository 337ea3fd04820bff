// A panel without a ribbon button. It lies over the panel whose button opened it, and closes with that one.
#pragma once

#include "platform/controls.h"

class SettingsFrame;

class SubPanel {
public:
    SubPanel(const SubPanel &) = delete;

    bool isOpen() const { return panel.visible(); }
    // Nothing is stored.
    void close();
    QString caption() const { return lblCaption.caption(); }

protected:
    SubPanel(SettingsFrame &, const char *panelName);
    ~SubPanel() = default;
    void openFrom(Button &caller, const QString &caption, Button &ok, Button &cancel);

    SettingsFrame &window;
    Panel3D panel;

private:
    Label lblCaption{panel, "lblCaption", {120, 135, 4395, 240}, "", {.font = {.bold = true}}};
    Button *opener = nullptr;
    Control *defaultBelow = nullptr;
    Control *cancelBelow = nullptr;
};
