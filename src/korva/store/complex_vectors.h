// Vectors of complex amplitudes beside real ones.
#pragma once

#include "base/fixed.h"

namespace korva {

template <int N>
Fixed<real, N, 1> real_part(const Fixed<cplx, N, 1>& v) {
    Fixed<real, N, 1> r;
    for (int i = 0; i < N; ++i) r[i] = v[i].real();
    return r;
}
template <int N>
Fixed<real, N, 1> imaginary_part(const Fixed<cplx, N, 1>& v) {
    Fixed<real, N, 1> r;
    for (int i = 0; i < N; ++i) r[i] = v[i].imag();
    return r;
}

/// A real matrix times complex amplitudes.
template <int N>
Fixed<cplx, N, 1> times(const Fixed<real, N, N>& m, const Fixed<cplx, N, 1>& v) {
    Fixed<cplx, N, 1> r;
    for (int j = 0; j < N; ++j)
        for (int i = 0; i < N; ++i) r[i] += m(i, j) * v[j];
    return r;
}

}  // namespace korva
