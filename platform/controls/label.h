#pragma once

#include "platform/forms/control.h"

class Label : public Control { // never takes the focus; Alt + its "&" letter goes to the next control
public:
    Label(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Label"; }

    bool autoSize() const { return aspect->autoSize; }
    bool wordWrap() const { return aspect->wordWrap; }
    bool transparent() const { return aspect->transparent; }
    Align align() const { return aspect->align; }
    void setAlign(Align align) { set(aspect->align, align); }

private:
    std::unique_ptr<View> makeView() override;
    void changed() override;
    void fit();

    struct Look {
        Align align;
        bool autoSize, wordWrap, transparent;
    };
    Kept<Look> aspect;
};
