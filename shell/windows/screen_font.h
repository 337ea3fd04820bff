// Windows are designed for the standard dialog font. The user's own screen font stretches them by its measures.
#pragma once

class Form;

namespace basQuillon {

void ApplyUserFont(Form &); // Call it when the window loads; a second call changes nothing.

}
