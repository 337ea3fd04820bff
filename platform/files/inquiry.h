// A question to a server that may be slow or dead, while the program goes on. A copy of the program asks it: nothing
// that the question reads changes meanwhile, files and paths need no locks, and what it changes in memory is lost.
#pragma once

#include <functional>
#include <optional>
#include <QByteArray>

class Inquiry {
public:
    Inquiry() = default;
    Inquiry(const Inquiry &) = delete;
    ~Inquiry() { drop(); }

    // Until it is answered no other is asked. One that fails has an empty answer.
    void ask(const std::function<QByteArray()> &question);
    bool isOpen() const { return end >= 0; }
    std::optional<QByteArray> answer(int milliseconds = 0); // Waits no longer than this.

private:
    void drop();

    int end = -1; // of a pipe
    QByteArray heard;
};
