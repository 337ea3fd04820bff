#include "build_windows.h"

#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/second_start.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "shell/session/close_down.h"
#include "shell/session/error_report.h"
#include "shell/session/frmMenu.h"
#include "shell/session/start_up.h"
#include "shell/windows/screen_font.h"

#include <iostream>

int main(int argc, char **argv)
try {
    return startProgram(argc, argv, [] {
        basQuillon::installErrorReporter();
        basQuillon::installUserFont();
        installInputMethod();
        basBrisk::buildWindows();
        onTermination(basQuillon::saveOpenWork, basQuillon::endWithSystem);
        answerSecondStart(the<frmMenu>());
        basQuillon::Main();
    });
}
catch (const Error &error) { // Nobody reports yet.
    std::cerr << error.text.toStdString() << std::endl;
    tried([&] { msgBox(error.text, Msg::Critical, "クイロン"); });
    return 1;
}
