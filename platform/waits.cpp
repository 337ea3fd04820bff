#include "focus.h"
#include "form.h"
#include "painting.h"
#include "router.h"
#include "system.h"

void doEvents()
{
    needApplication();
    const Focus::Nested nested;
    QApplication::processEvents();
}

int startProgram(int argc, char **argv, const std::function<void()> &main)
{
    auto *const application = new Router(argc, argv);           // never deleted: forms may be static
    main();
    while (!Form::all().empty())
        application->wait();
    return 0;
}
