// What lies behind the other controls of its container until toFront() lifts it.
#pragma once

#include "platform/forms/control.h"
#include "platform/forms/surface.h"

class Image : public Control {
public:
    Image(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Image"; }
    Picture picture() const;
    void setPicture(const Picture &);
    bool stretch() const; // Unless it stretches, it takes the picture's size.
    void setStretch(bool);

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
    Twips x1() const;
    Twips y1() const;
    Twips x2() const;
    Twips y2() const;
    void setPoints(Twips x1, Twips y1, Twips x2, Twips y2);
    using Control::place;
    void place(const Place &, At = {}) override; // The ends keep their corners.
    int lineWidth() const;                       // pixels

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
    Kind kind() const;
    void setKind(Kind);
    Color fillColor() const; // notSet: not filled
    void setFillColor(Color);
    DrawMode drawMode() const;
    void setDrawMode(DrawMode);

private:
    std::unique_ptr<View> makeView() override;
    struct Look {
        Kind kind;
        Color fill;
        DrawMode mode;
    };
    Kept<Look> aspect;
};
