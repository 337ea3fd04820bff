// Somebody at the screen while a test waits for his answer.
#pragma once

#include "driver.h"

#include "platform/controls/timer.h"

#include <QDeadlineTimer>

// Acts on the next window of a class once it is up, or ready for him, as a user would. Nobody else could close the
// window that stands there in its place, so when he has waited too long the test ends.
template<class Window> class User : public Form {
public:
    explicit User(std::function<void(Window &)> act, std::function<bool(Window &)> ready = &Window::visible)
        : Form("User", "", 1000, 1000), action(std::move(act))
    {
        timer.on.tick = [this, ready] {
            for (const auto &form : Form::all())
                if (auto *window = dynamic_cast<Window *>(form.get()); window && ready(*window)) {
                    timer.setRunning(false);
                    return action(*window);
                }
            if (patience.hasExpired())
                qFatal("No %s came for its user.", typeid(Window).name());
        };
        load();
    }
    ~User() override { unload(); }

private:
    std::function<void(Window &)> action;
    Timer timer{this, "timer", 5};
    QDeadlineTimer patience{60'000};
};
template<class Window> int answerTo(const std::function<int()> &question, std::function<void(Window &)> act)
{
    const User<Window> user(std::move(act));
    return question();
}
