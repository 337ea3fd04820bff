#pragma once

class TextBox;

// Lets the user drag a copy of the selected text out of a box of one line, also into another program.
// The selection then stays in sight while the keys go elsewhere. Call it when the form has been loaded.
void allowDraggingOut(TextBox &);
