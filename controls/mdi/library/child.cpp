#include "child.h"

#include "platform/forms/screen.h"
#include "platform/system/system.h"

#include <QScopedValueRollback>

namespace mdi {

MDIchild::MDIchild(ComponentControl &control) : ClientArea(control)
{
    keeper.on.gotFocus = [] {}; // so it can take it
    HScroll.on.change = [this] { raise(HScrollEvent); };
    VScroll.on.change = [this] { raise(VScrollEvent); };
    HScroll.on.gotFocus = [this] { extender.toFront(); };

    TitleBar.on.click = [this] {
        raise(ClickEvent);
        extender.toFront();
    };
    TitleBar.on.dblClick = lblCaption.on.dblClick = [this] {
        if (BorderStyle == mdBorder::可変)
            WindowState == State::Minimised ? MinimizeRestore() : MaximizeRestore();
    };
    imgControl.on.mouseDown = [this] { openMenu(); };
    imgControl.on.dblClick = [this] { Finish(); };
    cmdMin.on.mouseDown = [this] { MinimizeRestore(); };
    cmdMax.on.mouseDown = [this] { MaximizeRestore(); };
    cmdClose.on.mouseDown = [this] { Finish(); };
    mnuMin.on.click = [this] { MinimizeRestore(); };
    mnuMax.on.click = [this] { MaximizeRestore(); };
    mnuClose.on.click = [this] { Finish(); };
    wireDragging();
}

void MDIchild::readProperties(const PropertyBag &bag)
{
    const Place p = extender.place();
    extender.place({bag.read("Left", p.left), bag.read("Top", p.top), bag.read("Width", p.width ? p.width : 3000),
                    bag.read("Height", p.height ? p.height : 600)});
    MinButton = bag.read("Min", true);
    MaxButton = bag.read("Max", true);
    ControlBox = bag.read("Cont", true);
    BorderStyle = bag.read("BorderStyle", mdBorder::可変);
    BorderWidth = bag.read("BorderWidth", qint16(80));
    ScrollBars = bag.read("ScrollBars", qint16(0));
    setCaption(bag.read("Caption", extender.caption().isEmpty() ? extender.name() : extender.caption()));
    pctClient.setBackColor(bag.read("Backcolor", Color(0xC0C0C0)));
    ResizeOnPlay = bag.read("ResizeOnPlay", false);
    resize();
}

void MDIchild::writeProperties(PropertyBag &bag) const
{
    bag.write("Left", extender.left(), 0);
    bag.write("Top", extender.top(), 0);
    bag.write("Width", extender.width(), 3000);
    bag.write("Height", extender.height(), 600);
    bag.write("Min", MinButton, true);
    bag.write("Max", MaxButton, true);
    bag.write("Cont", ControlBox, true);
    bag.write("BorderStyle", BorderStyle, mdBorder::可変);
    bag.write("BorderWidth", BorderWidth, 80);
    bag.write("ScrollBars", ScrollBars, 0);
    bag.write("Caption", CaptionText, extender.name());
    bag.write("Backcolor", pctClient.backColor(), 0xC0C0C0);
    bag.write("ResizeOnPlay", ResizeOnPlay, false);
}

void MDIchild::resize()
{
    if (LayoutBusy)
        return;
    if (extender.width() < MinWidth)
        extender.setWidth(MinWidth);
    if (extender.height() < MinHeight)
        extender.setHeight(MinHeight);
    Placement = extender.place();
    Layout();
}

void MDIchild::gotFocus()
{
    if (WindowState == State::Minimised)
        setWindowState(qint16(State::Normal));
    setActive(true);
}

void MDIchild::exitFocus()
{
    setActive(false);
    raise(DeactivateEvent);
}

// The focus comes along from elsewhere, but stays where it is inside: an open editor stays open.
void MDIchild::pressed()
{
    setActive(true);
    if (!holdsFocus())
        tried([this] { keeper.setFocus(); });
}

void MDIchild::openMenu()
{
    pressed();
    Form &form = extender.form();
    QPointF place(imgControl.left(), imgControl.top() + imgControl.height());
    for (const Control *c = &extender; c != &form; c = c->container())
        place += QPointF(c->left(), c->top());
    const QPointF pointer = Screen::pointerPlace();
    const double opened = monotonic();
    form.popUp(mnuMDI, form.innerLeft() + form.fromTwipsX(place.x()), form.innerTop() + form.fromTwipsY(place.y()),
               &mnuClose);

    // The second press of a double click does nothing but close the menu that the first one has opened.
    constexpr double doubleClick = 0.4;
    if (Keyboard::down(MouseButton::Left) && monotonic() - opened < doubleClick &&
        (Screen::pointerPlace() - pointer).manhattanLength() < 75)
        Finish();
}

void MDIchild::setActive(bool active)
{
    if (active)
        for (Control *c : extender.form().controls()) {
            const auto sibling = dynamic_cast<ComponentControl *>(c);
            if (!sibling || sibling->progId() != extender.progId())
                continue;
            if (c->name() == extender.name())
                onFocus(true);
            else
                tried([&] { sibling->call("onFocus", {false}); });
        }
    else
        onFocus(false);
    TitleBar.setBackColor(active ? SystemColor::ActiveTitle : SystemColor::InactiveTitle);
    lblCaption.setForeColor(active ? SystemColor::ActiveTitleText : SystemColor::InactiveTitleText);
    if (active)
        extender.toFront();
}

void MDIchild::onFocus(bool active)
{
    if (active)
        extender.toFront();
    const Color look = active ? SystemColor::ActiveTitle : SystemColor::InactiveTitle;
    if (TitleBar.backColor() == look)
        return;
    TitleBar.setBackColor(look);
    setCaption(CaptionText);
}

void MDIchild::setCaption(const QString &text)
{
    CaptionText = text;
    extender.Control::setCaption(text);
    lblCaption.setForeColor(SystemColor::ActiveTitleText);
    layoutCaption();
}

void MDIchild::terminate()
{
    if (!closing)
        Finish();
    freeSlot();
}

// The host may unload the panel or its form in the event.
void MDIchild::Finish()
{
    const QScopedValueRollback once(closing, true);
    raise(mdiCloseEvent);
    if (extender.view())
        extender.setVisible(false);
}

void MDIchild::setBorderStyle(mdBorder style)
{
    BorderStyle = style;
    resize();
}

void MDIchild::setMaxButton(bool wanted)
{
    if (BorderStyle == mdBorder::可変)
        MaxButton = wanted;
}

void MDIchild::setMinButton(bool wanted)
{
    if (BorderStyle == mdBorder::可変)
        MinButton = wanted;
}

void MDIchild::setControlBox(bool wanted)
{
    ControlBox = wanted;
    cmdClose.setVisible(ControlBox);
    cmdMin.setVisible(MinButton && ControlBox);
    cmdMax.setVisible(MaxButton && ControlBox);
}

void MDIchild::setWindowState(qint16 state)
{
    const auto wanted = State(state);
    const bool leavesNormal = wanted == State::Minimised || wanted == State::Maximised;
    if (wanted == State::Normal)
        Placement = RestoreBounds;
    else if (leavesNormal && WindowState == State::Normal)
        RestoreBounds = Placement = extender.place();
    if (leavesNormal || wanted == State::Normal)
        WindowState = wanted;
    Layout();
}

void MDIchild::MinimizeRestore()
{
    pressed();
    if (WindowState == State::Normal)
        RestoreBounds = extender.place();
    else if (WindowState == State::Minimised)
        Placement = RestoreBounds;
    WindowState = WindowState == State::Minimised ? State::Normal : State::Minimised;
    Layout();
}

// Fills the container between its tool bar and its status bar. The top is left free only where both exist.
void MDIchild::MaximizeRestore()
{
    pressed();
    if (WindowState == State::Maximised) {
        WindowState = State::Normal;
        Placement = RestoreBounds;
    }
    else {
        if (WindowState == State::Normal)
            RestoreBounds = extender.place();
        WindowState = State::Maximised;
        const auto form = dynamic_cast<Form *>(extender.container());
        const Control *toolBar = form ? form->control("toolbox") : nullptr,
                      *status = form ? form->control("pctstatus") : nullptr;
        const auto taken = [](const Control *bar) { return bar && bar->visible() ? bar->height() : 0; };
        const QSizeF inner = extender.container()->innerSize();
        Placement = {0, toolBar && status ? taken(toolBar) : 0, inner.width(),
                     std::max(inner.height() - taken(toolBar) - taken(status), 0.0)};
    }
    DragZone = Zone::None;
    Layout();
}

void MDIchild::setScrollBars(qint32 bars)
{
    tried([&] { ScrollBars = Variant(bars).as<qint16>(); });
    Placement = extender.place();
    const QScopedValueRollback idle(LayoutBusy, false);
    Layout();
}

// Computed from the frame, not read from the client surface.
float MDIchild::ScaleLeft() const
{
    return BorderStyle == mdBorder::可変 ? BorderWidth : BorderStyle > mdBorder::可変 ? 0 : BorderWidth / 3.0f * 2;
}

float MDIchild::ScaleTop() const
{
    const float edge = BorderWidth / 3.0f * 2;
    return BorderStyle == mdBorder::なし ? edge : BorderStyle > mdBorder::可変 ? 0 : edge + TitleBar.height();
}

float MDIchild::ScaleWidth() const
{
    switch (BorderStyle) {
    case mdBorder::なし:
    case mdBorder::固定: return sspFrame.width() - BorderWidth / 3.0f * 4;
    case mdBorder::可変: return sspFrame.width() - 2 * BorderWidth - (shows(Bars::Vertical) ? VScroll.width() : 0);
    }
    return 0;
}

float MDIchild::ScaleHeight() const
{
    float height = 0;
    switch (BorderStyle) {
    case mdBorder::なし: height = sspFrame.height() - BorderWidth / 3.0f * 4; break;
    case mdBorder::固定: height = sspFrame.height() - BorderWidth / 3.0f * 4 - TitleBar.height(); break;
    case mdBorder::可変:
        if (WindowState != State::Minimised)
            height = sspFrame.height() - 2 * BorderWidth - TitleBar.height() -
                     (shows(Bars::Horizontal) ? HScroll.height() : 0);
    }
    return std::max(height, 0.0f);
}

void MDIchild::fit(float innerWidth, float innerHeight)
{
    extender.setHeight(extender.height() - ScaleHeight() + innerHeight);
    extender.setWidth(extender.width() - ScaleWidth() + innerWidth);
}

}
