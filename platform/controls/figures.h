// What lies behind the other controls of its container until toFront() lifts it.
#pragma once

#include "platform/forms/control.h"
#include "platform/forms/surface.h"

class Image : public Control {
public:
    Image(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Image"; }
    Picture picture() const { return aspect->picture; }
    void setPicture(const Picture &);
    bool stretch() const { return aspect->stretch; } // Unless it stretches, it takes the picture's size.
    void setStretch(bool stretches) { set(aspect->stretch, stretches); }

private:
    std::unique_ptr<View> makeView() override;
    void changed() override;
    struct Look {
        Picture picture;
        bool stretch;
    };
    Kept<Look> aspect;
};

class Line : public Control { // lets the mouse through
public:
    Line(In, const char *name, Twips x1, Twips y1, Twips x2, Twips y2, Color = Black, int width = 1);
    const char *typeName() const override { return "Line"; }
    Twips x1() const { return aspect->x1; }
    Twips y1() const { return aspect->y1; }
    Twips x2() const { return aspect->x2; }
    Twips y2() const { return aspect->y2; }
    void setPoints(Twips x1, Twips y1, Twips x2, Twips y2);
    using Control::place;
    void place(const Place &, At = {}) override;    // The ends keep their corners.
    int lineWidth() const { return aspect->width; } // pixels

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        Twips x1, y1, x2, y2;
        int width;
    };
    Kept<Look> aspect;
};

class Shape : public Control { // lets the mouse through; border() is its line's width in pixels
public:
    enum Kind { Rectangle, Square, Oval, Circle, RoundedRectangle, RoundedSquare };
    Shape(In, const char *name, const Place & = {}, Kind = Rectangle, const Extra & = {});
    const char *typeName() const override { return "Shape"; }
    Kind kind() const { return aspect->kind; }
    void setKind(Kind kind) { set(aspect->kind, kind); }
    Color fillColor() const { return aspect->fill; } // notSet: not filled
    void setFillColor(Color color) { set(aspect->fill, color); }
    DrawMode drawMode() const { return aspect->mode; }
    void setDrawMode(DrawMode mode) { set(aspect->mode, mode); }

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        Kind kind;
        Color fill;
        DrawMode mode;
    };
    Kept<Look> aspect;
};
