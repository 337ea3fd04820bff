// Control arrays: any index, gaps, elements loaded later. All elements share the events of the array.
//
//     Array<TextBox> txtFace{this, "txtFace", {{0, {90, 90, 2000, 300}}, {99, {90, 400, 2000, 300}}}};
//     txtFace.on.change = &frmCover::txtFace_Change;      // void txtFace_Change(int index)
#pragma once

#include "form.h"

#include <map>
#include <optional>
#include <ranges>

struct Element {
    int index;
    Place place = {};
    QString caption = {};
    Extra extra = {};
    std::optional<In> in = {}; // the array's own container when not given

    template<class T> std::unique_ptr<T> make(In array, const char *name, std::shared_ptr<ControlEvents> events) const
    {
        Extra e = extra;
        e.index = index;
        e.events = std::move(events);
        return std::make_unique<T>(in.value_or(array), name, place, caption, e);
    }
};
template<class T> struct ElementOf {
    using Type = Element;
};

Form &nobodysForm();

class LoadedElements { // those that were not designed: they end when their form is unloaded
public:
    LoadedElements(const LoadedElements &) = delete;

protected:
    explicit LoadedElements(Control &container);
    virtual ~LoadedElements();
    Form &form;

private:
    friend class Form;
    virtual void unloadAll() = 0;
};

template<class T> class Array : LoadedElements {
    std::shared_ptr<typename T::Events> events = std::make_shared<typename T::Events>();

public:
    typename T::Events &on = *events;

    Array(In in, const char *arrayName, const std::vector<typename ElementOf<T>::Type> &designed)
        : LoadedElements(*in.container), container(in), name(arrayName)
    {
        for (const auto &e : designed)
            elements[e.index] = {e.template make<T>(in, name, events), true};
    }

    struct Index {
        int number;
        At at;
        Index(int n, At line = {}) : number(n), at(line) {}
    };
    T &operator[](Index i) // missing: Err::NoElement
    {
        T *found = resumable(i.at, [&]() -> T * {
            const auto e = elements.find(i.number);
            return e == elements.end() ? throw Error(Err::NoElement) : e->second.control.get();
        });
        if (found)
            return *found;
        static const auto nobody = typename ElementOf<T>::Type{-1}.template make<T>(nobodysForm(), "", nullptr);
        return *nobody; // the caller goes on with the next statement
    }
    bool has(int index) const { return elements.contains(index); }
    int lowest() const { return elements.begin()->first; }
    int highest() const { return elements.rbegin()->first; }
    int count() const { return int(elements.size()); }
    auto each()
    {
        return elements | std::views::transform([](auto &e) -> T & { return *e.second.control; });
    }

    T &load(int index, At at = {}) // copies the design of the lowest one, hidden; existing: Err::AlreadyLoaded
    {
        resumable(at, [&] {
            if (has(index))
                throw Error(Err::AlreadyLoaded);
            const T &first = *elements.begin()->second.control;
            auto control = typename ElementOf<T>::Type{index}.template make<T>(first.designedIn(), name, events);
            control->join(first);
            elements[index] = {std::move(control), false};
        });
        return (*this)[{index, at}];
    }
    void unload(int index, At at = {}) // a designed one: Err::CannotUnload
    {
        resumable(at, [&] {
            const auto e = elements.find(index);
            if (e == elements.end())
                throw Error(Err::NoElement);
            if (e->second.designed)
                throw Error(Err::CannotUnload);
            if (form.life == Form::Life::Awake)
                static_cast<Control &>(*e->second.control).unloading();
            if (auto left = elements.extract(index)) // a handler may have been faster
                form.retire(std::move(left.mapped().control));
        });
    }

private:
    struct Slot {
        std::unique_ptr<T> control;
        bool designed;
    };
    void unloadAll() override
    {
        for (auto &[index, e] : elements)
            if (!e.designed)
                form.retire(std::move(e.control));
        std::erase_if(elements, [](const auto &e) { return !e.second.control; });
    }

    const In container;
    const char *const name;
    std::map<int, Slot> elements;
};
