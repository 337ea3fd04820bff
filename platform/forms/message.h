#pragma once

#include "platform/core/for_scope.h"

// A window that comes without having been called. What was typed before it stood there is not for it.
class Message {
public:
    // Whether a question may be answered ahead, by one who knows that his command asks it.
    virtual bool isForeseen() const { return false; }
    // Nobody expects it where he types, so no key answers it before he can have read it.
    virtual bool isSurprise() const { return false; }

    // For its scope questions come up that the command doesn't always ask, or that a typed figure has raised.
    struct Unforeseen : ForScope<Unforeseen> {};

protected:
    ~Message() = default;
};
