#include "termination.h"

#include "form.h"
#include "router.h"
#include "view.h"
#include "platform/core/application.h"

#include <csignal>
#include <iostream>
#include <optional>
#include <QDialog>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QThread>
#include <QTimer>
#include <sys/eventfd.h>
#include <unistd.h>

namespace {

constexpr unsigned graceSeconds = 30;
int bell = -1;
std::function<bool()> saveAll;
std::function<void()> endProgram;
std::optional<Unattended> lastMoments;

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

// What asked it goes on with the answer "no", and lets go of its document.
bool closeQuestion()
{
    QWidget *const modal = QApplication::activeModalWidget();
    if (auto *const dialog = qobject_cast<QDialog *>(modal)) {
        dialog->reject();
        return true;
    }
    const Control::View *const view = modal ? Control::View::of(modal) : nullptr;
    if (!view || !view->control || !view->control->form().overModal)
        return false;
    view->control->form().hide();
    return true;
}

// Work that only breathes must not be broken into, by this no more than by a key.
void endBetweenWork()
{
    constexpr int pause = 50;
    if (Router::isBreathing() || closeQuestion())
        QTimer::singleShot(pause, qApp, endBetweenWork);
    else
        endProgram();
}

// When the connection to the screen breaks, Qt says so and leaves by exit() at once: no event comes any more, and there
// is no other notice.
void hear(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    static bool isOver = false;
    std::cerr << qFormatLogMessage(type, context, message).toStdString() << std::endl;
    const bool isBroken =
        message.startsWith("The X11 connection broke") || message.startsWith("The Wayland connection");
    if (!isBroken || QThread::currentThread() != qApp->thread() || std::exchange(isOver, true))
        return;
    ::alarm(graceSeconds);
    lastMoments.emplace();
    Router::stopEvents();
    saveAll();
    endProgram();
}

// At a log-out the session asks first, and tells to quit when no program has objected.
class Quitting : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        const bool isQuit = receiver == qApp && event->type() == QEvent::Quit;
        if (isQuit)
            ring(0);
        return isQuit;
    }
};

}

void onTermination(std::function<bool()> save, std::function<void()> end)
{
    needApplication();
    saveAll = std::move(save);
    endProgram = std::move(end);
    qInstallMessageHandler(hear);
    bell = ::eventfd(0, EFD_CLOEXEC);
    if (bell < 0)
        return;
    auto *const listener = new QSocketNotifier(bell, QSocketNotifier::Read, qApp);
    QObject::connect(listener, &QSocketNotifier::activated, qApp, [listener] {
        listener->setEnabled(false);
        lastMoments.emplace();
        saveAll();
        endBetweenWork();
    });
    for (const int number : {SIGTERM, SIGHUP, SIGINT})
        catchSignal(number);
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, [](QSessionManager &session) {
        const Unattended nobodyWaits;
        if (!saveAll())
            session.cancel();
    });
    qApp->installEventFilter(new Quitting(qApp));
}
