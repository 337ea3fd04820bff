// The main menu's round look: five shaded balls on a ring, a title plate and a square for the menu.
#pragma once

#include "platform/controls/containers.h"
#include "platform/forms/form.h"

#include <array>
#include <QRectF>

class RoundLook {
public:
    enum Part { Objects, Estimates, Sites, Customers, Bills, Plate, Square };
    static constexpr Color ground = rgb(31, 41, 51);

    RoundLook() = default;
    RoundLook(double width, double height); // pixels

    QList<Form::Cut> MakeRegion() const;
    void DrawClient(PictureBox &, int hour, const std::array<bool, 5> &enabled) const;
    int hit(double x, double y) const; // It is -1 where there is no button.
    const QRectF &place(Part part) const { return places[part]; }

private:
    QPointF centre(int ball) const { return places[ball].center(); }
    void DrawButton(PictureBox &, int ball, int hour, bool enabled) const;
    void shade(PictureBox &, int ball, int hour) const;
    void band(PictureBox &, QPointF from, QPointF to) const;

    double width = 0, radius = 0; // of a ball
    std::array<QRectF, 7> places;
};
