// Control arrays: any index, gaps, elements loaded later. All elements share the events of the array.
//
//     Array<TextBox> txtFace{this, "txtFace", {{0, {90, 90, 2000, 300}}, {99, {90, 400, 2000, 300}}}};
//     txtFace.on.change = &frmCover::txtFace_Change;      // void txtFace_Change(int index)
#pragma once

#include "control.h"

#include <map>
#include <optional>

struct Element {
    int index;
    Place place = {};
    QString caption = {};
    Extra extra = {};
    std::optional<In> in = {};              // the array's own container when not given
};

template<class T> class Array {
    std::unique_ptr<typename T::Events> events = std::make_unique<typename T::Events>();

public:
    typename T::Events &on = *events;

    Array(In, const char *name, std::initializer_list<Element>);
    T &operator[](int index);               // missing: error 340
    bool has(int index) const { return elements.contains(index); }
    int lowest() const, highest() const, count() const { return int(elements.size()); }
    T &load(int index, At = {});            // copies the design of the lowest one, hidden; existing: error 360
    void unload(int index, At = {});        // a designed one: error 362
    auto begin() { return elements.begin(); }
    auto end() { return elements.end(); }

private:
    std::map<int, std::unique_ptr<T>> elements;
};
