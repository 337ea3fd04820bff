// Windows are designed for the standard dialog font. The user's own screen font stretches them by its measures.
#pragma once

class Form;

namespace basQuillon {

// Each window that has loaded gets it. One that places its controls while it loads calls it before; a second call
// changes nothing.
void ApplyUserFont(Form &);

void installUserFont();

}
