#include "editing_lock.h"

#include "platform/core/taken_event.h"
#include "platform/forms/termination.h"

QString toldUse(EditingLock::Use use)
{
    switch (use) {
    case EditingLock::Recalculating: return "検算中または合体中のため";
    case EditingLock::Typing: return "入力中のため";
    case EditingLock::Saving: break;
    }
    return "保存中のため";
}

EditingLock::Hold EditingLock::take(Use wanted)
{
    if (depth > 0 && event != eventNumber())
        return Hold(nullptr, use);
    if (depth++ == 0)
        event = eventNumber();
    return Hold(this, std::exchange(use, wanted));
}

std::function<void()> EditingLock::inBackground(std::function<void()> work)
{
    return [this, work = std::move(work)] {
        const Hold hold = take(Typing);
        const Unattended nobodyIsAsked;
        if (hold)
            work();
    };
}

EditingLock::Hold &EditingLock::Hold::operator=(Hold &&other) noexcept
{
    std::swap(lock, other.lock);
    std::swap(outer, other.outer);
    return *this;
}

void EditingLock::Hold::release()
{
    EditingLock *const held = std::exchange(lock, nullptr);
    if (!held)
        return;
    held->use = outer;
    --held->depth;
}
