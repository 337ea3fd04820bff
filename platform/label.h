#pragma once

#include "control.h"

class Label : public Control {              // never takes the focus; Alt + its "&" letter goes to the next control
public:
    using Control::Control;
    const char *typeName() const override { return "Label"; }

    void setCaption(const QString &) override;
    bool autoSize() const, wordWrap() const, transparent() const, flat() const;
    void setAutoSize(bool), setWordWrap(bool), setTransparent(bool), setFlat(bool);
    Align align() const;
    void setAlign(Align);

protected:
    std::unique_ptr<View> makeView() override;
};
