// Lines of text below each other: what list boxes, outlines and folder lists show and combo boxes drop down.
#pragma once

#include "platform/graphics/painting.h"

#include <functional>
#include <QWidget>

class QScrollBar;

class LineList : public QWidget {
public:
    enum class Sign { None, Leaf, Closed, Open };
    // The text is pressed, the mouse is dragged onto it, or the sign before it is pressed.
    enum class Touch { Press, Drag, Sign };
    struct Line {
        QString text;
        int indent = 0;
        Sign sign = Sign::None;
        bool selected = false, current = false;
    };
    struct Look {
        Font font;
        QColor text, ground;
        bool focused = false;
    };

    explicit LineList(QWidget *parent = nullptr);

    std::function<Look()> look;
    std::function<Line(int)> line;                // asked for those in view
    std::function<void(int line, Touch)> touched; // Below the last line it gets -1.
    std::function<void(int line)> entered;        // A double click enters a line.
    std::function<void(int top)> scrolled;

    void show(int count, int top); // Call it after every change.
    int fitting() const;           // whole lines, one at least
    int limit() const { return std::max(0, count - fitting()); }
    int revealing(int line) const;           // the first line with which it is seen
    int key(int pressedKey, int from) const; // where arrows and page keys lead from there
    static int lineHeight(const Font &);

protected:
    void mousePressEvent(QMouseEvent *) override;
    void mouseMoveEvent(QMouseEvent *) override;
    int lineAt(QPoint) const; // It is -1 below the last line.

private:
    void paintEvent(QPaintEvent *) override;
    void resizeEvent(QResizeEvent *) override { show(count, top); }
    void mouseDoubleClickEvent(QMouseEvent *) override;
    void wheelEvent(QWheelEvent *) override;
    QRect inner() const { return rect().adjusted(1, 1, -1, -1); }

    QScrollBar *const bar;
    int count = 0, top = 0, turned = 0;
    bool held = false;
};
