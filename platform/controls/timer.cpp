#include "timer.h"

#include "platform/forms/router.h"
#include "platform/forms/view.h"

#include <QTimer>

namespace {

class TimerView final : public Control::View {
public:
    explicit TimerView(Timer &t) : View(t, nullptr), timer(t)
    {
        ticker.callOnTimeout([this] { tick(); });
    }

    void update() override
    {
        ticker.stop();
        if (control && timer.running() && timer.interval() > 0)
            ticker.start(timer.interval());
    }

private:
    void tick()
    {
        if (!control)
            return ticker.stop();
        if (ticking || Router::isBreathing())
            return;
        ticking = true;
        timer.on.tick.raise(timer);
        ticking = false; // views end only when nothing on the stack uses them
    }

    Timer &timer;
    QTimer ticker;
    bool ticking = false;
};

}

Timer::Timer(In in, const char *name, int interval, bool running)
    : Control(in, name, {}, {}, Extra{}.with<Events>()), on(static_cast<Events &>(Control::on)),
      clock(this, {interval, running})
{}

std::unique_ptr<Control::View> Timer::makeView()
{
    return std::make_unique<TimerView>(*this);
}

void Timer::setInterval(int ms)
{
    clock->interval = ms;
    changed();
}

void Timer::setRunning(bool running)
{
    clock->running = running;
    changed();
}
