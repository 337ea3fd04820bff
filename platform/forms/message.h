#pragma once

// A window that comes without having been called. What was typed before it stood there is not for it.
class Message {
public:
    // Whether a question may be answered ahead, by one who knows that his command asks it.
    virtual bool isForeseen() const { return false; }
    // Nobody expects it where he types, so no key answers it before he can have read it.
    virtual bool isSurprise() const { return false; }

    // No command has called the questions that come up for its scope, but what was typed into a field.
    class Uncalled {
    public:
        Uncalled() { ++depth; }
        ~Uncalled() { --depth; }
        Uncalled(const Uncalled &) = delete;
        static bool now() { return depth > 0; }

    private:
        static inline int depth = 0;
    };

protected:
    ~Message() = default;
};
