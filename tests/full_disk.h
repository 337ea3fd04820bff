#pragma once

#include <csignal>
#include <sys/resource.h>

// No file grows beyond so many bytes until the scope ends.
class FullDisk {
public:
    explicit FullDisk(rlim_t room = 20)
    {
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit small{room, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &usual);
        signal(SIGXFSZ, handler);
    }
    FullDisk(const FullDisk &) = delete;

private:
    sighandler_t handler = signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
};
