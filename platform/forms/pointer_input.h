// What the mouse does: presses and clicks, the wheel, drags inside the program and drops from outside.
#pragma once

class Control;
class QDropEvent;
class QMouseEvent;
class QWheelEvent;
class QWidget;

namespace PointerInput {

bool mouse(QWidget &receiver, QMouseEvent &); // each: true when done with
bool wheel(QWidget &receiver, QWheelEvent &);
bool drop(QWidget &receiver, QDropEvent &); // It is also called while the thing is only carried over.
void beginDrag(Control &source);
void separatePresses(); // After a key or a turn of the wheel two quick presses are no double click.

}
