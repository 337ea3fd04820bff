#pragma once

class TextBox;

// Lets the user drag a copy of the selected text out of a box, also into another program. In a box of one line
// the selection then stays in sight while the keys go elsewhere. Call it when the form has been loaded.
void allowDraggingOut(TextBox &);
