#include "basMDI.h"
#include "child.h"

#include <QScopeGuard>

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
    TitleBar.on.mouseUp = [this] { titleUp(true); };
    lblCaption.on.mouseUp = [this] { titleUp(false); };
    surface.on.mouseDown = [this] { pressed(); };
    surface.on.mouseMove = [this] { extender.setPointer(Pointer::Default); };
    surface.on.click = [this] { extender.toFront(); };
}

// Clockwise from the top edge, which is 1; 0 inside. The corners are as long as the border zone is wide.
int MDIchild::zoneAt(double x, double y) const
{
    const int column = x < ZoneSize ? 0 : x > extender.width() - ZoneSize ? 2 : 1;
    const int row = y < ZoneSize ? 0 : y > extender.height() - ZoneSize ? 2 : 1;
    constexpr int zones[3][3] = {{8, 1, 2}, {7, 0, 3}, {6, 5, 4}};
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
    DragZone = 0;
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
    if (DragZone && mouse.button) {
        const QPointF at = pointer(sspFrame, mouse);
        SizeMoving(at.x(), at.y());
        DragStartX = at.x();
        DragStartY = at.y();
    }
    else if (BorderStyle == mdBorder::可変) {
        constexpr Pointer shapes[] = {Pointer::Arrow, Pointer::SizeNS, Pointer::SizeNESW, Pointer::SizeWE,
                                      Pointer::SizeNWSE};
        const int zone = zoneAt(mouse.x, mouse.y);
        sspFrame.setPointer(zone ? shapes[(zone - 1) % 4 + 1] : shapes[0]);
    }
}

void MDIchild::cornerDown(const Mouse &mouse)
{
    if (BorderStyle != mdBorder::可変)
        return;
    pressed();
    DragRect = extender.place();
    FirstStep = true;
    DragZone = 4;
    DragStartX = pointer(pctRBcorner, mouse).x();
    DragStartY = pointer(pctRBcorner, mouse).y();
}

void MDIchild::cornerMove(const Mouse &mouse)
{
    const auto report = basMDI::reporting("MDIchild", "pctRBcorner_MouseMove");
    if (DragZone) {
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

void MDIchild::SizeMoving(double x, double y)
{
    const auto report = basMDI::reporting("MDIchild", "SizeMoving");
    const Twips dx = Twips(x - DragStartX), dy = Twips(y - DragStartY);
    Place to = DragRect;
    if (DragZone == 1 || DragZone == 2 || DragZone == 8) {
        to.top += dy;
        to.height -= dy;
        if (to.height <= MinHeight) { // the bottom edge stays
            to.top = DragRect.top + DragRect.height - MinHeight;
            to.height = MinHeight;
        }
    }
    else if (DragZone >= 4 && DragZone <= 6) {
        to.height = std::max(to.height + dy, MinHeight);
    }
    if (DragZone >= 2 && DragZone <= 4) {
        to.width = std::max(to.width + dx, MinWidth);
    }
    else if (DragZone >= 6) {
        to.left += dx;
        to.width -= dx;
        if (to.width < MinWidth) { // the right edge moves in
            to.left = DragRect.left;
            to.width = MinWidth;
        }
    }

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
    if (!DragZone)
        return;
    if (!ResizeOnPlay) {
        if (!FirstStep)
            band();
        extender.place(DragRect);
    }
    Placement = extender.place();
    DragZone = 0;
    Layout();
    raise(ResizeEvent);
}

void MDIchild::titleDown(const Mouse &mouse)
{
    pressed();
    if (WindowState >= 2)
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

void MDIchild::titleUp(bool tells)
{
    TitleDrag = false;
    DragZone = 0;
    if (tells)
        raise(ResizeEvent);
}

}
