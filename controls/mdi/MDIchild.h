// A panel that behaves as a window inside its form or picture box, with title bar, borders to drag and scroll bars.
// Controls placed in it move and hide with it. Place, visibility, order and focus are those of any control.
#pragma once

#include "types.h"
#include "platform/components/component.h"
#include "platform/forms/window_state.h"

class MDIchild : public ComponentControl {
public:
    struct Events : ControlEvents {
        Event<> resize{"Resize"};         // after each layout and while a border is dragged
        Event<> activate{"Activate"};     // it becomes visible
        Event<> deactivate{"Deactivate"}; // the focus leaves it and everything in it
        Event<> mdiClose{"mdiClose"};     // it is being closed; it hides afterwards
        Event<> hScrollChange{"HScrollChange"}, vScrollChange{"VScrollChange"};
        Event<float, float> imageResize{"ImageResize"};
        Event<> imageChange{"ImageChange"};
    } & on;

    MDIchild(In in, const char *name, const Place &place = {}, const QString &caption = {}, const Extra &extra = {})
        : ComponentControl("MDI.MDIchild", in, name, place, caption, extra.with<Events>()),
          on(static_cast<Events &>(Control::on))
    {
        design({});
    }
    const char *typeName() const override { return "MDIchild"; }

    bool active() const { return get<bool>(0x68030046); }
    void setActive(bool v) { put(0x68030046, v); }
    mdBorder borderStyle() const { return get<mdBorder>(0x68030045); }
    void setBorderStyle(mdBorder v) { put(0x68030045, v); }
    QString caption() const { return get<QString>(0x68030044); }
    void setCaption(const QString &v) override { put(0x68030044, v); }
    Picture icon() const { return get<Picture>(0x68030036); }
    void setIcon(const Picture &v) { put(0x68030036, v); }
    WindowState windowState() const { return get<WindowState>(0x68030037); }
    void setWindowState(WindowState v) { put(0x68030037, v); }
    bool maxButton() const { return get<bool>(0x68030020); }
    void setMaxButton(bool v) { put(0x68030020, v); }
    bool minButton() const { return get<bool>(0x6803001f); }
    void setMinButton(bool v) { put(0x6803001f, v); }
    bool controlBox() const { return get<bool>(0x6803001e); }
    void setControlBox(bool v) { put(0x6803001e, v); }
    bool resizeOnPlay() const { return get<bool>(0x68030017); } // follows the pointer while a border is dragged
    void setResizeOnPlay(bool v) { put(0x68030017, v); }

    // Refused values are passed over, but for the small vertical step.
    Bars scrollBars() const { return get<Bars>(0x68030039); }
    void setScrollBars(Bars v) { put(0x68030039, v); }
    int hScrollMin() const { return get<int>(0x68030043); }
    void setHScrollMin(int v) { put(0x68030043, v); }
    int hScrollMax() const { return get<int>(0x68030042); }
    void setHScrollMax(int v) { put(0x68030042, v); }
    int hScrollValue() const { return get<int>(0x6803003f); }
    void setHScrollValue(int v) { put(0x6803003f, v); }
    int hScrollLargeChange() const { return get<int>(0x6803003e); }
    void setHScrollLargeChange(int v) { put(0x6803003e, v); }
    int hScrollSmallChange() const { return get<int>(0x6803003d); }
    void setHScrollSmallChange(int v) { put(0x6803003d, v); }
    int vScrollMin() const { return get<int>(0x68030041); }
    void setVScrollMin(int v) { put(0x68030041, v); }
    int vScrollMax() const { return get<int>(0x68030040); }
    void setVScrollMax(int v) { put(0x68030040, v); }
    int vScrollValue() const { return get<int>(0x6803003c); }
    void setVScrollValue(int v) { put(0x6803003c, v); }
    int vScrollLargeChange() const { return get<int>(0x6803003b); }
    void setVScrollLargeChange(int v) { put(0x6803003b, v); }
    int vScrollSmallChange() const { return get<int>(0x6803003a); }
    void setVScrollSmallChange(int v, At at = {}) { put(0x6803003a, v, at); }

    // The client area inside the frame, title bar and scroll bars: where the host places its own controls.
    Twips scaleLeft() const { return get<float>(0x68030027); }
    Twips scaleTop() const { return get<float>(0x68030026); }
    Twips scaleWidth() const { return get<float>(0x68030023); } // may be negative
    Twips scaleHeight() const { return get<float>(0x68030021); }

    void restoreIfMinimised()
    {
        if (windowState() == WindowState::Minimised)
            setWindowState(WindowState::Normal);
    }
    void finish() { call(0x6003007c); } // as the close button does

protected:
    void raised(int event, const Variants &a) override
    {
        switch (event) {
        case 1: return on.click.raise(*this);
        case 3: return on.resize.raise(*this);
        case 4: return on.activate.raise(*this);
        case 5: return on.deactivate.raise(*this);
        case 6: return on.mdiClose.raise(*this);
        case 7: return on.hScrollChange.raise(*this);
        case 8: return on.vScrollChange.raise(*this);
        case 9: return on.imageResize.raise(*this, a[0].as<float>(), a[1].as<float>());
        case 10: return on.imageChange.raise(*this);
        case 12: return on.mouseDown.raise(*this, mouseOf(a));
        case 13: return on.mouseMove.raise(*this, mouseOf(a));
        case 14: return on.mouseUp.raise(*this, mouseOf(a));
        }
    }
};
