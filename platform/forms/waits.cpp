#include "waits.h"

#include "focus.h"
#include "form.h"
#include "key_queue.h"
#include "modal.h"
#include "router.h"
#include "platform/core/application.h"
#include "platform/graphics/painting.h"
#include "platform/system/copied_text.h"
#include "platform/system/system.h"

#include <map>
#include <QThreadPool>

namespace {

std::map<const Form *, int> waits; // the newest wait of each form; it ends the older ones
bool ended = false;

// Under Wayland itself no program may place its windows, and keys typed ahead of one are lost. Its desktops offer X11
// too. The programs that this one starts choose for themselves.
Router *makeApplication(int &argc, char **argv)
{
    constexpr const char *choice = "QT_QPA_PLATFORM";
    const bool open = !qEnvironmentVariableIsSet(choice) && qEnvironmentVariableIsSet("DISPLAY");
    if (open)
        qputenv(choice, "xcb");
    auto *const application = new Router(argc, argv); // never deleted: forms may be static
    if (open)
        qunsetenv(choice);
    return application;
}

}

void doEvents()
{
    needApplication();
    const Focus::Nested nested;
    Router::handleEvents();
}

void breathe()
{
    needApplication();
    Router::breathe(Router::Work::Whole);
}

void breatheStoppably(Form *buttonsOf)
{
    needApplication();
    Router::breathe(Router::Work::Stoppable, buttonsOf);
}

bool isModalOpen()
{
    return QApplication::activeModalWidget();
}

// The condition is asked after every event, and often enough to see a file or the clock change.
Wait waitUntil(const std::function<bool()> &condition, double seconds, Form *with)
{
    needApplication();
    constexpr double pause = 0.05;
    const std::shared_ptr<Form> held = with ? with->weak_from_this().lock() : nullptr;
    const double end = monotonic() + seconds;
    const int number = with ? ++waits[with] : 0;
    const Focus::Nested nested;
    while (!condition()) {
        if (ended || !Router::hasEvents() || (with && (!with->isLoaded() || waits[with] != number)))
            return Wait::Gone;
        const double left = seconds > 0 ? end - monotonic() : pause;
        if (left <= 0)
            return Wait::TimeOut;
        Router::wait(int(std::min(left, pause) * 1000) + 1);
    }
    return Wait::Done;
}

int startProgram(int argc, char **argv, const std::function<void()> &main)
{
    if (CopiedText::keeps(argc, argv))
        return 0;
    KeyQueue::prepare();
    Router *const application = makeApplication(argc, argv);
    const std::unique_ptr<KeyQueue> keys = KeyQueue::onX11();
    main();
    while (!Form::all().empty())
        application->wait();
    ended = true;
    CopiedText::handOver();
    QThreadPool::globalInstance()->waitForDone(); // The statics that it may still work on go next.
    return 0;
}
