// What a panel publishes: order and ids are what hosts are built against.
#include "basMDI.h"
#include "child.h"
#include "through.h"

namespace mdi {

namespace {

using C = MDIchild;

// Measures of the overlays are in the scale of the client surface.
enum Axis { X, Y };
template<Axis axis> float shown(const C &c, Twips v)
{
    return float(axis == X ? c.pctClient.fromTwipsX(v) : c.pctClient.fromTwipsY(v));
}
template<Axis axis> Twips twips(const C &c, float v)
{
    return Twips(axis == X ? c.pctClient.toTwipsX(v) : c.pctClient.toTwipsY(v));
}

template<Axis axis, auto part, auto get, auto set> Member measure(const char *name, quint32 id)
{
    return property<[](const C &c) { return shown<axis>(c, std::invoke(get, c.*part)); },
                    [](C &c, float v) { tried([&] { detail::assign<set>(c.*part, twips<axis>(c, v)); }); }>(name, id);
}
template<Axis axis, auto part, auto get, auto set> Member guarded(const char *name, quint32 id)
{
    return property<[](const C &c) { return shown<axis>(c, std::invoke(get, c.*part)); }, set>(name, id);
}

}

const Members &MDIchild::members() const
{
    static const Members table{
        method<&C::onFocus>("onFocus", MDIchildId::onFocus),
        property<&C::Active, &C::setActive>("Active", MDIchildId::Active),
        property<[](const C &c) { return c.BorderStyle; }, &C::setBorderStyle>("BorderStyle", MDIchildId::BorderStyle),
        property<[](const C &c) { return c.CaptionText; }, &C::setCaption>("Caption", MDIchildId::Caption),
        quietly<qint32, &C::HScroll, &ScrollBar::min, &ScrollBar::setMin>("HScrollMin", MDIchildId::HScrollMin),
        quietly<qint32, &C::HScroll, &ScrollBar::max, &ScrollBar::setMax>("HScrollMax", MDIchildId::HScrollMax),
        quietly<qint32, &C::VScroll, &ScrollBar::min, &ScrollBar::setMin>("VScrollMin", MDIchildId::VScrollMin),
        quietly<qint32, &C::VScroll, &ScrollBar::max, &ScrollBar::setMax>("VScrollMax", MDIchildId::VScrollMax),
        quietly<qint32, &C::HScroll, &ScrollBar::value, &ScrollBar::setValue>("HScrollValue", MDIchildId::HScrollValue),
        quietly<qint32, &C::HScroll, &ScrollBar::largeChange, &ScrollBar::setLargeChange>(
            "HscrollLargeChange", MDIchildId::HScrollLargeChange),
        quietly<qint32, &C::HScroll, &ScrollBar::smallChange, &ScrollBar::setSmallChange>(
            "HscrollSmallChange", MDIchildId::HScrollSmallChange),
        quietly<qint32, &C::VScroll, &ScrollBar::value, &ScrollBar::setValue>("VScrollValue", MDIchildId::VScrollValue),
        quietly<qint32, &C::VScroll, &ScrollBar::largeChange, &ScrollBar::setLargeChange>(
            "VScrollLargeChange", MDIchildId::VScrollLargeChange),
        through<qint32, &C::VScroll, &ScrollBar::smallChange, &ScrollBar::setSmallChange>(
            "VScrollSmallChange", MDIchildId::VScrollSmallChange),
        property<[](const C &c) { return qint32(c.ScrollBars); }, &C::setScrollBars>("ScrollBars",
                                                                                     MDIchildId::ScrollBars),
        property<[](const C &) { return Variant(); }, [](C &, const Variant &) {}>("Visible", MDIchildId::Visible),
        property<[](const C &c) { return qint16(c.WindowState); }, &C::setWindowState>("WindowState",
                                                                                       MDIchildId::WindowState),
        method<[](C &) {}>("Show", MDIchildId::Show),
        method<&C::Finish>("Finish", MDIchildId::Finish),
        method<&C::SetFocus>("SetFocus", MDIchildId::SetFocus),
        quietly<Picture, &C::imgControl, &Image::picture, &Image::setPicture>("Icon", MDIchildId::Icon),
        property<[](const C &c) { return c.lblArrow.visible(); }, &C::setArrowVisible>("ArrowVisible",
                                                                                       MDIchildId::ArrowVisible),
        through<QString, &C::lblArrow, &Label::caption, &Label::setCaption>("ArrowChar", MDIchildId::ArrowChar),
        through<Color, &C::lblArrow, &Label::foreColor, &Label::setForeColor>("ArrowColor", MDIchildId::ArrowColor),
        property<[](const C &c) { return c.lblArrow.font().name; }, &C::setArrowFontName>("ArrowFontName",
                                                                                          MDIchildId::ArrowFontName),
        property<[](const C &c) { return float(c.lblArrow.font().size); }, &C::setArrowFontSize>(
            "ArrowFontSize", MDIchildId::ArrowFontSize),
        measure<X, &C::lblArrow, &Label::left, &Label::setLeft>("ArrowLeft", MDIchildId::ArrowLeft),
        property<[](const C &c) { return c.ArrowPosition; }, &C::setArrowPosition>("ArrowPosition",
                                                                                   MDIchildId::ArrowPosition),
        guarded<Y, &C::lblArrow, &Label::top, &C::setArrowTop>("ArrowTop", MDIchildId::ArrowTop),
        readOnly<[](const C &c) { return shown<X>(c, c.lblArrow.width()); }>("ArrowWidth", MDIchildId::ArrowWidth),
        readOnly<[](const C &c) { return shown<Y>(c, c.lblArrow.height()); }>("ArrowHeight", MDIchildId::ArrowHeight),
        through<Color, &C::sspFrame, &Panel3D::backColor, &Panel3D::setBackColor>("BackColor", MDIchildId::BackColor),
        through<Color, &C::pctClient, &PictureBox::foreColor, &PictureBox::setForeColor>("ForeColor",
                                                                                         MDIchildId::ForeColor),
        property<[](const C &c) { return c.Appearance; }, &C::setAppearance>("Appearance", MDIchildId::Appearance),
        stored<&C::AutoRedraw>("AutoRedraw", MDIchildId::AutoRedraw),
        property<&C::ScaleLeft, [](C &c, float v) { c.pctClient.setLeft(v); }>("ScaleLeft", MDIchildId::ScaleLeft),
        property<&C::ScaleTop, [](C &c, float v) { c.pctClient.setTop(v); }>("ScaleTop", MDIchildId::ScaleTop),
        property<[](const C &) { return 0.0f; }, &C::setTop>("Top", MDIchildId::Top),
        property<[](const C &) { return 0.0f; }, &C::setLeft>("Left", MDIchildId::Left),
        property<&C::ScaleWidth, &C::setScaleWidth>("ScaleWidth", MDIchildId::ScaleWidth),
        property<[](const C &c) { return qint16(c.pctClient.scale()); }, &C::setScaleMode>("ScaleMode",
                                                                                           MDIchildId::ScaleMode),
        property<&C::ScaleHeight, &C::setScaleHeight>("ScaleHeight", MDIchildId::ScaleHeight),
        property<[](const C &c) { return c.MaxButton; }, &C::setMaxButton>("MaxButton", MDIchildId::MaxButton),
        property<[](const C &c) { return c.MinButton; }, &C::setMinButton>("MinButton", MDIchildId::MinButton),
        property<[](const C &c) { return c.ControlBox; }, &C::setControlBox>("ControlBox", MDIchildId::ControlBox),
        property<[](const C &c) { return c.pctClient.visible(); }, &C::setClientView>("ClientView",
                                                                                      MDIchildId::ClientView),
        method<&C::CLS>("CLS", MDIchildId::CLS),
        method<[](C &c, const QString &text) { c.pctClient.print(text, Surface::LineEnd::Without); }>(
            "Prints", MDIchildId::Prints),
        property<[](const C &c) { return float(c.pctClient.currentX); },
                 [](C &c, float v) { c.pctClient.currentX = v; }>("CurrentX", MDIchildId::CurrentX),
        property<[](const C &c) { return float(c.pctClient.currentY); },
                 [](C &c, float v) { c.pctClient.currentY = v; }>("CurrentY", MDIchildId::CurrentY),
        method<[](C &c, const QString &text) { return float(c.pctClient.textWidth(text)); }>("TextWidth",
                                                                                             MDIchildId::TextWidth),
        method<[](C &c, const QString &text) { return float(c.pctClient.textHeight(text)); }>("TextHeight",
                                                                                              MDIchildId::TextHeight),
        property<[](const C &c) { return c.pctClient.font().name; }, &C::setFontName>("FontName", MDIchildId::FontName),
        property<[](const C &c) { return float(c.pctClient.font().size); }, &C::setFontSize>("FontSize",
                                                                                             MDIchildId::FontSize),
        quietly<Picture, &C::imgClient, &Image::picture, &Image::setPicture>("Picture", MDIchildId::Picture),
        stored<&C::ResizeOnPlay>("ResizeOnPlay", MDIchildId::ResizeOnPlay),
        measure<X, &C::imgClient, &Image::left, &Image::setLeft>("ImageLeft", MDIchildId::ImageLeft),
        measure<Y, &C::imgClient, &Image::top, &Image::setTop>("ImageTop", MDIchildId::ImageTop),
        measure<X, &C::imgClient, &Image::width, &Image::setWidth>("ImageWidth", MDIchildId::ImageWidth),
        measure<Y, &C::imgClient, &Image::height, &Image::setHeight>("ImageHeight", MDIchildId::ImageHeight),
        method<&C::ImageMove>("ImageMove", MDIchildId::ImageMove),
        property<[](const C &c) { return c.imgClient.visible(); }, &C::setImageVisible>("ImageVisible",
                                                                                        MDIchildId::ImageVisible),
        property<[](const C &c) { return c.imgClient.stretch() ? -1.0f : 0.0f; }, &C::setStretch>("Stretch",
                                                                                                  MDIchildId::Stretch),
        measure<X, &C::lblClient, &Label::left, &Label::setLeft>("LabelLeft", MDIchildId::LabelLeft),
        measure<Y, &C::lblClient, &Label::top, &Label::setTop>("LabelTop", MDIchildId::LabelTop),
        measure<X, &C::lblClient, &Label::width, &Label::setWidth>("LabelWidth", MDIchildId::LabelWidth),
        measure<Y, &C::lblClient, &Label::height, &Label::setHeight>("LabelHeight", MDIchildId::LabelHeight),
        method<&C::LabelMove>("LabelMove", MDIchildId::LabelMove),
        through<bool, &C::lblClient, &Label::visible, &Label::setVisible>("LabelVisible", MDIchildId::LabelVisible),
        through<QString, &C::lblClient, &Label::caption, &Label::setCaption>("LabelCaption", MDIchildId::LabelCaption),
        through<Font, &C::lblClient, &Label::font, &Label::setFont>("LabelFont", MDIchildId::LabelFont),
        property<[](const C &c) { return qint16(c.shpBox.border()); }, &C::setBoxBorderWidth>(
            "BoxBorderWidth", MDIchildId::BoxBorderWidth),
        through<qint32, &C::shpBox, &Shape::foreColor, &Shape::setForeColor>("BoxBorderColor",
                                                                             MDIchildId::BoxBorderColor),
        measure<X, &C::shpBox, &Shape::left, &Shape::setLeft>("BoxLeft", MDIchildId::BoxLeft),
        guarded<Y, &C::shpBox, &Shape::top, &C::setBoxTop>("BoxTop", MDIchildId::BoxTop),
        guarded<X, &C::shpBox, &Shape::width, &C::setBoxWidth>("BoxWidth", MDIchildId::BoxWidth),
        guarded<Y, &C::shpBox, &Shape::height, &C::setBoxHeight>("BoxHeight", MDIchildId::BoxHeight),
        method<&C::BoxMove>("BoxMove", MDIchildId::BoxMove),
        property<[](const C &c) { return c.shpBox.visible(); }, &C::setBoxVisible>("BoxVisible",
                                                                                   MDIchildId::BoxVisible),
        property<[](const C &c) { return qint16(c.shpBox.kind()); }, &C::setBoxShape>("BoxShape", MDIchildId::BoxShape),
        writeOnly<[](C &, const QString &path) { basMDI::ErrorFileName = path; }>("ErrorFileName",
                                                                                  MDIchildId::ErrorFileName),
        method<&C::ImageTone>("ImageTone", MDIchildId::ImageTone),
        method<&C::ImageResize>("ImageResize", MDIchildId::ImageResize),
        method<&C::Rotate>("Rotate", MDIchildId::Rotate),
        readOnly<&C::hDC>("hDC", MDIchildId::hDC),
        method<&C::ImagePush>("ImagePush", MDIchildId::ImagePush),
        method<&C::ImagePop>("ImagePop", MDIchildId::ImagePop),
    };
    return table;
}

}
