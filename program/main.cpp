#include "build_windows.h"

#include "input/clsKeyin.h"
#include "platform/waits.h"
#include "shell/error_report.h"
#include "shell/start_up.h"

int main(int argc, char **argv)
{
    return startProgram(argc, argv, [] {
        basQuillon::installErrorReporter();
        installInputMethod();
        basBrisk::buildWindows();
        basQuillon::Main();
    });
}
