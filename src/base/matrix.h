// Arrays and matrices whose size is known at run time. Matrices are stored column by column, count from 0 and
// use 64-bit sizes. Memory comes zeroed.
//
// `resize` ends the run through the new-handler when memory is out, like any container. `try_resize` reports it
// instead: for the few large arrays whose failure has a message of its own.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <new>
#include <span>
#include <type_traits>
#include <utility>

#include "base/zeroed_memory.h"

template <class T>
class Array {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    Array() = default;
    explicit Array(std::int64_t n) { resize(n); }
    Array(const Array& o) {
        resize(o.n_);
        std::copy(o.begin(), o.end(), p_);
    }
    Array(Array&& o) noexcept : p_(std::exchange(o.p_, nullptr)), n_(std::exchange(o.n_, 0)) {}
    Array& operator=(Array o) noexcept {
        std::swap(p_, o.p_);
        std::swap(n_, o.n_);
        return *this;
    }
    ~Array() { std::free(p_); }

    /// Gives the array n zeros in place of what it held; false, and an empty array, when there is no memory.
    [[nodiscard]] bool try_resize(std::int64_t n) {
        std::free(std::exchange(p_, nullptr));
        n_ = 0;
        if (n <= 0) return n == 0;
        p_ = static_cast<T*>(zeroed_memory(std::size_t(n), sizeof(T)));
        if (p_) n_ = n;
        return p_ != nullptr;
    }
    void resize(std::int64_t n) {
        while (!try_resize(n)) {
            auto out_of_memory = std::get_new_handler();
            if (!out_of_memory) std::abort();
            out_of_memory();
        }
    }

    std::int64_t size() const { return n_; }
    bool empty() const { return n_ == 0; }
    T* data() { return p_; }
    const T* data() const { return p_; }
    T* begin() { return p_; }
    T* end() { return p_ + n_; }
    const T* begin() const { return p_; }
    const T* end() const { return p_ + n_; }
    T& operator[](std::int64_t i) { return p_[i]; }
    const T& operator[](std::int64_t i) const { return p_[i]; }

private:
    T* p_ = nullptr;
    std::int64_t n_ = 0;
};

/// A matrix, or a block of one, that lives elsewhere. `ld` is the distance from one column to the next.
template <class T>
struct MatrixView {
    T* data = nullptr;
    std::int64_t rows = 0, cols = 0, ld = 0;

    MatrixView() = default;
    MatrixView(T* p, std::int64_t r, std::int64_t c) : data(p), rows(r), cols(c), ld(r) {}
    MatrixView(T* p, std::int64_t r, std::int64_t c, std::int64_t l) : data(p), rows(r), cols(c), ld(l) {}
    operator MatrixView<const T>() const requires(!std::is_const_v<T>) { return {data, rows, cols, ld}; }

    T& operator()(std::int64_t i, std::int64_t j) const { return data[i + j * ld]; }
    std::span<T> col(std::int64_t j) const { return {data + j * ld, std::size_t(rows)}; }
    MatrixView block(std::int64_t i, std::int64_t j, std::int64_t r, std::int64_t c) const {
        return {data + i + j * ld, r, c, ld};
    }
};

template <class T>
class Matrix {
public:
    Matrix() = default;
    Matrix(std::int64_t rows, std::int64_t cols) { resize(rows, cols); }

    [[nodiscard]] bool try_resize(std::int64_t rows, std::int64_t cols) {
        const bool got = values_.try_resize(rows * cols);
        rows_ = got ? rows : 0;
        cols_ = got ? cols : 0;
        return got;
    }
    void resize(std::int64_t rows, std::int64_t cols) {
        values_.resize(rows * cols);
        rows_ = rows;
        cols_ = cols;
    }

    std::int64_t rows() const { return rows_; }
    std::int64_t cols() const { return cols_; }
    T* data() { return values_.data(); }
    const T* data() const { return values_.data(); }
    std::span<T> values() { return {values_.data(), std::size_t(values_.size())}; }
    std::span<const T> values() const { return {values_.data(), std::size_t(values_.size())}; }

    T& operator()(std::int64_t i, std::int64_t j) { return values_[i + j * rows_]; }
    const T& operator()(std::int64_t i, std::int64_t j) const { return values_[i + j * rows_]; }
    std::span<T> col(std::int64_t j) { return view().col(j); }
    std::span<const T> col(std::int64_t j) const { return view().col(j); }

    MatrixView<T> view() { return {values_.data(), rows_, cols_}; }
    MatrixView<const T> view() const { return {values_.data(), rows_, cols_}; }
    operator MatrixView<T>() { return view(); }
    operator MatrixView<const T>() const { return view(); }

private:
    Array<T> values_;
    std::int64_t rows_ = 0, cols_ = 0;
};
