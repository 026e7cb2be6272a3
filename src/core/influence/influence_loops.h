// The innermost loops of WAVEGR: a run of panels that are paired with one point. src/CMakeLists.txt has their
// compiler options.
#pragma once

#include <array>
#include <cstdint>

#include "base/fixed.h"

/// Compiles a function for machines with AVX2 and for all others; the fitting one is taken when the program starts.
/// Other processors than x86 have no such kinds.
#ifdef __x86_64__
#define FOR_EACH_MACHINE __attribute__((target_clones("arch=x86-64-v3", "default")))
#else
#define FOR_EACH_MACHINE
#endif

namespace core {

/// Complex values with their parts apart.
struct Plane {
    real *re = nullptr, *im = nullptr;

    Plane operator+(std::int64_t i) const { return {re + i, im + i}; }
};

/// Horizontal distances X of the run from the point (px, py), and the cosines of the direction to it; these are 0
/// nearer than `smallest`.
void find_directions(int n, const real* x, const real* y, real px, real py, real smallest, real* X, real* cx, real* cy);

/// For a point at depth Y: marks with 1 the panels whose squared distance from it is below their limit, the others with
/// 0, and writes Y down for each.
void find_near(int n, const real* X, const real* depth, real Y, const real* limit, real* Ys, std::uint8_t* mark);

/// Slopes of G with the horizontal distance and with one of the depths, and the cosines of the direction.
struct Slopes {
    Plane dX, dY;
    const real *cx, *cy;
};

/// value = dX (cx nx + cy ny) - dY nz, for a normal at each panel of the run or for one normal. With `add` it is added.
void slope_along(int n, const Slopes& g, const real* nx, const real* ny, const real* nz, bool add, Plane value);
void slope_along(int n, const Slopes& g, const Vec3& normal, bool add, Plane value);

/// What the gradient of a dipole takes: derivatives of G where Y1 is the depth of the field point and Y2 that of the
/// run, and how the run lies.
struct Curvature {
    Plane dX, dXdY1, dXdY2, dY1dY1, dY1dY2;
    const real *X, *cx, *cy, *Y2;
    real Y1;
};

/// Gradient, at the field point, of the derivative along the normals; component by component times a factor.
void slope_gradient(int n, const Curvature& g, const real* nx, const real* ny, const real* nz, const Vec3& factor,
                    const std::array<Plane, 3>& gradient);

/// value = factor * a * b, for a real `a`; a null pointer stands for 1. With `add` it is added.
void put_scaled(int n, const real* a, real factor, Plane b, bool add, Plane value);
/// The same with two real factors.
void put_scaled(int n, const real* a, const real* c, real factor, Plane b, bool add, Plane value);

/// sum = f0 a + f1 b; with `add` it is added.
void put_sum(int n, real f0, Plane a, real f1, Plane b, bool add, Plane sum);

/// entries = rankine + factor * a * wave; a null `a` stands for 1.
void finish_entries(int n, const real* rankine, const real* a, real factor, Plane wave, cplx* entries);

}  // namespace core
