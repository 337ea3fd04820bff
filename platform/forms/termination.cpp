#include "termination.h"

#include "router.h"
#include "platform/core/application.h"

#include <csignal>
#include <QSocketNotifier>
#include <QTimer>
#include <sys/eventfd.h>
#include <unistd.h>

namespace {

constexpr unsigned graceSeconds = 30;
int bell = -1;

void ring(int)
{
    static volatile std::sig_atomic_t hasRung = 0;
    if (hasRung)
        return;
    hasRung = 1;
    ::alarm(graceSeconds);
    ::eventfd_write(bell, 1);
}

void catchSignal(int number)
{
    struct sigaction action = {};
    if (::sigaction(number, nullptr, &action) != 0 || action.sa_handler == SIG_IGN)
        return; // Whoever started the program wants it to outlive this signal.
    action.sa_handler = ring;
    action.sa_flags = SA_RESTART;
    ::sigaction(number, &action, nullptr);
}

// Work that only breathes must not be broken into, by this no more than by a key.
void runBetweenWork(const std::function<void()> &end)
{
    constexpr int pause = 50;
    if (Router::isBreathing())
        QTimer::singleShot(pause, qApp, [end] { runBetweenWork(end); });
    else
        end();
}

}

void onTermination(std::function<void()> save, std::function<void()> end)
{
    needApplication();
    bell = ::eventfd(0, EFD_CLOEXEC);
    if (bell < 0)
        return;
    auto *const listener = new QSocketNotifier(bell, QSocketNotifier::Read, qApp);
    QObject::connect(listener, &QSocketNotifier::activated, qApp, [listener, save, end] {
        listener->setEnabled(false);
        save();
        runBetweenWork(end);
    });
    for (const int number : {SIGTERM, SIGHUP, SIGINT})
        catchSignal(number);
}
