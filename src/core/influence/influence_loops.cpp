/*
 * Computes what a run of panels and one point have in common, and combines the Green function's
 * derivatives with it into slopes, gradients and matrix entries. find_directions comes first: its
 * distances feed find_near, and its cosines feed slope_along and slope_gradient. Real and
 * imaginary parts lie in separate arrays until finish_entries interleaves them. The functions keep
 * no state and allocate nothing, so the caller provides arrays of at least n values for the run.
 */
#include "core/influence/influence_loops.h"

#include <cmath>

namespace core {
namespace {

/// Puts value(j) = {re, im} into `to`, or adds it.
template <class Value>
__attribute__((always_inline)) inline void put(int n, bool add, Plane to, const Value& value) {
    // The two output arrays may not overlap each other. The test of `add` stays outside the loops,
    // so that neither has a branch in it.
    real* __restrict re = to.re, * __restrict im = to.im;
    if (add) {
#pragma GCC ivdep
        for (int j = 0; j < n; ++j) {
            const auto v = value(j);
            re[j] += v.re, im[j] += v.im;
        }
    } else {
#pragma GCC ivdep
        for (int j = 0; j < n; ++j) {
            const auto v = value(j);
            re[j] = v.re, im[j] = v.im;
        }
    }
}
struct Value {
    real re, im;
};

}  // namespace

FOR_EACH_MACHINE void find_directions(int n, const real* __restrict x, const real* __restrict y, real px, real py,
                                      real smallest, real* __restrict X, real* __restrict cx, real* __restrict cy) {
    for (int j = 0; j < n; ++j) {
        const real dx = x[j] - px, dy = y[j] - py, r = std::sqrt(dx * dx + dy * dy);
        // For an offset of (3, 4) the distance is 5 and the cosines are 0.6 and 0.8. At r = 0 the
        // comparison fails for any `smallest` from 0 up, so nothing is divided by 0; X still gets
        // the true distance.
        const real inverse = r > smallest ? 1 / r : 0;
        X[j] = r;
        cx[j] = dx * inverse;
        cy[j] = dy * inverse;
    }
}

FOR_EACH_MACHINE void slope_along(int n, const Slopes& g, const real* __restrict nx, const real* __restrict ny,
                                  const real* __restrict nz, bool add, Plane value) {
    const Slopes s = g;
    put(n, add, value, [=](int j) {
        // Depth grows downwards while nz counts upwards, hence the minus before the dY term.
        const real along = s.cx[j] * nx[j] + s.cy[j] * ny[j];
        return Value{s.dX.re[j] * along - s.dY.re[j] * nz[j], s.dX.im[j] * along - s.dY.im[j] * nz[j]};
    });
}

FOR_EACH_MACHINE void slope_along(int n, const Slopes& g, const Vec3& normal, bool add, Plane value) {
    const Slopes s = g;
    const real nx = normal[0], ny = normal[1], nz = normal[2];
    put(n, add, value, [=](int j) {
        const real along = s.cx[j] * nx + s.cy[j] * ny;
        return Value{s.dX.re[j] * along - s.dY.re[j] * nz, s.dX.im[j] * along - s.dY.im[j] * nz};
    });
}

FOR_EACH_MACHINE void find_near(int n, const real* __restrict X, const real* __restrict depth, real Y,
                                const real* __restrict limit, real* __restrict Ys, std::uint8_t* __restrict mark) {
    for (int j = 0; j < n; ++j) {
        const real dY = depth[j] - Y;
        Ys[j] = Y;
        // The comparison gives exactly 0 or 1, and FieldInfluence::integrate searches for the 1.
        // With X = 0.3 and dY = 0.4 the squared distance is 0.25: a limit of 0.26 marks the panel,
        // one of 0.25 doesn't.
        mark[j] = X[j] * X[j] + dY * dY < limit[j];
    }
}

/// With c the direction to the run and a = c.n, the derivative along the normal is dX a - dY2 nz. Its horizontal
/// gradient has the second derivative of G with X, which follows from Laplace's equation: -dY1dY1 - dX / X.
FOR_EACH_MACHINE void slope_gradient(int n, const Curvature& curvature, const real* __restrict nx,
                                     const real* __restrict ny, const real* __restrict nz, const Vec3& factor,
                                     const std::array<Plane, 3>& gradient) {
    const Curvature g = curvature;
    const real fx = factor[0], fy = factor[1], fz = factor[2];
    const auto one_part = [=](const real* __restrict dX, const real* __restrict dXdY1, const real* __restrict dXdY2,
                              const real* __restrict dY1dY1, const real* __restrict dY1dY2, real* __restrict x,
                              real* __restrict y, real* __restrict z) __attribute__((always_inline)) {
        for (int j = 0; j < n; ++j) {
            const real along = g.cx[j] * nx[j] + g.cy[j] * ny[j];
            // Close to the vertical through the point, dX / X nears 0 / 0. There it equals the
            // second derivative with X, so Laplace's equation makes it -dY1dY1 / 2. With both
            // depths 1 the change comes at X = 0.002; with both 0 it still catches X = 0.
            const real over_X = g.X[j] > 1e-3f * (g.Y1 + g.Y2[j]) ? dX[j] / g.X[j] : -0.5f * dY1dY1[j];
            // One `over_X` comes from the second derivative with X, the other from the direction
            // c, which turns as the field point moves.
            const real radial = dXdY2[j] * nz[j] + (dY1dY1[j] + 2 * over_X) * along;
            x[j] = fx * (g.cx[j] * radial - over_X * nx[j]);
            y[j] = fy * (g.cy[j] * radial - over_X * ny[j]);
            z[j] = fz * (dY1dY2[j] * nz[j] - dXdY1[j] * along);
        }
    };
    // All factors are real, so the real and imaginary parts go through the same formula
    // separately.
    one_part(g.dX.re, g.dXdY1.re, g.dXdY2.re, g.dY1dY1.re, g.dY1dY2.re, gradient[0].re, gradient[1].re, gradient[2].re);
    one_part(g.dX.im, g.dXdY1.im, g.dXdY2.im, g.dY1dY1.im, g.dY1dY2.im, gradient[0].im, gradient[1].im, gradient[2].im);
}

FOR_EACH_MACHINE void put_scaled(int n, const real* a, real factor, Plane b, bool add, Plane value) {
    if (a)
        put(n, add, value, [=](int j) { return Value{factor * a[j] * b.re[j], factor * a[j] * b.im[j]}; });
    else
        put(n, add, value, [=](int j) { return Value{factor * b.re[j], factor * b.im[j]}; });
}

FOR_EACH_MACHINE void put_scaled(int n, const real* a, const real* c, real factor, Plane b, bool add, Plane value) {
    put(n, add, value, [=](int j) {
        const real f = factor * a[j] * c[j];
        return Value{f * b.re[j], f * b.im[j]};
    });
}

FOR_EACH_MACHINE void put_sum(int n, real f0, Plane a, real f1, Plane b, bool add, Plane sum) {
    put(n, add, sum, [=](int j) { return Value{f0 * a.re[j] + f1 * b.re[j], f0 * a.im[j] + f1 * b.im[j]}; });
}

FOR_EACH_MACHINE void finish_entries(int n, const real* __restrict rankine, const real* a, real factor, Plane wave,
                                     cplx* __restrict entries) {
    const real* __restrict re = wave.re, * __restrict im = wave.im;
    // Relies on a cplx being its real part followed by its imaginary part. The Rankine term is
    // real and enters the first alone: rankine 1, f = 2 and wave (3, 4) give (7, 8).
    real* __restrict out = reinterpret_cast<real*>(entries);
    for (int j = 0; j < n; ++j) {
        const real f = a ? factor * a[j] : factor;
        out[2 * j] = rankine[j] + f * re[j];
        out[2 * j + 1] = f * im[j];
    }
}

}  // namespace core
