// What a hull radiates into the far field while it moves slowly, direction by direction: the Kochin functions of waves
// and motions with their changes with direction, wave number and velocity.
//
// The velocities count as U w/g, V w/g and O/w, w the frequency of the wave. With U the hull meets the wave at another
// frequency: w changes by -k0 cos(heading) / K of itself, so K by -2 k0 cos(heading); with V it is the sine. With O the
// heading falls with time: d/dt is i w - O d/dheading, as if w had changed by i d/dheading of itself.
#pragma once

#include <complex>
#include <vector>

#include "core/incident_wave.h"
#include "core/potential_run.h"

namespace vizuv {

/// A Kochin function and its derivatives: t with the direction of the radiated wave, h with the heading of the incident
/// one, K with the deep-water wave number, U, V and O with the velocities of the hull.
struct KochinChanges {
    cplxd value, t, h, tt, th, K, tK, hK, U, V, O, tU, tV;
};

/// The sums of WDFAR1 and WDFAR2 towards one direction.
struct FarFieldSums {
    std::vector<KochinChanges> radiation;    ///< of each solution, which no heading changes
    std::vector<KochinChanges> diffraction;  ///< of each heading
};

/// Forces or motions (rows) in the waves of each heading, and how they change.
struct DriftValues {
    Matrix<cplx> value;
    Matrix<cplx> turned;                 ///< differentiated with respect to the heading
    std::array<Matrix<cplx>, 3> moving;  ///< with respect to the velocities U, V and O of the hull
};

/// A velocity or gradient at a point, times the steady flow there. `flow` has a row for each point, and columns x, y
/// and z for each drift mode; x and y alone in the free surface, along which it flows.
template <class Vector>
cplxd carried(const Matrix<real>& flow, std::int64_t point, int mode, const Vector& v) {
    const int components = int(flow.cols()) / 3;
    cplxd sum;
    for (int x = 0; x < components; ++x) sum += double(flow(point, components * mode + x)) * cplxd(v[x]);
    return sum;
}

class DriftWaves {
public:
    DriftWaves(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions);

    const core::Dispersion& dispersion() const { return dispersion_; }

    FarFieldSums sums(double cosine, double sine, bool radiation_alone = false) const;

    /// What waves and motions radiate together, for each heading, over 4 pi. With S = dK/dk0, K stands for
    /// 2 d/dk0 + S'/S here, and derivatives with U, V and O are times S.
    std::vector<KochinChanges> WDKOCH(double cosine, double sine, const DriftValues& motions) const;

    /// What tU and tV of WDKOCH lack in the direction of a heading, because the panels on the free surface end
    /// somewhere.
    std::array<cplxd, 2> beyond_surface(const core::Heading& direction, const core::Heading& wave) const;

private:
    struct Point {
        std::int64_t panel = 0;
        Vec3d at;
        double weight = 0;
        core::DepthFactors depth{};
        std::array<double, 6> normal{};
    };
    void WDFAR1(double cosine, double sine, FarFieldSums& sums) const;
    void WDFAR2(double cosine, double sine, FarFieldSums& sums) const;
    struct HullTerms;
    void add_radiation(const HullTerms& terms, const Point& point, std::size_t part, FarFieldSums& sums) const;
    void add_diffraction(const HullTerms& terms, const Point& point, std::size_t part, FarFieldSums& sums) const;

    const core::PotentialRun& model_;
    const core::Wave& wave_;
    const core::PeriodSolutions& solutions_;
    const core::Dispersion dispersion_;
    const std::array<std::vector<int>, 3> partner_;
    std::vector<Point> hull_, surface_;
};

}  // namespace vizuv
