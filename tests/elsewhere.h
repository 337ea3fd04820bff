// Another station: runs the work in a process of its own and answers its exit status.
#pragma once

#include <sys/wait.h>
#include <type_traits>
#include <unistd.h>

template<class F> int elsewhere(F work)
{
    const pid_t child = ::fork();
    if (child == 0) {
        if constexpr (std::is_void_v<decltype(work())>)
            work(), ::_exit(0);
        else
            ::_exit(work());
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
