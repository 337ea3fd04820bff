// How a row of a member table finds its component's class and its value's type.
#pragma once

#include "component.h"

#include <functional>

namespace detail {

template<class F> struct Function : Function<decltype(&F::operator())> {
    using Owner = std::remove_cvref_t<std::tuple_element_t<0, typename Function<decltype(&F::operator())>::Parameters>>;
    using Arguments = typename Function<decltype(&F::operator())>::Rest;
};
template<class... P> struct Tail {
    using Type = std::tuple<>;
};
template<class First, class... P> struct Tail<First, P...> {
    using Type = std::tuple<P...>;
};
template<class R, class C, class... P> struct Function<R (C::*)(P...) const> {
    using Result = R;
    using Owner = C;
    using Parameters = std::tuple<P...>;
    using Arguments = Parameters;
    using Rest = typename Tail<P...>::Type;
};
template<class R, class C, class... P> struct Function<R (C::*)(P...)> : Function<R (C::*)(P...) const> {};

template<auto f> using Traits = Function<std::remove_const_t<decltype(f)>>;
template<auto f> typename Traits<f>::Owner &owner(Component &c)
{
    return static_cast<typename Traits<f>::Owner &>(c);
}
template<class T> using Plain = std::remove_cvref_t<T>;

template<class T> constexpr Member::Type typeOf()
{
    return std::same_as<T, void>                   ? Member::Nothing
           : std::same_as<T, bool>                 ? Member::Boolean
           : std::same_as<T, qint16>               ? Member::Short
           : std::same_as<T, quint32>              ? Member::Colour
           : std::integral<T> || std::is_enum_v<T> ? Member::Long
           : std::floating_point<T>                ? Member::Float
           : std::same_as<T, QString>              ? Member::String
           : std::same_as<T, Font>                 ? Member::FontObject
           : std::same_as<T, Picture>              ? Member::PictureObject
                                                   : Member::Any;
}

template<auto f> Variant read(Component &c)
{
    return std::invoke(f, owner<f>(c));
}
template<auto f> void write(Component &c, const Variant &value)
{
    std::invoke(f, owner<f>(c), value.as<Plain<std::tuple_element_t<0, typename Traits<f>::Arguments>>>());
}
template<auto f> Variant call(Component &c, const Variants &given)
{
    using Arguments = typename Traits<f>::Arguments;
    return [&]<std::size_t... i>(std::index_sequence<i...>)->Variant
    {
        const auto run = [&] {
            return std::invoke(
                f, owner<f>(c),
                (i < given.size() ? given[i] : Variant()).template as<Plain<std::tuple_element_t<i, Arguments>>>()...);
        };
        if constexpr (std::is_void_v<typename Traits<f>::Result>)
            return run(), Variant();
        else
            return run();
    }
    (std::make_index_sequence<std::tuple_size_v<Arguments>>());
}

}

template<auto g, auto p> Member property(const char *name, quint32 id)
{
    return {name,
            id,
            Member::Property,
            detail::typeOf<detail::Plain<typename detail::Traits<g>::Result>>(),
            detail::read<g>,
            detail::write<p>,
            nullptr};
}
template<auto g> Member readOnly(const char *name, quint32 id)
{
    return {name,
            id,
            Member::ReadOnly,
            detail::typeOf<detail::Plain<typename detail::Traits<g>::Result>>(),
            detail::read<g>,
            nullptr,
            nullptr};
}
template<auto p> Member writeOnly(const char *name, quint32 id)
{
    using Type = detail::Plain<std::tuple_element_t<0, typename detail::Traits<p>::Arguments>>;
    return {name, id, Member::WriteOnly, detail::typeOf<Type>(), nullptr, detail::write<p>, nullptr};
}
template<auto f> Member method(const char *name, quint32 id)
{
    return {name,    id,      Member::Method, detail::typeOf<detail::Plain<typename detail::Traits<f>::Result>>(),
            nullptr, nullptr, detail::call<f>};
}
