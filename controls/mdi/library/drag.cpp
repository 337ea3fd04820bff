#include "basMDI.h"
#include "child.h"

namespace mdi {

void MDIchild::wireDragging()
{
    sspFrame.on.mouseDown = {this, &MDIchild::frameDown};
    sspFrame.on.mouseMove = {this, &MDIchild::frameMove};
    sspFrame.on.mouseUp = [this] { frameUp("sspFrame_MouseUp"); };
    pctRBcorner.on.mouseDown = {this, &MDIchild::cornerDown};
    pctRBcorner.on.mouseMove = {this, &MDIchild::cornerMove};
    pctRBcorner.on.mouseUp = [this] { frameUp("pctRBcorner_MouseUp"); };
    for (Control *const part : std::initializer_list<Control *>{&TitleBar, &lblCaption}) {
        part->on.mouseDown = {this, &MDIchild::titleDown};
        part->on.mouseMove = {this, &MDIchild::titleMove};
    }
    TitleBar.on.mouseUp = [this] {
        titleUp();
        raise(ResizeEvent);
    };
    lblCaption.on.mouseUp = [this] { titleUp(); };
    surface.on.mouseDown = [this] { pressed(); };
    surface.on.mouseMove = [this] { extender.setPointer(Pointer::Default); };
    surface.on.click = [this] { extender.toFront(); };
}

// The corners are as long as the border zone is wide.
MDIchild::Zone MDIchild::zoneAt(double x, double y) const
{
    const int column = x < ZoneSize ? 0 : x > extender.width() - ZoneSize ? 2 : 1;
    const int row = y < ZoneSize ? 0 : y > extender.height() - ZoneSize ? 2 : 1;
    constexpr Zone zones[3][3] = {{Zone::TopLeft, Zone::Top, Zone::TopRight},
                                  {Zone::Left, Zone::None, Zone::Right},
                                  {Zone::BottomLeft, Zone::Bottom, Zone::BottomRight}};
    return zones[row][column];
}

// A panel that follows the pointer moves under it: only the container gives a steady place then.
QPointF MDIchild::pointer(const Control &part, const Mouse &mouse) const
{
    const QPointF at(mouse.x, mouse.y);
    return ResizeOnPlay ? at + QPointF(extender.left() + part.left(), extender.top() + part.top()) : at;
}

void MDIchild::frameDown(const Mouse &mouse)
{
    const auto report = basMDI::reporting("MDIchild", "sspFrame_MouseDown");
    pressed();
    DragZone = Zone::None;
    DragRect = extender.place();
    FirstStep = true;
    if (BorderStyle != mdBorder::可変)
        return;
    DragZone = zoneAt(mouse.x, mouse.y);
    DragStartX = pointer(sspFrame, mouse).x();
    DragStartY = pointer(sspFrame, mouse).y();
}

void MDIchild::frameMove(const Mouse &mouse)
{
    const auto report = basMDI::reporting("MDIchild", "sspFrame_MouseMove");
    if (DragZone != Zone::None && mouse.button) {
        const QPointF at = pointer(sspFrame, mouse);
        SizeMoving(at.x(), at.y());
        DragStartX = at.x();
        DragStartY = at.y();
    }
    else if (BorderStyle == mdBorder::可変) {
        // The zones are counted clockwise, so opposite ones are four apart.
        constexpr Pointer shapes[] = {Pointer::SizeNWSE, Pointer::SizeNS, Pointer::SizeNESW, Pointer::SizeWE};
        const Zone zone = zoneAt(mouse.x, mouse.y);
        sspFrame.setPointer(zone == Zone::None ? Pointer::Arrow : shapes[int(zone) % 4]);
    }
}

void MDIchild::cornerDown(const Mouse &mouse)
{
    if (BorderStyle != mdBorder::可変)
        return;
    pressed();
    DragRect = extender.place();
    FirstStep = true;
    DragZone = Zone::BottomRight;
    DragStartX = pointer(pctRBcorner, mouse).x();
    DragStartY = pointer(pctRBcorner, mouse).y();
}

void MDIchild::cornerMove(const Mouse &mouse)
{
    const auto report = basMDI::reporting("MDIchild", "pctRBcorner_MouseMove");
    if (DragZone != Zone::None) {
        const QPointF at = pointer(pctRBcorner, mouse);
        SizeMoving(at.x(), at.y());
        if (ResizeOnPlay) {
            DragStartX = at.x();
            DragStartY = at.y();
        }
    }
    else if (BorderStyle == mdBorder::可変) {
        pctRBcorner.setPointer(Pointer::SizeNWSE);
    }
}

// The rubber band is drawn on the container; drawing it again removes it.
void MDIchild::band() const
{
    if (const auto surface = dynamic_cast<Surface *>(extender.container()))
        surface->outline(surface->fromTwipsX(DragRect.left), surface->fromTwipsY(DragRect.top),
                         surface->fromTwipsX(DragRect.width), surface->fromTwipsY(DragRect.height));
}

Place MDIchild::draggedBy(Twips dx, Twips dy) const
{
    const auto holds = [this](auto... zones) { return ((DragZone == zones) || ...); };
    Place to = DragRect;
    if (holds(Zone::TopLeft, Zone::Top, Zone::TopRight)) {
        to.top += dy;
        to.height -= dy;
        if (to.height <= MinHeight) { // the bottom edge stays
            to.top = DragRect.top + DragRect.height - MinHeight;
            to.height = MinHeight;
        }
    }
    else if (holds(Zone::BottomLeft, Zone::Bottom, Zone::BottomRight)) {
        to.height = std::max(to.height + dy, MinHeight);
    }
    if (holds(Zone::TopRight, Zone::Right, Zone::BottomRight)) {
        to.width = std::max(to.width + dx, MinWidth);
    }
    else if (holds(Zone::TopLeft, Zone::Left, Zone::BottomLeft)) {
        to.left += dx;
        to.width -= dx;
        if (to.width < MinWidth) { // the right edge moves in
            to.left = DragRect.left;
            to.width = MinWidth;
        }
    }
    return to;
}

void MDIchild::SizeMoving(double x, double y)
{
    const auto report = basMDI::reporting("MDIchild", "SizeMoving");
    const Place to = draggedBy(Twips(x - DragStartX), Twips(y - DragStartY));
    if (ResizeOnPlay) {
        const bool changes = to != extender.place();
        extender.place(to);
        sspFrame.place({0, 0, to.width, to.height});
        if (changes) {
            raise(ResizeEvent);
            DragRect = extender.place();
        }
    }
    else {
        if (!FirstStep)
            band();
        const bool wider = to.left != DragRect.left || to.width != DragRect.width;
        const bool higher = to.top != DragRect.top || to.height != DragRect.height;
        DragRect = to;
        if (wider)
            DragStartX = x;
        if (higher)
            DragStartY = y;
        if (wider || higher) {
            resize();
            raise(ResizeEvent);
        }
        band();
    }
    FirstStep = false;
}

void MDIchild::frameUp(const char *procedure)
{
    const auto report = basMDI::reporting("MDIchild", procedure);
    TitleDrag = false;
    if (DragZone == Zone::None)
        return;
    if (!ResizeOnPlay) {
        if (!FirstStep)
            band();
        extender.place(DragRect);
    }
    Placement = extender.place();
    DragZone = Zone::None;
    Layout();
    raise(ResizeEvent);
}

void MDIchild::titleDown(const Mouse &mouse)
{
    pressed();
    if (WindowState == State::Maximised)
        return;
    TitleDrag = true;
    DragStartX = mouse.x;
    DragStartY = mouse.y;
}

// The panel stays where it was while the pointer is outside the form.
void MDIchild::titleMove(const Mouse &mouse)
{
    extender.setPointer(Pointer::Default);
    if (!TitleDrag)
        return;
    const double x = extender.left() + mouse.x, y = extender.top() + mouse.y;
    const QSizeF form = extender.form().innerSize();
    if (x > 0 && y > 0 && x < form.width() && y < form.height())
        extender.move(Twips(x - DragStartX), Twips(y - DragStartY));
}

void MDIchild::titleUp()
{
    TitleDrag = false;
    DragZone = Zone::None;
}

}
