#pragma once

// A window that comes without having been called. What was typed before it stood there is not for it.
class Message {
public:
    // Whether a question may be answered ahead, by one who knows that his command asks it.
    virtual bool isForeseen() const { return false; }

protected:
    ~Message() = default;
};
