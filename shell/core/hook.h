// A routine that a higher room or a test may put in place. Until then a call does nothing and answers null, 0 or "".
#pragma once

#include <functional>
#include <utility>

template<class Signature> class Hook;

template<class Reply, class... Arguments> class Hook<Reply(Arguments...)> : public std::function<Reply(Arguments...)> {
    using Routine = std::function<Reply(Arguments...)>;

public:
    using Routine::Routine;

    Reply operator()(Arguments... arguments) const
    {
        return *this ? Routine::operator()(std::forward<Arguments>(arguments)...) : Reply();
    }
};
