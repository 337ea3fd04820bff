#pragma once

// A form that has a topic in the help. F1 leads there, unless a handler has taken the key.
class Explained {
public:
    virtual void explain() const = 0;

protected:
    ~Explained() = default;
};
