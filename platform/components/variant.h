// What passes between the program and its component libraries: empty, a truth, a number, a text, a font, a picture.
#pragma once

#include "platform/graphics/font.h"
#include "platform/graphics/picture.h"

#include <concepts>
#include <limits>
#include <variant>
#include <vector>

class Variant {
public:
    Variant() = default;
    Variant(bool truth) : data(truth) {}
    template<std::integral N>
    requires(!std::same_as<N, bool>) Variant(N number) : data(qint64(number)) {}
    Variant(std::floating_point auto number) : data(double(number)) {}
    template<class E>
    requires std::is_enum_v<E> Variant(E value) : data(qint64(value)) {}
    Variant(QString text) : data(std::move(text)) {}
    Variant(const char *text) : Variant(QString::fromUtf8(text)) {}
    Variant(Font font) : data(std::move(font)) {}
    Variant(Picture picture) : data(std::move(picture)) {}

    bool isEmpty() const { return data.index() == 0; }

    // Halves go to even. Beyond the range of T: Err::Overflow; nothing that T can be made of: Err::WrongType.
    template<class T> T as() const
    {
        if constexpr (std::same_as<T, Variant>)
            return *this;
        else if constexpr (std::same_as<T, bool>)
            return number() != 0;
        else if constexpr (std::same_as<T, quint32>) // a colour: the same 32 bits with and without sign
            return quint32(whole(std::numeric_limits<qint32>::min(), std::numeric_limits<quint32>::max()));
        else if constexpr (std::is_enum_v<T>)
            return T(as<qint32>());
        else if constexpr (std::integral<T>)
            return T(whole(std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
        else if constexpr (std::same_as<T, float>)
            return single();
        else if constexpr (std::floating_point<T>)
            return number();
        else if constexpr (std::same_as<T, QString>)
            return text();
        else
            return object<T>();
    }

private:
    double number() const;
    float single() const;
    qint64 whole(qint64 least, qint64 most) const;
    QString text() const;
    template<class T> T object() const
    {
        if (isEmpty())
            return T();
        if (const T *found = std::get_if<T>(&data))
            return *found;
        fail(Err::WrongType);
    }

    std::variant<std::monostate, bool, qint64, double, QString, Font, Picture> data;
};
using Variants = std::vector<Variant>;
