// Small things that several windows do with their controls.
#pragma once

#include "platform/controls/buttons.h"
#include "platform/controls/text_box.h"
#include "platform/forms/array.h"
#include "platform/forms/form.h"
#include "platform/grid/grid.h"

#include <optional>

namespace basQuillon {

// One notch is one line. limit: a grid's last row, 0 for none; of a panel: not 0 scrolls across. What is being typed in
// the window goes on.
void WheelScroll(Control &, const Wheel &, int limit = 0);

enum Keep { KeepNeither, KeepFirst, KeepSecond };
// Each takes the other's text, or its date, when it has none.
void CopyIfBlank(QString &, QString &, Keep = KeepNeither);

int OptionIndex(Array<OptionButton> &);               // It is -1 when none is chosen.
bool ScreenSaverActive(std::optional<bool> set = {}); // switches it, or only tells

// What follows is for other editions.
void PlaceCellEditor(Grid &, Control &editor); // It covers the current cell, and hides while that is out of view.
void CopyIfBlank(TextBox &, TextBox &, Keep = KeepNeither);
void SetBorderStyle(Form &, Border); // The window keeps its outer size.
void DrawBox(Surface &, double left, double top, double right, double bottom);
bool TabKeyDown(bool &shift);
bool KeyToggled(int virtualKey);

}
