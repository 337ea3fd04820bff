// A panel that behaves as a window inside its form or picture box, with title bar, borders to drag and scroll bars.
// Controls placed in it move and hide with it. Place, visibility, order and focus are those of any control. Members
// that nothing here uses are for other programs, which load the library too.
#pragma once

#include "ids.h"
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

    bool active() const { return get<bool>(MDIchildId::Active); }
    void setActive(bool v) { put(MDIchildId::Active, v); }
    mdBorder borderStyle() const { return get<mdBorder>(MDIchildId::BorderStyle); }
    void setBorderStyle(mdBorder v) { put(MDIchildId::BorderStyle, v); }
    QString caption() const { return get<QString>(MDIchildId::Caption); }
    void setCaption(const QString &v) override { put(MDIchildId::Caption, v); }
    Picture icon() const { return get<Picture>(MDIchildId::Icon); }
    void setIcon(const Picture &v) { put(MDIchildId::Icon, v); }
    WindowState windowState() const { return get<WindowState>(MDIchildId::WindowState); }
    void setWindowState(WindowState v) { put(MDIchildId::WindowState, v); }
    bool maxButton() const { return get<bool>(MDIchildId::MaxButton); }
    void setMaxButton(bool v) { put(MDIchildId::MaxButton, v); }
    bool minButton() const { return get<bool>(MDIchildId::MinButton); }
    void setMinButton(bool v) { put(MDIchildId::MinButton, v); }
    bool controlBox() const { return get<bool>(MDIchildId::ControlBox); }
    void setControlBox(bool v) { put(MDIchildId::ControlBox, v); }
    // The panel follows the pointer while a border is dragged.
    bool resizeOnPlay() const { return get<bool>(MDIchildId::ResizeOnPlay); }
    void setResizeOnPlay(bool v) { put(MDIchildId::ResizeOnPlay, v); }

    // Refused values are passed over, but for the small vertical step.
    Bars scrollBars() const { return get<Bars>(MDIchildId::ScrollBars); }
    void setScrollBars(Bars v) { put(MDIchildId::ScrollBars, v); }
    int hScrollMin() const { return get<int>(MDIchildId::HScrollMin); }
    void setHScrollMin(int v) { put(MDIchildId::HScrollMin, v); }
    int hScrollMax() const { return get<int>(MDIchildId::HScrollMax); }
    void setHScrollMax(int v) { put(MDIchildId::HScrollMax, v); }
    int hScrollValue() const { return get<int>(MDIchildId::HScrollValue); }
    void setHScrollValue(int v) { put(MDIchildId::HScrollValue, v); }
    int hScrollLargeChange() const { return get<int>(MDIchildId::HScrollLargeChange); }
    void setHScrollLargeChange(int v) { put(MDIchildId::HScrollLargeChange, v); }
    int hScrollSmallChange() const { return get<int>(MDIchildId::HScrollSmallChange); }
    void setHScrollSmallChange(int v) { put(MDIchildId::HScrollSmallChange, v); }
    int vScrollMin() const { return get<int>(MDIchildId::VScrollMin); }
    void setVScrollMin(int v) { put(MDIchildId::VScrollMin, v); }
    int vScrollMax() const { return get<int>(MDIchildId::VScrollMax); }
    void setVScrollMax(int v) { put(MDIchildId::VScrollMax, v); }
    int vScrollValue() const { return get<int>(MDIchildId::VScrollValue); }
    void setVScrollValue(int v) { put(MDIchildId::VScrollValue, v); }
    int vScrollLargeChange() const { return get<int>(MDIchildId::VScrollLargeChange); }
    void setVScrollLargeChange(int v) { put(MDIchildId::VScrollLargeChange, v); }
    int vScrollSmallChange() const { return get<int>(MDIchildId::VScrollSmallChange); }
    void setVScrollSmallChange(int v, At at = {}) { put(MDIchildId::VScrollSmallChange, v, at); }

    // The client area inside the frame, title bar and scroll bars: where the host places its own controls.
    Twips scaleLeft() const { return get<float>(MDIchildId::ScaleLeft); }
    Twips scaleTop() const { return get<float>(MDIchildId::ScaleTop); }
    Twips scaleWidth() const { return get<float>(MDIchildId::ScaleWidth); } // may be negative
    Twips scaleHeight() const { return get<float>(MDIchildId::ScaleHeight); }

    void restoreIfMinimised()
    {
        if (windowState() == WindowState::Minimised)
            setWindowState(WindowState::Normal);
    }
    void finish() { call(MDIchildId::Finish); } // as the close button does

protected:
    void raised(int event, const Variants &a) override
    {
        switch (event) {
        case MDIchildId::ClickEvent: return on.click.raise(*this);
        case MDIchildId::ResizeEvent: return on.resize.raise(*this);
        case MDIchildId::ActivateEvent: return on.activate.raise(*this);
        case MDIchildId::DeactivateEvent: return on.deactivate.raise(*this);
        case MDIchildId::mdiCloseEvent: return on.mdiClose.raise(*this);
        case MDIchildId::HScrollEvent: return on.hScrollChange.raise(*this);
        case MDIchildId::VScrollEvent: return on.vScrollChange.raise(*this);
        case MDIchildId::ImageResizeEvent: return on.imageResize.raise(*this, a[0].as<float>(), a[1].as<float>());
        case MDIchildId::ImageChangeEvent: return on.imageChange.raise(*this);
        case MDIchildId::MouseDownEvent: return on.mouseDown.raise(*this, mouseOf(a));
        case MDIchildId::MouseMoveEvent: return on.mouseMove.raise(*this, mouseOf(a));
        case MDIchildId::MouseUpEvent: return on.mouseUp.raise(*this, mouseOf(a));
        }
    }
};
