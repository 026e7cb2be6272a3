// What File::write and File::read see of their arguments: runs of numbers of one kind, and texts.
#pragma once

#include <complex>
#include <concepts>
#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/fixed.h"

namespace records {

enum class Kind : std::uint8_t { i32, i64, f32, f64, text };

constexpr std::int64_t bytes_of(Kind kind) {
    return kind == Kind::i32 || kind == Kind::f32 ? 4 : kind == Kind::text ? 1 : 8;
}

/// A run of values of one kind, as write() sees its arguments: complex values count as two reals.
struct OutItems {
    Kind kind;
    const void* data;
    std::int64_t count;  ///< values; for a text its characters
};

/// The same for read(). A text is a std::string, and counts as one.
struct InItems {
    Kind kind;
    void* data;
    std::int64_t count;
};

/// The numbers that one value of type T consists of.
template <class T>
struct Numbers;
template <std::signed_integral T>
requires(sizeof(T) == 4) struct Numbers<T> {
    static constexpr Kind kind = Kind::i32;
    static constexpr std::int64_t count = 1;
};
template <std::integral T>
requires(sizeof(T) == 8) struct Numbers<T> {
    static constexpr Kind kind = Kind::i64;
    static constexpr std::int64_t count = 1;
};
template <>
struct Numbers<float> {
    static constexpr Kind kind = Kind::f32;
    static constexpr std::int64_t count = 1;
};
template <>
struct Numbers<double> {
    static constexpr Kind kind = Kind::f64;
    static constexpr std::int64_t count = 1;
};
template <class T>
struct Numbers<std::complex<T>> {
    static constexpr Kind kind = Numbers<T>::kind;
    static constexpr std::int64_t count = 2;
};
template <class T, int R, int C>
struct Numbers<Fixed<T, R, C>> {
    static constexpr Kind kind = Numbers<T>::kind;
    static constexpr std::int64_t count = Numbers<T>::count * R * C;
};

template <class T>
concept Numeric = requires {
    Numbers<std::remove_cv_t<T>>::kind;
};

inline OutItems out_items(std::string_view text) { return {Kind::text, text.data(), std::int64_t(text.size())}; }

/// Numbers, complex numbers, small and large matrices, and whatever holds a row of them in memory.
template <class T>
OutItems out_items(const T& value) {
    if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        return out_items(std::string_view(value));
    } else if constexpr (Numeric<T>) {
        return {Numbers<T>::kind, &value, Numbers<T>::count};
    } else if constexpr (requires { value.values(); }) {
        return out_items(value.values());
    } else {
        using Element = std::remove_cvref_t<decltype(*std::data(value))>;
        static_assert(Numeric<Element>, "only texts and signed numbers of 4 or 8 bytes can be written");
        return {Numbers<Element>::kind, std::data(value), std::int64_t(std::size(value)) * Numbers<Element>::count};
    }
}

template <class T>
InItems in_items(T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        return {Kind::text, &value, 1};
    } else if constexpr (Numeric<T>) {
        static_assert(!std::is_const_v<T>, "a constant cannot be read");
        return {Numbers<T>::kind, &value, Numbers<T>::count};
    } else if constexpr (requires { value.values(); }) {
        auto values = value.values();
        return in_items(values);
    } else {
        using Element = std::remove_reference_t<decltype(*std::data(value))>;
        using Number = Numbers<std::remove_cv_t<Element>>;
        static_assert(Numeric<Element> && !std::is_const_v<Element>,
                      "only std::string and signed numbers of 4 or 8 bytes can be read");
        return {Number::kind, std::data(value), std::int64_t(std::size(value)) * Number::count};
    }
}

}  // namespace records
