#include "polygon.h"

#include "through.h"

#include <cmath>

namespace mdi {

constexpr tyTagPosition noTagPosition{50}; // what a saved figure has that names none

template<auto field, int least, int most> Member Polygon::ranged(const char *name, quint32 id)
{
    using T = std::remove_cvref_t<decltype(std::declval<Polygon &>().*field)>;
    return property<[](const Polygon &p) { return p.*field; },
                    [](Polygon &p, const T &value) {
                        if (int(value) < least || (int(value) > most))
                            return;
                        p.*field = value;
                        p.DrawPolygon();
                    }>(name, id);
}

template<auto field> Member Polygon::color(const char *name, quint32 id)
{
    return property<[](const Polygon &p) { return p.*field; },
                    [](Polygon &p, Color value) {
                        p.*field = value;
                        p.DrawPolygon();
                    }>(name, id);
}

const Members &Polygon::members() const
{
    // The container's own members place and show the control.
    constexpr auto nothing = [](Polygon &, const Variant &) {};
    constexpr auto zero = [](const Polygon &) { return 0.0f; };
    static const Members table{
        property<[](const Polygon &) { return Variant(); }, nothing>("Visible", PolygonId::Visible),
        color<&Polygon::BorderColor>("BorderColor", PolygonId::BorderColor),
        ranged<&Polygon::BackStyle, 0, 1>("BackStyle", PolygonId::BackStyle),
        property<[](const Polygon &p) { return p.surface.backColor(); },
                 [](Polygon &p, Color c) {
                     p.surface.setBackColor(c);
                     p.DrawPolygon();
                 }>("BackColor", PolygonId::BackColor),
        ranged<&Polygon::BorderStyle, 0, 6>("BorderStyle", PolygonId::BorderStyle),
        ranged<&Polygon::BorderWidth, 1, 49>("BorderWidth", PolygonId::BorderWidth),
        property<zero, nothing>("Height", PolygonId::Height),
        ranged<&Polygon::PolygonStyle, 0, 4>("PolygonStyle", PolygonId::PolygonStyle),
        ranged<&Polygon::FillStyle, 0, 1>("FillStyle", PolygonId::FillStyle),
        color<&Polygon::FillColor>("FillColor", PolygonId::FillColor),
        ranged<&Polygon::TagPosition, 0, 3>("TagPosition", PolygonId::TagPosition),
        ranged<&Polygon::TagPoint, 0, 100>("TagPoint", PolygonId::TagPoint),
        property<zero, nothing>("Width", PolygonId::Width),
    };
    return table;
}

Polygon::Polygon(ComponentControl &control) : Component(control)
{
    surface.on.click = [this] { raise(PolygonId::ClickEvent); };
    surface.on.mouseDown = passOn(PolygonId::MouseDownEvent);
    surface.on.mouseMove = passOn(PolygonId::MouseMoveEvent);
    surface.on.mouseUp = passOn(PolygonId::MouseUpEvent);
}

void Polygon::readProperties(const PropertyBag &bag)
{
    tried([&] { extender.setLeft(bag.read("Left", extender.left())); });
    tried([&] { extender.setTop(bag.read("Top", extender.top())); });
    BackStyle = bag.read("BackStyle", tyBackStyle::不透明);
    surface.setBackColor(bag.read("BackColor", SystemColor::Face));
    FillStyle = bag.read("FillStyle", tyFillStyle::不透明);
    BorderStyle = bag.read("BorderStyle", tyBorderStyle::実線);
    BorderWidth = bag.read("BorderWidth", qint16(1));
    FillColor = bag.read("FillColor", Black);
    BorderColor = bag.read("BorderColor", Black);
    PolygonStyle = bag.read("PolygonStyle", tyPolygonStyle::三角);
    TagPosition = bag.read("TagPosition", noTagPosition);
    TagPoint = bag.read("TagPoint", qint16(0));
    resize();
}

void Polygon::writeProperties(PropertyBag &bag) const
{
    bag.write("Left", extender.left(), 0);
    bag.write("Top", extender.top(), 0);
    bag.write("Width", 0.0f, 3000);
    bag.write("Height", 0.0f, 600);
    bag.write("BackStyle", BackStyle, tyBackStyle::不透明);
    bag.write("BackColor", surface.backColor(), SystemColor::Face);
    bag.write("Fillstyle", FillStyle, tyFillStyle::不透明);
    bag.write("BorderStyle", BorderStyle, tyBorderStyle::実線);
    bag.write("BorderWidth", BorderWidth, 1);
    bag.write("FillColor", FillColor, Black);
    bag.write("BorderColor", BorderColor, Black);
    bag.write("PolygonStyle", PolygonStyle, tyPolygonStyle::三角);
    bag.write("TagPosition", TagPosition, noTagPosition);
    bag.write("TagPoint", TagPoint, 0);
}

void Polygon::resize()
{
    surface.place({0, 0, extender.width(), extender.height()});
    DrawPolygon();
}

void Polygon::DrawPolygon()
{
    surface.setVisible(BackStyle == tyBackStyle::不透明);
    surface.clear();
    surface.drawStyle = BorderStyle > tyBorderStyle::透明 ? DrawStyle::Solid : DrawStyle(BorderStyle);
    surface.drawWidth = BorderWidth;
    surface.fillStyle = FillStyle == tyFillStyle::不透明 ? ::FillStyle::Solid : ::FillStyle::None;
    surface.fillColor = FillColor;
    if (const QList<QPointF> corners = vertices(); !corners.isEmpty())
        surface.polygon(corners, BorderColor, Surface::Paint::Outline);
}

QList<QPointF> Polygon::vertices() const
{
    const double w = extender.width(), h = extender.height(), inset = float(BorderWidth * 15 * 0.6);
    QList<QPointF> corners = PolygonStyle == tyPolygonStyle::三角         ? TriangleVertices(w, h, inset)
                             : PolygonStyle == tyPolygonStyle::平行四辺形 ? QuadVertices(w, h, inset)
                             : PolygonStyle == tyPolygonStyle::菱形       ? RhombusVertices(w, h, inset)
                                                                          : QList<QPointF>();
    for (QPointF &corner : corners)
        corner = {std::nearbyint(corner.x()), std::nearbyint(corner.y())};
    return corners;
}

QList<QPointF> Polygon::TriangleVertices(double w, double h, double i) const
{
    const double p = TagPoint / 100.0;
    switch (TagPosition) {
    case tyTagPosition::上: return {{i, h - i}, {w - i, h - i}, {w * p, i}};
    case tyTagPosition::下: return {{i, i}, {w - i, i}, {w * p, h - i}};
    case tyTagPosition::左: return {{w - i, i}, {w - i, h - i}, {0, h * p}};
    case tyTagPosition::右: return {{i, i}, {i, h - i}, {w - i, h * p}};
    }
    return {};
}

QList<QPointF> Polygon::QuadVertices(double w, double h, double i) const
{
    const double p = TagPoint / 100.0, q = 1 - p;
    switch (TagPosition) {
    case tyTagPosition::上: return {{i, i}, {(w - i) * p, i}, {w - i, h - i}, {(w - i) * q + i, h - i}};
    case tyTagPosition::下: return {{w * q, i}, {w - i, i}, {w * p, h - i}, {i, h - i}};
    case tyTagPosition::左: return {{i, i}, {w - i, h * q}, {w - i, h - i}, {i, h * p}};
    case tyTagPosition::右: return {{i, h * q}, {w - i, i}, {w - i, h * p}, {i, h - i}};
    }
    return {};
}

QList<QPointF> Polygon::RhombusVertices(double w, double h, double i) const
{
    const double p = TagPoint / 100.0, q = 1 - p;
    return {{w * p, i}, {w - i, h * p}, {w * q, h - i}, {i, h * q}};
}

}
