#pragma once

class Form;

// A second copy of the program ends at once. Whoever started it looks for this one, which then comes forward: with its
// open question, or else with the main window and the one that was used last.
void answerSecondStart(Form &mainWindow);
