// Plane waves of many directions at many points of a hull, for matrix products with what stands at these points.
#pragma once

#include <array>

#include "core/incident_wave.h"

namespace vizuv {

/// The points of a hull, by component as in core::SurfaceWave.
struct WavePoints {
    Array<real> x, y, Z, nx, ny, nz;

    explicit WavePoints(std::int64_t count) : x(count), y(count), Z(count), nx(count), ny(count), nz(count) {}
    std::int64_t size() const { return x.size(); }
    void set(std::int64_t i, const core::SurfaceWave& p);
};

/// Where the waves of one direction go: each has a column for every one of its four parts.
struct WaveColumns {
    real *value, *normal;              ///< the wave and its derivative along the normal
    real *value_slope, *normal_slope;  ///< both differentiated with respect to the direction
    std::array<std::int64_t, 4> part;  ///< from these places to the column of a part
};

/// Evaluates one direction at `count` points, at most `wave_block`, from `first` on.
void plane_waves(const WavePoints& points, std::int64_t first, int count, const core::Heading& direction,
                 const WaveColumns& waves);
inline constexpr int wave_block = 128;

}  // namespace vizuv
