// An event is one handler: a member function of the control's form, {object, member function}, or a lambda.
// A handler takes the arguments it wants: of an array's element the index first, then those of the event,
// any of them left out at the end.
#pragma once

#include <functional>
#include <tuple>
#include <type_traits>

class Control;
class Form;

namespace detail {

void runHandler(Control &sender, const char *event, const std::function<void()> &work); // catches Leave, holds the form
int indexOf(const Control &);
Form &formOf(Control &);

template<class F> struct Signature : Signature<decltype(&F::operator())> {};
template<class R, class... P> struct Signature<R (*)(P...)> {
    using Parameters = std::tuple<P...>;
};
template<class R, class T, class... P> struct Signature<R (T::*)(P...)> {
    using Parameters = std::tuple<P...>;
};
template<class R, class T, class... P> struct Signature<R (T::*)(P...) const> {
    using Parameters = std::tuple<P...>;
};

template<class P> constexpr bool startsWithInt = false;
template<class... P> constexpr bool startsWithInt<std::tuple<int, P...>> = true;

// Calls f with as many of the arguments as it takes, the index before them if it asks for it.
template<class F, class... A> void callWith(Control &sender, F &f, A &...arguments)
{
    using Wanted = typename Signature<F>::Parameters;
    constexpr auto count = std::tuple_size_v<Wanted>;
    auto take = [&](auto tied) {
        [&]<std::size_t... i>(std::index_sequence<i...>)
        {
            f(std::get<i>(tied)...);
        }
        (std::make_index_sequence<count>());
    };
    constexpr bool hasOwnInt = startsWithInt<std::tuple<std::remove_cvref_t<A>..., void *>>; // a column, say
    int index = indexOf(sender);
    if constexpr (!startsWithInt<Wanted>)
        take(std::tie(arguments...));
    else if constexpr (!hasOwnInt || count > sizeof...(A))
        take(std::tie(index, arguments...));
    else if (index < 0)
        take(std::tie(arguments...));
    else
        take(std::tie(index, arguments...));
}

}

template<class... A> class Event {
public:
    class Handler {
    public:
        Handler() = default;
        Handler(std::nullptr_t) {}
        template<class F>
        requires(!std::is_member_function_pointer_v<F>) Handler(F function)
            : call([function](Control &sender, A... a) mutable { detail::callWith(sender, function, a...); })
        {}
        template<class T, class R, class... P>
        Handler(R (T::*member)(P...))
            : call([member](Control &sender, A... a) {
                  auto bound = [&](P... p) {
                      (static_cast<T &>(detail::formOf(sender)).*member)(std::forward<P>(p)...);
                  };
                  detail::callWith(sender, bound, a...);
              })
        {}
        template<class T, class R, class... P>
        Handler(T *object, R (T::*member)(P...))
            : call([object, member](Control &sender, A... a) {
                  auto bound = [&](P... p) { (object->*member)(std::forward<P>(p)...); };
                  detail::callWith(sender, bound, a...);
              })
        {}

    private:
        friend Event;
        std::function<void(Control &, A...)> call;
    };

    explicit Event(const char *eventName) : name(eventName) {}
    Event(const Event &) = delete;
    Event &operator=(const Event &e) { return *this = e.handler; } // several controls, one handler
    Event &operator=(Handler h)
    {
        handler = std::move(h);
        return *this;
    }

    explicit operator bool() const { return bool(handler.call); }
    void raise(Control &sender, A... arguments)
    {
        if (handler.call)
            detail::runHandler(sender, name, [&, call = handler.call] { call(sender, arguments...); });
    }

private:
    const char *name;
    Handler handler;
};
