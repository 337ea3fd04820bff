#pragma once

#include "text_box.h"
#include "platform/forms/control.h"

// 16-bit numbers: beyond them Err::Overflow; a value outside min..max or a step below 1 is Err::BadValue.
class ScrollBar : public Control {
public:
    struct Events : Control::Events {
        Event<> scroll{"Scroll"}; // It comes while the thumb is dragged; change comes at its release.
    } & on;
    ScrollBar(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});

    int min() const { return range->min; }
    int max() const { return range->max; }
    int value() const { return range->value; }
    int smallChange() const { return range->small_; }
    int largeChange() const { return range->large; }
    void setMin(int, At = {});
    void setMax(int, At = {});
    void setValue(int, At = {});
    void setSmallChange(int, At = {});
    void setLargeChange(int, At = {});

private:
    class Slider;
    std::unique_ptr<View> makeView() override;
    void limit(int min, int max);
    void go(int value);

    struct Range {
        int min = 0, max = 32767, value = 0, small_ = 1, large = 1;
    };
    Kept<Range> range;
};
class VScrollBar : public ScrollBar {
public:
    using ScrollBar::ScrollBar;
    const char *typeName() const override { return "VScrollBar"; }
};
class HScrollBar : public ScrollBar {
public:
    using ScrollBar::ScrollBar;
    const char *typeName() const override { return "HScrollBar"; }
};

class ProgressBar : public Control {
public:
    ProgressBar(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "ProgressBar"; }
    double min() const { return aspect->min; }
    double max() const { return aspect->max; }
    double value() const { return aspect->value; }
    void setRange(double min, double max);
    void setValue(double);

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        double min, max, value;
    };
    Kept<Look> aspect;
};

class UpDown : public Control { // writes its value into the buddy's text
public:
    UpDown(In, const char *name, const Place &, TextBox &buddy, int min = 0, int max = 100);
    const char *typeName() const override { return "UpDown"; }
    int min() const { return aspect->min; }
    int max() const { return aspect->max; }
    int value() const;
    void setValue(int);

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        int min, max, value;
    };
    TextBox &buddy;
    Kept<Look> aspect;
};
