#include "client_area.h"

#include "basMDI.h"

#include <QScopeGuard>

namespace mdi {

namespace {

// An argument that was not given leaves its measure as it is.
void moveTo(Control &overlay, const Surface &surface, const Variant &left, const Variant &top, const Variant &width,
            const Variant &height)
{
    tried([&] {
        Place p = overlay.place();
        if (!left.isEmpty())
            p.left = Twips(surface.toTwipsX(left.as<float>()));
        if (!top.isEmpty())
            p.top = Twips(surface.toTwipsY(top.as<float>()));
        if (!width.isEmpty())
            p.width = Twips(surface.toTwipsX(width.as<float>()));
        if (!height.isEmpty())
            p.height = Twips(surface.toTwipsY(height.as<float>()));
        overlay.place(p);
    });
}

void setFont(Control &control, const QString &name, double size)
{
    if (!(size > 0 && size <= 2160))
        fail(Err::BadValue);
    Font font = control.font();
    font.name = name;
    font.size = std::round(size * 10000) / 10000;
    control.setFont(font);
}

}

ClientArea::ClientArea(ComponentControl &control) : Component(control)
{
    for (Control *const part : std::initializer_list<Control *>{&pctClient, &imgClient}) {
        part->on.mouseDown = passOn(MouseDownEvent);
        part->on.mouseMove = passOn(MouseMoveEvent);
        part->on.mouseUp = passOn(MouseUpEvent);
    }
}

void ClientArea::setClientView(bool shown)
{
    pctClient.setVisible(shown);
    if (shown)
        pctClient.toFront();
}

void ClientArea::setScaleMode(qint16 mode)
{
    if (mode >= int(Scale::User) && mode <= int(Scale::Centimetres))
        pctClient.setScale(Scale(mode));
}

void ClientArea::setAppearance(qint16 value)
{
    if (value != 0 && value != 1)
        return;
    Appearance = value;
    pctClient.setBorder(value);
}

// The client's inner size becomes the value.
void ClientArea::setScaleWidth(float width)
{
    tried([&] { pctClient.setWidth(pctClient.width() - Twips(pctClient.innerSize().width()) + width); });
}

void ClientArea::setScaleHeight(float height)
{
    tried([&] { pctClient.setHeight(pctClient.height() - Twips(pctClient.innerSize().height()) + height); });
}

void ClientArea::setFontName(const QString &name)
{
    setFont(pctClient, name, pctClient.font().size);
}
void ClientArea::setFontSize(float size)
{
    setFont(pctClient, pctClient.font().name, size);
}
void ClientArea::setArrowFontName(const QString &name)
{
    setFont(lblArrow, name, lblArrow.font().size);
}
void ClientArea::setArrowFontSize(float size)
{
    tried([&] { setFont(lblArrow, lblArrow.font().name, size); });
}

void ClientArea::CLS()
{
    pctClient.clear();
    setClientView(true);
    pctClient.setForeColor(Black);
    pctClient.setBackColor(White);
}

// There are no device contexts here. What a host relies on beyond the number is the copy in the buffer.
qint32 ClientArea::hDC()
{
    pctBuffer.setPicture(imgClient.picture());
    return 0;
}

void ClientArea::setArrowTop(float top)
{
    lblArrow.setTop(Twips(pctClient.toTwipsY(top)));
    lblArrow.toFront();
}

// Around the box, clockwise from its top left corner; 0 and unknown places lie at its bottom right.
void ClientArea::setArrowPosition(qint16 p)
{
    if (rotating)
        return;
    ArrowPosition = p;
    if (p == 0)
        lblArrow.setVisible(false);
    else if (p >= 1 && p <= 8)
        lblArrow.setCaption(QString("milfjhkg"[p - 1]));

    const Place box = shpBox.place(), arrow = lblArrow.place();
    const bool left = p == 1 || p == 7 || p == 8, centre = p == 2 || p == 6, above = p >= 1 && p <= 3,
               middle = p == 4 || p == 8;
    lblArrow.move(left     ? box.left - arrow.width
                  : centre ? box.left + (box.width - arrow.width) / 2
                           : box.left + box.width,
                  above    ? box.top - arrow.height
                  : middle ? box.top + (box.height - arrow.height) / 2
                           : box.top + box.height);
    lblArrow.toFront();
}

void ClientArea::setImageVisible(bool shown)
{
    imgClient.setVisible(shown);
    if (!shown)
        return;
    imgClient.toFront();
    if (shpBox.visible())
        shpBox.toFront();
    if (lblArrow.visible())
        lblArrow.toFront();
}

void ClientArea::setBoxVisible(bool shown)
{
    shpBox.setVisible(shown);
    if (shown)
        shpBox.toFront();
}

void ClientArea::setBoxShape(qint16 shape)
{
    if (shape < 0 || shape > Shape::RoundedSquare)
        fail(Err::BadValue);
    shpBox.setKind(Shape::Kind(shape));
}

void ClientArea::setBoxBorderWidth(qint16 width)
{
    if (width < 1)
        fail(Err::BadValue);
    shpBox.setBorder(width);
}

void ClientArea::setBoxTop(float top)
{
    if (!rotating)
        shpBox.setTop(Twips(pctClient.toTwipsY(top)));
}

void ClientArea::setBoxWidth(float width)
{
    if (!(width > 0))
        return;
    shpBox.setWidth(Twips(pctClient.toTwipsX(width)));
    setBoxVisible(true);
}

void ClientArea::setBoxHeight(float height)
{
    if (!(height > 0))
        return;
    shpBox.setHeight(Twips(pctClient.toTwipsY(height)));
    setBoxVisible(true);
}

void ClientArea::ImageMove(const Variant &left, const Variant &top, const Variant &width, const Variant &height)
{
    moveTo(imgClient, pctClient, left, top, width, height);
}

void ClientArea::LabelMove(const Variant &left, const Variant &top, const Variant &width, const Variant &height)
{
    moveTo(lblClient, pctClient, left, top, width, height);
}

void ClientArea::BoxMove(float left, float top, float width, float height)
{
    if (!rotating)
        moveTo(shpBox, pctClient, left, top, width, height);
}

void ClientArea::ImageTone(qint16 value)
try {
    const auto report = basMDI::reporting("MDIchild", "ImageTone");
    imgClient.setPicture(imgClient.picture().gamma(1 - value * 0.01));
    raise(ImageChangeEvent);
}
catch (const Leave &) {
}

// The new picture at its own size, with the panel around it.
void ClientArea::showResult(const Picture &picture)
{
    imgClient.setStretch(false);
    imgClient.setPicture(picture);
    pctClient.setScale(Scale::Twips);
    raise(ImageResizeEvent, {imgClient.width(), imgClient.height()});
    raise(ImageChangeEvent);
    imgClient.setStretch(false);
    fit(imgClient.width() + 1, imgClient.height() + 1);
}

// The source is the whole client area, in which the picture lies at the top left.
void ClientArea::ImageResize(qint32 x, qint32 y)
try {
    const auto report = basMDI::reporting("MDIchild", "ImageResize");
    const auto tidy = qScopeGuard([this] {
        pctClient.setScale(Scale::Twips);
        pctClient.setPicture({});
    });
    pctClient.setPicture(imgClient.picture());
    const Picture result = pctClient.drawing().scaled({x, y});
    if (result.isEmpty())
        return;
    showResult(result);
    pctClient.setVisible(true);
    extender.setVisible(true);
}
catch (const Leave &) {
}

// 1, 2, 3: quarter turns clockwise; 4 mirrors left and right, 6 top and bottom; others copy.
void ClientArea::Rotate(qint16 angle)
try {
    const auto report = basMDI::reporting("MDIchild", "Rotate");
    const Place panel = extender.place(), client = pctClient.place();
    const auto tidy = qScopeGuard([this] {
        rotating = false;
        pctClient.setScale(Scale::Twips);
        pctClient.setPicture({});
    });
    const Picture source = imgClient.picture();
    const Picture result =
        angle >= 1 && angle <= 3 ? source.turned(90 * angle) : source.mirrored(angle == 4, angle == 6);
    pctClient.setAutoSize(true);
    if (result.isEmpty())
        return;
    rotating = true;
    showResult(result);
    layoutAnew();
    if (angle == 1 || angle == 3) {
        pctClient.place({pctClient.left(), pctClient.top(), client.height, client.width});
        extender.place({extender.left(), extender.top(), panel.height, panel.width});
    }
    else if (angle == 4 || angle == 6) {
        pctClient.place({pctClient.left(), pctClient.top(), client.width, client.height});
        extender.place({extender.left(), extender.top(), panel.width, panel.height});
    }
    pctClient.setVisible(true);
    extender.setVisible(true);
    if (shpBox.visible()) {
        shpBox.setVisible(false);
        lblArrow.setVisible(false);
    }
}
catch (const Leave &) {
}

void ClientArea::ImagePush()
{
    const Place panel = extender.place(), box = shpBox.place();
    savedPicture = imgClient.picture();
    saved = {panel.left,
             panel.top,
             panel.width,
             panel.height,
             imgClient.width(),
             imgClient.height(),
             imgClient.stretch(),
             box.left,
             box.top,
             box.width,
             box.height,
             qint32(shpBox.foreColor()),
             qint16(shpBox.border()),
             ArrowPosition,
             qint32(lblArrow.foreColor())};
}

void ClientArea::ImagePop()
try {
    const auto report = basMDI::reporting("MDIchild", "ImagePop");
    imgClient.setPicture(savedPicture);
    extender.place({saved.Left, saved.Top, saved.Width, saved.Height});
    imgClient.place({imgClient.left(), imgClient.top(), saved.ImageWidth, saved.ImageHeight});
    setBoxWidth(float(pctClient.fromTwipsX(saved.BoxWidth)));
    setBoxHeight(float(pctClient.fromTwipsY(saved.BoxHeight)));
    shpBox.setLeft(saved.BoxLeft);
    setBoxTop(float(pctClient.fromTwipsY(saved.BoxTop)));
    if (saved.BoxBorderWidth > 0)
        shpBox.setBorder(saved.BoxBorderWidth);
    shpBox.setForeColor(Color(saved.BoxColor));
    setArrowPosition(saved.ArrowPosition);
    lblArrow.setForeColor(Color(saved.ArrowColor));
    imgClient.setStretch(saved.Stretch);
}
catch (const Leave &) {
}

}
