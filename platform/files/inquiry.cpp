#include "inquiry.h"

#include "platform/core/errors.h"

#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <QDeadlineTimer>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

static void answerTo(int end, const std::function<QByteArray()> &question)
{
    // A file that took the place of the standard output would get what libraries write there.
    ::dup2(end, 0);
    ::close_range(1, ~0U, 0);
    ::open("/dev/null", O_RDWR);
    ::dup(1);
    QByteArray answer;
    tried([&] { answer = question(); });
    for (ssize_t written = 0; !answer.isEmpty() && written >= 0; answer.remove(0, written))
        written = ::write(0, answer.constData(), size_t(answer.size()));
}

void Inquiry::ask(const std::function<QByteArray()> &question)
{
    int ends[2];
    if (isOpen() || ::pipe2(ends, O_CLOEXEC) != 0)
        return;
    // What hangs holds no file of ours, and ends when the server does answer. Nobody waits for it: the system may even
    // keep a child from ending while it closes the files that it has inherited.
    static std::vector<pid_t> children;
    std::erase_if(children, [](pid_t child) { return ::waitpid(child, nullptr, WNOHANG) != 0; });
    const pid_t child = ::fork();
    if (child == 0) {
        answerTo(ends[1], question);
        ::_exit(0);
    }
    ::close(ends[1]);
    if (child > 0)
        children.push_back(child);
    end = ends[0];
}

std::optional<QByteArray> Inquiry::answer(int milliseconds)
{
    const QDeadlineTimer limit(milliseconds);
    while (isOpen()) {
        pollfd wait = {end, POLLIN, 0};
        const int ready = ::poll(&wait, 1, int(limit.remainingTime()));
        if (ready < 0 && errno == EINTR)
            continue;
        if (ready <= 0)
            break;
        char part[4096];
        const ssize_t got = ::read(end, part, sizeof part);
        if (got > 0) {
            heard.append(part, got);
            continue;
        }
        drop();
        return std::exchange(heard, {});
    }
    return {};
}

void Inquiry::drop()
{
    if (isOpen())
        ::close(std::exchange(end, -1));
}
