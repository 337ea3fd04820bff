// A triangle, parallelogram or rhombus that fills its rectangle.
#pragma once

#include "types.h"
#include "platform/components/component.h"

class Polygon : public ComponentControl {
public:
    Polygon(In in, const char *name, const Place &place = {}, const QString &caption = {}, const Extra &extra = {})
        : ComponentControl("MDI.Polygon", in, name, place, caption, extra)
    {}
    const char *typeName() const override { return "Polygon"; }

    // A value outside its range changes nothing.
    tyPolygonStyle polygonStyle() const { return get<tyPolygonStyle>(0x68030005); }
    void setPolygonStyle(tyPolygonStyle v) { put(0x68030005, v); }
    tyTagPosition tagPosition() const { return get<tyTagPosition>(0x68030002); } // the side of the apex or slant
    void setTagPosition(tyTagPosition v) { put(0x68030002, v); }
    int tagPoint() const { return get<int>(0x68030001); } // where on it, in percent
    void setTagPoint(int v) { put(0x68030001, v); }
    tyBorderStyle borderStyle() const { return get<tyBorderStyle>(0x68030008); }
    void setBorderStyle(tyBorderStyle v) { put(0x68030008, v); }
    int borderWidth() const { return get<int>(0x68030007); } // pixels, 1 to 49
    void setBorderWidth(int v) { put(0x68030007, v); }
    Color borderColor() const { return get<Color>(0x6803000B); }
    void setBorderColor(Color v) { put(0x6803000B, v); }
    tyFillStyle fillStyle() const { return get<tyFillStyle>(0x68030004); }
    void setFillStyle(tyFillStyle v) { put(0x68030004, v); }
    Color fillColor() const { return get<Color>(0x68030003); }
    void setFillColor(Color v) { put(0x68030003, v); }
    tyBackStyle backStyle() const { return get<tyBackStyle>(0x6803000A); }
    void setBackStyle(tyBackStyle v) { put(0x6803000A, v); }
    Color backColor() const { return get<Color>(0x68030009); }
    void setBackColor(Color v) { put(0x68030009, v); }

protected:
    void raised(int event, const Variants &a) override
    {
        switch (event) {
        case 1: return on.click.raise(*this);
        case 3: return on.mouseDown.raise(*this, mouseOf(a));
        case 4: return on.mouseMove.raise(*this, mouseOf(a));
        case 5: return on.mouseUp.raise(*this, mouseOf(a));
        }
    }
};
