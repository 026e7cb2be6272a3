// Small vectors and matrices of fixed size, stored column by column, and the algebra that geometry and
// rigid-body mechanics need. Indices count from 0.
#pragma once

#include <array>
#include <cmath>
#include <complex>
#include <span>

using real = float;
using cplx = std::complex<float>;
using cplxd = std::complex<double>;

// An aggregate, so values can be given in braces, column after column; those left out are zero.
template <class T, int Rows, int Cols>
struct Fixed {
    static constexpr int rows = Rows, cols = Cols;
    std::array<T, std::size_t(Rows) * Cols> a{};

    // Columns lie one behind the other: in a 3 by 3 matrix, (1, 2) is a[1 + 2 * 3] = a[7]. Neither
    // index is checked.
    constexpr T& operator()(int i, int j) { return a[i + j * Rows]; }
    constexpr const T& operator()(int i, int j) const { return a[i + j * Rows]; }
    // One index counts through the storage: it gives the component of a column vector, but in a 3
    // by 3 matrix [3] is the top of the second column.
    constexpr T& operator[](int i) { return a[i]; }
    constexpr const T& operator[](int i) const { return a[i]; }

    constexpr std::span<T> values() { return a; }
    constexpr std::span<const T> values() const { return a; }

    static constexpr Fixed identity() requires(Rows == Cols) {
        Fixed m;
        for (int i = 0; i < Rows; ++i) m(i, i) = T(1);
        return m;
    }

    constexpr Fixed& operator+=(const Fixed& o) {
        for (std::size_t i = 0; i < a.size(); ++i) a[i] += o.a[i];
        return *this;
    }
    constexpr Fixed& operator-=(const Fixed& o) {
        for (std::size_t i = 0; i < a.size(); ++i) a[i] -= o.a[i];
        return *this;
    }
    // The factor is a copy, so it may be an element of this same matrix.
    constexpr Fixed& operator*=(T s) {
        for (T& x : a) x *= s;
        return *this;
    }
    // The left operand comes by value and serves as the result; the caller's own stays as it was.
    friend constexpr Fixed operator+(Fixed x, const Fixed& y) { return x += y; }
    friend constexpr Fixed operator-(Fixed x, const Fixed& y) { return x -= y; }
    friend constexpr Fixed operator-(Fixed x) { return x *= T(-1); }
    friend constexpr Fixed operator*(Fixed x, T s) { return x *= s; }
    friend constexpr Fixed operator*(T s, Fixed x) { return x *= s; }
    friend constexpr bool operator==(const Fixed&, const Fixed&) = default;
};

template <class T, int R, int K, int C>
constexpr Fixed<T, R, C> operator*(const Fixed<T, R, K>& x, const Fixed<T, K, C>& y) {
    // The sums need the zeros that z begins with. The innermost loop runs down a column of x and
    // of z, through neighbouring values.
    Fixed<T, R, C> z;
    for (int j = 0; j < C; ++j)
        for (int k = 0; k < K; ++k)
            for (int i = 0; i < R; ++i) z(i, j) += x(i, k) * y(k, j);
    return z;
}

template <class T, int R, int C>
constexpr Fixed<T, C, R> transpose(const Fixed<T, R, C>& x) {
    Fixed<T, C, R> z;
    for (int j = 0; j < C; ++j)
        for (int i = 0; i < R; ++i) z(j, i) = x(i, j);
    return z;
}

template <class T, int N>
constexpr T dot(const Fixed<T, N, 1>& x, const Fixed<T, N, 1>& y) {
    // Complex values aren't conjugated: the product of (1, i) with itself is 1 - 1 = 0, not 2.
    T s{};
    for (int i = 0; i < N; ++i) s += x[i] * y[i];
    return s;
}

template <class T>
constexpr Fixed<T, 3, 1> cross(const Fixed<T, 3, 1>& x, const Fixed<T, 3, 1>& y) {
    return {{x[1] * y[2] - x[2] * y[1], x[2] * y[0] - x[0] * y[2], x[0] * y[1] - x[1] * y[0]}};
}

template <class T, int N>
T norm(const Fixed<T, N, 1>& x) {
    // (3, 4) gives 5. Squares are taken in T itself, so a float component above about 1.8e19
    // overflows to infinity.
    return std::sqrt(dot(x, x));
}

/// The same values in another precision, `as<double>(p)`.
template <class To, class T, int R, int C>
constexpr Fixed<To, R, C> as(const Fixed<T, R, C>& x) {
    Fixed<To, R, C> z;
    for (std::size_t i = 0; i < x.a.size(); ++i) z.a[i] = To(x.a[i]);
    return z;
}

using Vec3 = Fixed<real, 3, 1>;
using Vec6 = Fixed<real, 6, 1>;
using Vec3c = Fixed<cplx, 3, 1>;
using Vec3cd = Fixed<cplxd, 3, 1>;
using Vec6c = Fixed<cplx, 6, 1>;
using Mat3 = Fixed<real, 3, 3>;
using Mat4 = Fixed<real, 4, 4>;
using Mat6 = Fixed<real, 6, 6>;
using Vec3d = Fixed<double, 3, 1>;
using Mat3d = Fixed<double, 3, 3>;
