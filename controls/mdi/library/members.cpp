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
        method<&C::onFocus>("onFocus", 0x60030070),
        property<&C::Active, &C::setActive>("Active", 0x68030046),
        property<[](const C &c) { return c.BorderStyle; }, &C::setBorderStyle>("BorderStyle", 0x68030045),
        property<[](const C &c) { return c.CaptionText; }, &C::setCaption>("Caption", 0x68030044),
        quietly<qint32, &C::HScroll, &ScrollBar::min, &ScrollBar::setMin>("HScrollMin", 0x68030043),
        quietly<qint32, &C::HScroll, &ScrollBar::max, &ScrollBar::setMax>("HScrollMax", 0x68030042),
        quietly<qint32, &C::VScroll, &ScrollBar::min, &ScrollBar::setMin>("VScrollMin", 0x68030041),
        quietly<qint32, &C::VScroll, &ScrollBar::max, &ScrollBar::setMax>("VScrollMax", 0x68030040),
        quietly<qint32, &C::HScroll, &ScrollBar::value, &ScrollBar::setValue>("HScrollValue", 0x6803003f),
        quietly<qint32, &C::HScroll, &ScrollBar::largeChange, &ScrollBar::setLargeChange>("HscrollLargeChange",
                                                                                          0x6803003e),
        quietly<qint32, &C::HScroll, &ScrollBar::smallChange, &ScrollBar::setSmallChange>("HscrollSmallChange",
                                                                                          0x6803003d),
        quietly<qint32, &C::VScroll, &ScrollBar::value, &ScrollBar::setValue>("VScrollValue", 0x6803003c),
        quietly<qint32, &C::VScroll, &ScrollBar::largeChange, &ScrollBar::setLargeChange>("VScrollLargeChange",
                                                                                          0x6803003b),
        through<qint32, &C::VScroll, &ScrollBar::smallChange, &ScrollBar::setSmallChange>("VScrollSmallChange",
                                                                                          0x6803003a),
        property<[](const C &c) { return qint32(c.ScrollBars); }, &C::setScrollBars>("ScrollBars", 0x68030039),
        property<[](const C &) { return Variant(); }, [](C &, const Variant &) {}>("Visible", 0x68030038),
        property<[](const C &c) { return qint16(c.WindowState); }, &C::setWindowState>("WindowState", 0x68030037),
        method<[](C &) {}>("Show", 0x6003007b),
        method<&C::Finish>("Finish", 0x6003007c),
        method<&C::SetFocus>("SetFocus", 0x6003007d),
        quietly<Picture, &C::imgControl, &Image::picture, &Image::setPicture>("Icon", 0x68030036),
        property<[](const C &c) { return c.lblArrow.visible(); }, &C::setArrowVisible>("ArrowVisible", 0x68030035),
        through<QString, &C::lblArrow, &Label::caption, &Label::setCaption>("ArrowChar", 0x68030034),
        through<Color, &C::lblArrow, &Label::foreColor, &Label::setForeColor>("ArrowColor", 0x68030033),
        property<[](const C &c) { return c.lblArrow.font().name; }, &C::setArrowFontName>("ArrowFontName", 0x68030032),
        property<[](const C &c) { return float(c.lblArrow.font().size); }, &C::setArrowFontSize>("ArrowFontSize",
                                                                                                 0x68030031),
        measure<X, &C::lblArrow, &Label::left, &Label::setLeft>("ArrowLeft", 0x68030030),
        property<[](const C &c) { return c.ArrowPosition; }, &C::setArrowPosition>("ArrowPosition", 0x6803002f),
        guarded<Y, &C::lblArrow, &Label::top, &C::setArrowTop>("ArrowTop", 0x6803002e),
        readOnly<[](const C &c) { return shown<X>(c, c.lblArrow.width()); }>("ArrowWidth", 0x6803002d),
        readOnly<[](const C &c) { return shown<Y>(c, c.lblArrow.height()); }>("ArrowHeight", 0x6803002c),
        through<Color, &C::sspFrame, &Panel3D::backColor, &Panel3D::setBackColor>("BackColor", 0x6803002b),
        through<Color, &C::pctClient, &PictureBox::foreColor, &PictureBox::setForeColor>("ForeColor", 0x6803002a),
        property<[](const C &c) { return c.Appearance; }, &C::setAppearance>("Appearance", 0x68030029),
        stored<&C::AutoRedraw>("AutoRedraw", 0x68030028),
        property<&C::ScaleLeft, [](C &c, float v) { c.pctClient.setLeft(v); }>("ScaleLeft", 0x68030027),
        property<&C::ScaleTop, [](C &c, float v) { c.pctClient.setTop(v); }>("ScaleTop", 0x68030026),
        property<[](const C &) { return 0.0f; }, &C::setTop>("Top", 0x68030025),
        property<[](const C &) { return 0.0f; }, &C::setLeft>("Left", 0x68030024),
        property<&C::ScaleWidth, &C::setScaleWidth>("ScaleWidth", 0x68030023),
        property<[](const C &c) { return qint16(c.pctClient.scale()); }, &C::setScaleMode>("ScaleMode", 0x68030022),
        property<&C::ScaleHeight, &C::setScaleHeight>("ScaleHeight", 0x68030021),
        property<[](const C &c) { return c.MaxButton; }, &C::setMaxButton>("MaxButton", 0x68030020),
        property<[](const C &c) { return c.MinButton; }, &C::setMinButton>("MinButton", 0x6803001f),
        property<[](const C &c) { return c.ControlBox; }, &C::setControlBox>("ControlBox", 0x6803001e),
        property<[](const C &c) { return c.pctClient.visible(); }, &C::setClientView>("ClientView", 0x6803001d),
        method<&C::CLS>("CLS", 0x60030081),
        method<[](C &c, const QString &text) { c.pctClient.print(text, Surface::LineEnd::Without); }>("Prints",
                                                                                                      0x60030082),
        property<[](const C &c) { return float(c.pctClient.currentX); },
                 [](C &c, float v) { c.pctClient.currentX = v; }>("CurrentX", 0x6803001c),
        property<[](const C &c) { return float(c.pctClient.currentY); },
                 [](C &c, float v) { c.pctClient.currentY = v; }>("CurrentY", 0x6803001b),
        method<[](C &c, const QString &text) { return float(c.pctClient.textWidth(text)); }>("TextWidth", 0x60030083),
        method<[](C &c, const QString &text) { return float(c.pctClient.textHeight(text)); }>("TextHeight", 0x60030084),
        property<[](const C &c) { return c.pctClient.font().name; }, &C::setFontName>("FontName", 0x6803001a),
        property<[](const C &c) { return float(c.pctClient.font().size); }, &C::setFontSize>("FontSize", 0x68030019),
        quietly<Picture, &C::imgClient, &Image::picture, &Image::setPicture>("Picture", 0x68030018),
        stored<&C::ResizeOnPlay>("ResizeOnPlay", 0x68030017),
        measure<X, &C::imgClient, &Image::left, &Image::setLeft>("ImageLeft", 0x68030016),
        measure<Y, &C::imgClient, &Image::top, &Image::setTop>("ImageTop", 0x68030015),
        measure<X, &C::imgClient, &Image::width, &Image::setWidth>("ImageWidth", 0x68030014),
        measure<Y, &C::imgClient, &Image::height, &Image::setHeight>("ImageHeight", 0x68030013),
        method<&C::ImageMove>("ImageMove", 0x60030085),
        property<[](const C &c) { return c.imgClient.visible(); }, &C::setImageVisible>("ImageVisible", 0x68030012),
        property<[](const C &c) { return c.imgClient.stretch() ? -1.0f : 0.0f; }, &C::setStretch>("Stretch",
                                                                                                  0x68030011),
        measure<X, &C::lblClient, &Label::left, &Label::setLeft>("LabelLeft", 0x68030010),
        measure<Y, &C::lblClient, &Label::top, &Label::setTop>("LabelTop", 0x6803000f),
        measure<X, &C::lblClient, &Label::width, &Label::setWidth>("LabelWidth", 0x6803000e),
        measure<Y, &C::lblClient, &Label::height, &Label::setHeight>("LabelHeight", 0x6803000d),
        method<&C::LabelMove>("LabelMove", 0x60030086),
        through<bool, &C::lblClient, &Label::visible, &Label::setVisible>("LabelVisible", 0x6803000c),
        through<QString, &C::lblClient, &Label::caption, &Label::setCaption>("LabelCaption", 0x6803000b),
        through<Font, &C::lblClient, &Label::font, &Label::setFont>("LabelFont", 0x6803000a),
        property<[](const C &c) { return qint16(c.shpBox.border()); }, &C::setBoxBorderWidth>("BoxBorderWidth",
                                                                                              0x68030009),
        through<qint32, &C::shpBox, &Shape::foreColor, &Shape::setForeColor>("BoxBorderColor", 0x68030008),
        measure<X, &C::shpBox, &Shape::left, &Shape::setLeft>("BoxLeft", 0x68030007),
        guarded<Y, &C::shpBox, &Shape::top, &C::setBoxTop>("BoxTop", 0x68030006),
        guarded<X, &C::shpBox, &Shape::width, &C::setBoxWidth>("BoxWidth", 0x68030005),
        guarded<Y, &C::shpBox, &Shape::height, &C::setBoxHeight>("BoxHeight", 0x68030004),
        method<&C::BoxMove>("BoxMove", 0x60030087),
        property<[](const C &c) { return c.shpBox.visible(); }, &C::setBoxVisible>("BoxVisible", 0x68030003),
        property<[](const C &c) { return qint16(c.shpBox.kind()); }, &C::setBoxShape>("BoxShape", 0x68030002),
        writeOnly<[](C &, const QString &path) { basMDI::ErrorFileName = path; }>("ErrorFileName", 0x68030001),
        method<&C::ImageTone>("ImageTone", 0x60030088),
        method<&C::ImageResize>("ImageResize", 0x60030089),
        method<&C::Rotate>("Rotate", 0x6003008a),
        readOnly<&C::hDC>("hDC", 0x68030000),
        method<&C::ImagePush>("ImagePush", 0x6003008b),
        method<&C::ImagePop>("ImagePop", 0x6003008c),
    };
    return table;
}

}
