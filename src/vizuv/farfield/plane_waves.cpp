/*
 * Evaluates plane waves and their derivatives at a block of hull points, one direction at a time,
 * into columns ready for matrix products. The points enter one by one through set, which keeps
 * each component in an array of its own. plane_waves then takes the sines and cosines of a whole
 * block first, and combines them point by point into four parts, each written to its own column.
 */
#include "vizuv/farfield/plane_waves.h"

#include "core/influence/influence_loops.h"  // FOR_EACH_MACHINE

namespace vizuv {
namespace {

inline void store(const core::WaveParts& w, real* to, const std::array<std::int64_t, 4>& part) {
    to[part[0]] = w.even, to[part[1]] = w.odd_x, to[part[2]] = w.odd_xy, to[part[3]] = w.odd_y;
}

}  // namespace

void WavePoints::set(std::int64_t i, const core::SurfaceWave& p) {
    x[i] = p.x, y[i] = p.y, Z[i] = p.Z;
    nx[i] = p.nx, ny[i] = p.ny, nz[i] = p.nz;
}

// These loops must vectorise. Sine and cosine do so only apart: together they become one call.
FOR_EACH_MACHINE __attribute__((flatten)) void plane_waves(const WavePoints& points, std::int64_t first, int count,
                                                           const core::Heading& direction, const WaveColumns& waves) {
    const real cosine = direction.cosine, sine = direction.sine;
    const real *x = &points.x[first], *y = &points.y[first], *Z = &points.Z[first];
    const real *nx = &points.nx[first], *ny = &points.ny[first], *nz = &points.nz[first];
    real sin_x[wave_block], cos_x[wave_block], sin_y[wave_block], cos_y[wave_block];
    for (int i = 0; i < count; ++i) sin_x[i] = std::sin(x[i] * cosine), sin_y[i] = std::sin(y[i] * sine);
    for (int i = 0; i < count; ++i) cos_x[i] = std::cos(x[i] * cosine), cos_y[i] = std::cos(y[i] * sine);

    // ivdep promises the compiler that no point depends on another, so the output columns must
    // overlap neither each other nor the arrays of the points.
    const WaveColumns to = waves;
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        core::SurfaceWave p;
        p.x = x[i], p.y = y[i], p.nx = nx[i], p.ny = ny[i], p.nz = nz[i];
        const core::WaveParts w = core::wave_parts(Z[i], sin_x[i], cos_x[i], sin_y[i], cos_y[i]);
        store(w, to.value + i, to.part);
        store(p.normal(w, cosine, sine), to.normal + i, to.part);
        store(p.turned(w, cosine, sine), to.value_slope + i, to.part);
        store(p.normal_turned(w, cosine, sine), to.normal_slope + i, to.part);
    }
}

}  // namespace vizuv
