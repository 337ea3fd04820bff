// Keeps two stations from changing the members at once: "[LOCK]" among the server's shared settings holds the day and
// the member. A station that stopped with it is forgiven the next day.
#pragma once

class NetworkLock {
public:
    void take();
    void release();
    bool elsewhere() const { return other; }

private:
    int held = 0; // the member under whom it was taken: another may sign in meanwhile
    bool other = false;
};
