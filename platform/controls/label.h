#pragma once

#include "platform/forms/control.h"

class Label : public Control { // never takes the focus; Alt + its "&" letter goes to the next control
public:
    Label(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Label"; }

    bool autoSize() const;
    bool wordWrap() const;
    bool transparent() const;
    bool flat() const;
    void setAutoSize(bool);
    Align align() const;
    void setAlign(Align);

private:
    std::unique_ptr<View> makeView() override;
    void changed() override;
    void fit();

    struct Look {
        Align align;
        bool autoSize, wordWrap, transparent, flat;
    };
    Kept<Look> aspect;
};
