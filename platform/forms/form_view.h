// The window of a form: menu bar and client area. What the program sets holds at once; the window manager follows
// when and how it likes, and only what it does by itself comes back.
#pragma once

#include "form.h"
#include "view.h"

#include <optional>
#include <QTimer>

class QMenuBar;

constexpr int menuBarHeight = 24; // pixels

class FormView final : public Control::View {
public:
    explicit FormView(Form &);

    QWidget *client(int) const override { return area; }
    void update() override;
    void place() override;
    void paint(QPainter &) override;
    QPointF scaled(QPointF pixels) const override;
    void updateFlags();
    void updateMenu();
    void updateState();
    void show(bool modal);
    void hide();
    void bringToFront();
    bool isBeingTurnedTo() const { return turning.isActive(); }

    // From the window system.
    void resized(QSize);
    void moved(QPoint);
    void turnedTo();
    void stateChanged();

    Form &form;
    QWidget *const area;
    QMenuBar *menuBar = nullptr;
    std::optional<Place> normal; // where the window stood when it was last neither maximised nor minimised

private:
    QSize wanted() const;
    void push();
    void keepPlace();
    void restore();
    bool meetsTopMostWindow() const;
    QList<QSize> sent; // sizes that the window system may still repeat
    QTimer repeating;  // it does so for a while
    int rounds = 0;
    QTimer keeping; // Until it stands still, its size may already be that of the maximised window.
    QTimer pushing; // The program's own wish waits until the user has finished resizing.
    QTimer turning; // The window has got the keys, and its form is about to become the active one.
    bool userResizes = false;
    bool isSeen = false; // since it was last shown
    bool lifted = false; // Behind a window that stays on top, a modal one could be neither seen nor answered.
    qint64 placed = 0;
    std::optional<QPoint> stands; // the corner that was last asked for or told
};
