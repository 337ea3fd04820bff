#pragma once

#include "platform/forms/control.h"

// It is clicked by the mouse, Space, Enter, its access key, as default or cancel button, or by press().
class Button : public Control {
public:
    Button(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CommandButton"; }
    bool isButton() const override { return true; }
    void press() { on.click.raise(*this); }
    Picture picture() const { return *shownPicture; } // The caption stands below the picture.

protected:
    std::unique_ptr<View> makeView() override;

private:
    Kept<Picture> shownPicture;
};

class Button3D : public Button { // bold caption on a bevel
public:
    Button3D(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "SSCommand"; }
    int bevel() const { return *pixelsHigh; } // pixels
    void setBevel(int pixels) { set(*pixelsHigh, pixels); }

private:
    std::unique_ptr<View> makeView() override;
    Kept<int> pixelsHigh;
};

class RibbonButton : public Button { // stays pressed; click comes with every change, by code too
public:
    RibbonButton(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "SSRibbon"; }
    bool pressed() const { return *isPressed; }
    void setPressed(bool);

private:
    std::unique_ptr<View> makeView() override;
    Kept<bool> isPressed;
};

class CheckBox : public Control {
public:
    CheckBox(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CheckBox"; }

    enum class State { Off, On, Grey }; // Only code can make it grey.
    State state() const { return *tick; }
    void setState(State);
    bool value() const { return state() == State::On; }
    void setValue(bool ticked) { setState(ticked ? State::On : State::Off); }

private:
    std::unique_ptr<View> makeView() override;
    Kept<State> tick;
};

class OptionButton : public Control { // one of its container; only the chosen one raises click
public:
    OptionButton(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "OptionButton"; }
    bool value() const { return *isChosen; }
    void setValue(bool);
    std::vector<OptionButton *> group() const;
    OptionButton *neighbour(int step) const; // It is null at the end of the group.

private:
    std::unique_ptr<View> makeView() override;
    Kept<bool> isChosen;
};
