#pragma once

#include "control.h"

class Button : public Control {             // on.click: mouse, Space, Enter, access key, default or cancel button, press()
public:
    Button(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CommandButton"; }
    void press();
    Picture picture() const;                // with one, the caption stands below it
    void setPicture(const Picture &);

protected:
    std::unique_ptr<View> makeView() override;

private:
    struct Look {
        Picture picture;
    };
    Kept<Look> look;
};

class Button3D : public Button {            // bold caption on a bevel; acts on mouseDown and mouseUp too
public:
    using Button::Button;
    const char *typeName() const override { return "SSCommand"; }
    int bevel() const;
    void setBevel(int);
};

class RibbonButton : public Button {        // stays pressed; click comes with every change, by code too
public:
    using Button::Button;
    const char *typeName() const override { return "SSRibbon"; }
    bool pressed() const;
    void setPressed(bool);
};

class CheckBox : public Control {
public:
    CheckBox(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CheckBox"; }
    int value() const;                      // 0, 1; 2 is grey and set by code only
    void setValue(int);

protected:
    std::unique_ptr<View> makeView() override;
};

class OptionButton : public Control {       // one of its container; only the chosen one raises click
public:
    OptionButton(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "OptionButton"; }
    bool value() const;
    void setValue(bool);

protected:
    std::unique_ptr<View> makeView() override;
};
