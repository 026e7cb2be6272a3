// What products of first-order motions need of a hull: its waterline, waterplane and volume, in body axes about the
// body origin. None of it depends on the wave.
#pragma once

#include <complex>
#include <span>
#include <vector>

#include "vizuv/run.h"

namespace vizuv {

/// A vector of the run's frame along the axes of a body whose x axis points towards `axes`. It may be complex.
template <class T>
Fixed<T, 3, 1> to_body(const core::Heading& axes, const Fixed<T, 3, 1>& v) {
    const auto c = std::real(T(axes.cosine)), s = std::real(T(axes.sine));  // real, in the precision of v
    return {{c * v[0] + s * v[1], c * v[1] - s * v[0], v[2]}};
}

/// A side of a panel that lies in the waterline.
struct WaterlineSegment {
    int panel = 0;  ///< in the run's list
    real length = 0;
    real x = 0, y = 0;  ///< XWLM, YWLM: its midpoint
    Vec3 arm{};         ///< VNWL: r x n at the midpoint
};

/// Integrals over the waterplane.
struct Waterplane {
    real area = 0;              ///< AWP
    real x = 0, y = 0, xy = 0;  ///< SWX, SWY, SWXY
    real difference = 0;        ///< SWXXYY, of x^2 - y^2
};

struct HullGeometry {
    int first_panel = 0;          ///< in the run's list
    std::vector<Vec3> centroids;  ///< XPB, of its panels
    std::vector<WaterlineSegment> waterline;
    Waterplane waterplane;
    real volume = 0;        ///< VDISP
    Vec3 volume_moment{};   ///< VMOM: volume times centre of buoyancy
    Vec3 gravity_centre{};  ///< Xg, Yg, Zg, over the length scale
};

/// Prepares all bodies, once a run.
std::vector<HullGeometry> WLPREP(const core::PotentialRun& model, std::span<const BodyMass> masses);

}  // namespace vizuv
