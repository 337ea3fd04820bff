// For other programs, which load the library too: a triangle, parallelogram or rhombus that fills its rectangle.
#pragma once

#include "ids.h"
#include "types.h"
#include "platform/components/component.h"

class Polygon : public ComponentControl {
public:
    Polygon(In in, const char *name, const Place &place = {}, const QString &caption = {}, const Extra &extra = {})
        : ComponentControl("MDI.Polygon", in, name, place, caption, extra)
    {}
    const char *typeName() const override { return "Polygon"; }

    // A value outside its range changes nothing.
    tyPolygonStyle polygonStyle() const { return get<tyPolygonStyle>(PolygonId::PolygonStyle); }
    void setPolygonStyle(tyPolygonStyle v) { put(PolygonId::PolygonStyle, v); }
    // The side of the apex or slant, and where on it, in percent.
    tyTagPosition tagPosition() const { return get<tyTagPosition>(PolygonId::TagPosition); }
    void setTagPosition(tyTagPosition v) { put(PolygonId::TagPosition, v); }
    int tagPoint() const { return get<int>(PolygonId::TagPoint); }
    void setTagPoint(int v) { put(PolygonId::TagPoint, v); }
    tyBorderStyle borderStyle() const { return get<tyBorderStyle>(PolygonId::BorderStyle); }
    void setBorderStyle(tyBorderStyle v) { put(PolygonId::BorderStyle, v); }
    int borderWidth() const { return get<int>(PolygonId::BorderWidth); } // pixels, 1 to 49
    void setBorderWidth(int v) { put(PolygonId::BorderWidth, v); }
    Color borderColor() const { return get<Color>(PolygonId::BorderColor); }
    void setBorderColor(Color v) { put(PolygonId::BorderColor, v); }
    tyFillStyle fillStyle() const { return get<tyFillStyle>(PolygonId::FillStyle); }
    void setFillStyle(tyFillStyle v) { put(PolygonId::FillStyle, v); }
    Color fillColor() const { return get<Color>(PolygonId::FillColor); }
    void setFillColor(Color v) { put(PolygonId::FillColor, v); }
    tyBackStyle backStyle() const { return get<tyBackStyle>(PolygonId::BackStyle); }
    void setBackStyle(tyBackStyle v) { put(PolygonId::BackStyle, v); }
    Color backColor() const { return get<Color>(PolygonId::BackColor); }
    void setBackColor(Color v) { put(PolygonId::BackColor, v); }

protected:
    void raised(int event, const Variants &a) override
    {
        switch (event) {
        case PolygonId::ClickEvent: return on.click.raise(*this);
        case PolygonId::MouseDownEvent: return on.mouseDown.raise(*this, mouseOf(a));
        case PolygonId::MouseMoveEvent: return on.mouseMove.raise(*this, mouseOf(a));
        case PolygonId::MouseUpEvent: return on.mouseUp.raise(*this, mouseOf(a));
        }
    }
};
