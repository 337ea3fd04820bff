// A triangle, parallelogram or rhombus that fills its own rectangle.
#pragma once

#include "controls/mdi/ids.h"
#include "controls/mdi/types.h"
#include "platform/components/component.h"
#include "platform/controls.h"

namespace mdi {

class Polygon final : public Component {
public:
    explicit Polygon(ComponentControl &);

    const Members &members() const override;
    void initProperties() override { resize(); }
    void readProperties(const PropertyBag &) override;
    void writeProperties(PropertyBag &) const override;
    void resize() override;
    bool takesFocus() const override { return false; }

    QList<QPointF> vertices() const; // twips; none where the style or the tag position has no rule

private:
    template<auto field, int least, int most> static Member ranged(const char *name, quint32 id);
    template<auto field> static Member color(const char *name, quint32 id);
    void DrawPolygon();
    QList<QPointF> TriangleVertices(double w, double h, double i) const;
    QList<QPointF> QuadVertices(double w, double h, double i) const;
    QList<QPointF> RhombusVertices(double w, double h, double i) const;

    PictureBox surface{part(), "surface", {}, "", {.border = 0}};
    tyPolygonStyle PolygonStyle = tyPolygonStyle::三角;
    tyFillStyle FillStyle = tyFillStyle::不透明;
    tyBorderStyle BorderStyle = tyBorderStyle::実線;
    tyBackStyle BackStyle = tyBackStyle::不透明;
    tyTagPosition TagPosition = tyTagPosition::上;
    qint16 BorderWidth = 1, TagPoint = 50;
    Color BorderColor = Black, FillColor = Black;
};

}
