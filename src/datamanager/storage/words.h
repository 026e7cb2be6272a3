// Runs of 4-byte words in the caller's memory. Reals and integers are moved bit for bit, so one kind of view serves
// both.
#pragma once

#include <concepts>
#include <cstdint>
#include <iterator>
#include <ranges>
#include <span>
#include <type_traits>

#include "base/fixed.h"

namespace datamanager {

template <class T>
concept Word = std::same_as<std::remove_const_t<T>, real> || std::same_as<std::remove_const_t<T>, std::int32_t>;

/// Words to read from: a vector, span or array, or a single value.
struct ConstWords {
    const void* data = nullptr;
    std::int64_t size = 0;

    ConstWords(const void* p, std::int64_t n) : data(p), size(n) {}
    template <Word T>
    ConstWords(const T& one) : data(&one), size(1) {}
    template <std::ranges::contiguous_range R>
    requires Word<std::ranges::range_value_t<R>> ConstWords(const R& r)
        : data(std::ranges::data(r)), size(std::int64_t(std::ranges::size(r))) {}
};

/// Words to fill.
struct Words {
    void* data = nullptr;
    std::int64_t size = 0;

    Words(void* p, std::int64_t n) : data(p), size(n) {}
    template <Word T>
    requires(!std::is_const_v<T>) Words(T& one) : data(&one), size(1) {}
    template <std::ranges::contiguous_range R>
    requires Word<std::ranges::range_value_t<R>> &&
        (!std::is_const_v<std::remove_reference_t<std::ranges::range_reference_t<R>>>)Words(R&& r)
        : data(std::ranges::data(r)), size(std::int64_t(std::ranges::size(r))) {}
};

}  // namespace datamanager
