#include "termination.h"

#include "form.h"
#include "router.h"
#include "view.h"
#include "platform/core/application.h"
#include "platform/system/system.h"
#include "platform/system/x_library.h"

#include <csignal>
#include <iostream>
#include <optional>
#include <QDeadlineTimer>
#include <QDialog>
#include <QFileInfo>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QThread>
#include <QTimer>
#include <sys/eventfd.h>
#include <unistd.h>
#include <X11/ICE/ICElib.h>

namespace {

constexpr unsigned graceSeconds = 30;
int bell = -1;
std::function<bool()> saveAll;
std::function<void()> endProgram;
std::optional<double> endOfWaiting;
std::optional<LastMoments> lastMoments;

void ring(int = 0)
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

// The screen or the session manager may go at any moment, and then the next event leaves no way back. So none is taken
// until everything is saved or given back.
bool saveUndisturbed()
{
    const Router::Standstill noEvents;
    return saveAll();
}

void endUndisturbed()
{
    const Router::Standstill noEvents;
    endProgram();
}

// A message, a file dialog or a status box: some command stands still until it is answered.
QWidget *openQuestion()
{
    QWidget *const modal = QApplication::activeModalWidget();
    const Control::View *const view = modal ? Control::View::of(modal) : nullptr;
    const bool asks = qobject_cast<QDialog *>(modal) || (view && view->control && view->control->form().overModal);
    return asks ? modal : nullptr;
}

// What asked goes on with the answer "no", and lets go of its document.
void dismiss(QWidget &question)
{
    if (auto *const dialog = qobject_cast<QDialog *>(&question))
        dialog->reject();
    else
        Control::View::of(&question)->control->form().hide();
}

// Work that only breathes must not be broken into, by this no more than by a key, unless it takes too long.
void endBetweenWork()
{
    constexpr int pause = 10, patience = 1000 * (graceSeconds - 10); // milliseconds
    static const QDeadlineTimer limit(patience);
    const bool isWorking = Router::isBreathing() && !limit.hasExpired();
    QWidget *const question = isWorking ? nullptr : openQuestion();
    if (!isWorking && !question)
        return endUndisturbed();
    if (question)
        dismiss(*question);
    QTimer::singleShot(pause, qApp, endBetweenWork);
}

// No event comes any more, and whoever has noticed it first leaves at once.
void loseScreen()
{
    if (QThread::currentThread() != qApp->thread() || !Router::hasEvents())
        return;
    ::alarm(graceSeconds);
    lastMoments.emplace();
    saveUndisturbed();
    endUndisturbed();
}

// When the connection to the screen breaks, Qt says so and calls exit(). There is no other notice.
void hear(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    std::cerr << qFormatLogMessage(type, context, message).toStdString() << std::endl;
    const bool isBroken =
        message.startsWith("The X11 connection broke") || message.startsWith("The Wayland connection");
    if (isBroken)
        loseScreen();
}

// Left to itself, the library calls exit() when the session manager has gone.
void loseSession(IceConn)
{
    ring();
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
            ring();
        return isQuit;
    }
};

}

LastMoments::LastMoments()
{
    endOfWaiting = monotonic() + 10;
}

LastMoments::~LastMoments()
{
    endOfWaiting.reset();
}

bool LastMoments::areOver()
{
    return endOfWaiting && monotonic() > *endOfWaiting;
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
        saveUndisturbed();
        endBetweenWork();
    });
    for (const int number : {SIGTERM, SIGHUP, SIGINT})
        catchSignal(number);
    IceSetIOErrorHandler(loseSession);
    onLostScreen(loseScreen);
    std::signal(SIGPIPE, [](int) {}); // The last word to a session that has gone would be the program's, too.
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, [](QSessionManager &session) {
        const LastMoments untilTheSessionEnds;
        if (!saveUndisturbed() && !openQuestion()) // What a question holds up is saved when the session tells to quit.
            session.cancel();
    });
    // The next session starts the program anew, and would not know where its files are.
    QObject::connect(qApp, &QGuiApplication::saveStateRequest, [](QSessionManager &session) {
        if (const QString home = qEnvironmentVariable("BRISK_HOME"); !home.isEmpty())
            session.setRestartCommand(QStringList{"env", "BRISK_HOME=" + QFileInfo(home).absoluteFilePath()} +
                                      session.restartCommand());
    });
    qApp->installEventFilter(new Quitting(qApp));
}
