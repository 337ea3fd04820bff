// Rows of a member table that lead straight to a property of one of the component's own controls.
#pragma once

#include "platform/components/component.h"

namespace mdi {

namespace detail {

template<class M> struct Part;
template<class C, class P> struct Part<P C::*> {
    using Owner = C;
};
template<auto part> using OwnerOf = typename Part<decltype(part)>::Owner;

template<auto set, class P, class T> void assign(P &control, const T &value)
{
    if constexpr (std::is_invocable_v<decltype(set), P &, T>)
        std::invoke(set, control, value);
    else
        std::invoke(set, control, value, At());
}

}

template<class T, auto part, auto get, auto set> Member through(const char *name, quint32 id)
{
    using C = detail::OwnerOf<part>;
    return property<[](const C &c) { return T(std::invoke(get, c.*part)); },
                    [](C &c, const T &v) { detail::assign<set>(c.*part, v); }>(name, id);
}

// The same, where a refused value is passed over and the control keeps what it has.
template<class T, auto part, auto get, auto set> Member quietly(const char *name, quint32 id)
{
    using C = detail::OwnerOf<part>;
    return property<[](const C &c) { return T(std::invoke(get, c.*part)); },
                    [](C &c, const T &v) { tried([&] { detail::assign<set>(c.*part, v); }); }>(name, id);
}

// A plain field of the component.
template<auto field> Member stored(const char *name, quint32 id)
{
    using C = detail::OwnerOf<field>;
    using T = std::remove_cvref_t<decltype(std::declval<C &>().*field)>;
    return property<[](const C &c) { return c.*field; }, [](C &c, const T &v) { c.*field = v; }>(name, id);
}

}
