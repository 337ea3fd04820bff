// One lock for whatever changes the document or needs it unchanged. Everything that runs inside one event may take it
// again; another event, one that came in during a message box or a wait, is refused at once: only the first could
// give the lock back, so waiting for it would never end.
#pragma once

#include <functional>
#include <QString>
#include <utility>

class EditingLock {
public:
    enum Use { Typing, Saving, Recalculating };

    class Hold { // gives back what it took, at the latest with its scope
    public:
        Hold(Hold &&other) noexcept : lock(std::exchange(other.lock, nullptr)), outer(other.outer) {}
        Hold &operator=(Hold &&other) noexcept;
        ~Hold() { release(); }
        void release();
        explicit operator bool() const { return lock; }
        Use reason() const { return outer; } // A refused hold tells what the lock is held for.

    private:
        friend EditingLock;
        Hold(EditingLock *taken, Use before) : lock(taken), outer(before) {}
        EditingLock *lock;
        Use outer;
    };

    [[nodiscard]] Hold take(Use);
    // A timer's handler: the work is left out while the lock is held, and can't ask the user anything.
    std::function<void()> inBackground(std::function<void()> work);
    bool isHeld() const { return depth > 0; }
    bool nowOnSave() const { return isHeld() && use == Saving; }

private:
    int depth = 0, event = 0;
    Use use = Typing;
};

QString toldUse(EditingLock::Use); // "入力中のため"
