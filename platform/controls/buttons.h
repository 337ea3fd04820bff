#pragma once

#include "platform/forms/control.h"

// It is clicked by the mouse, Space, Enter, its access key, as default or cancel button, or by press().
class Button : public Control {
public:
    Button(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CommandButton"; }
    bool isButton() const override { return true; }
    void press();
    Picture picture() const; // The caption stands below the picture.

protected:
    std::unique_ptr<View> makeView() override;

private:
    struct Look {
        Picture picture;
    };
    Kept<Look> aspect;
};

class Button3D : public Button { // bold caption on a bevel
public:
    Button3D(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "SSCommand"; }
    int bevel() const; // pixels
    void setBevel(int);

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        int bevel;
    };
    Kept<Look> aspect;
};

class RibbonButton : public Button { // stays pressed; click comes with every change, by code too
public:
    RibbonButton(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "SSRibbon"; }
    bool pressed() const;
    void setPressed(bool);

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        bool pressed;
    };
    Kept<Look> aspect;
};

class CheckBox : public Control {
public:
    CheckBox(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "CheckBox"; }

    enum class State { Off, On, Grey }; // Only code can make it grey.
    State state() const;
    void setState(State);
    bool value() const { return state() == State::On; }
    void setValue(bool ticked) { setState(ticked ? State::On : State::Off); }

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        State state;
    };
    Kept<Look> aspect;
};

class OptionButton : public Control { // one of its container; only the chosen one raises click
public:
    OptionButton(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "OptionButton"; }
    bool value() const;
    void setValue(bool);
    std::vector<OptionButton *> group() const;
    OptionButton *neighbour(int step) const; // It is null at the end of the group.

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        bool value;
    };
    Kept<Look> aspect;
};
