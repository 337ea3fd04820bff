// What holds as long as an object of it lives: struct Unattended : ForScope<Unattended> {};
#pragma once

template<class State> class ForScope {
public:
    ForScope() { ++depth; }
    ~ForScope() { --depth; }
    ForScope(const ForScope &) = delete;

    static bool now() { return depth > 0; }

private:
    static inline int depth = 0;
};
