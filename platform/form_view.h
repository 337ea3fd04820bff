// The window of a form: menu bar and client area.
#pragma once

#include "form.h"
#include "view.h"

class QMenuBar;

constexpr int menuBarHeight = 24;           // pixels

class FormView final : public Control::View {
public:
    explicit FormView(Form &);

    QWidget *client(int) const override { return area; }
    bool takesFocus() const override { return true; }
    void update() override;
    void place() override;
    void paint(QPainter &) override;
    QPointF scaled(QPointF pixels) const override;
    void setFlags();
    void show(), hide(), bringToFront();

    Form &form;
    QWidget *const area;
};
