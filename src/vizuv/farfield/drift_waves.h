// What a hull radiates into the far field while it moves slowly, direction by direction: the Kochin functions of waves
// and motions with their changes with direction, wave number and velocity.
#pragma once

#include <complex>

#include "core/incident_wave.h"
#include "core/potential_run.h"

namespace vizuv {

/// The sums of WDFAR1 and WDFAR2 towards one direction.
struct FarFieldSums {
    Matrix<cplxd> radiation;    ///< a row for each of H1 to H5 and F1 to F5, a column for each solution
    Matrix<cplxd> diffraction;  ///< thirteen rows, a column for each heading
};

/// Forces or motions (rows) in the waves of each heading, and how they change: with the heading, and with the
/// velocities U, V and O of the hull.
struct DriftValues {
    Matrix<cplx> value, heading;
    std::array<Matrix<cplx>, 3> moving;
};

class DriftWaves {
public:
    DriftWaves(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& period);

    const core::Dispersion& dispersion() const { return dispersion_; }

    FarFieldSums sums(double cosine, double sine, bool radiation_alone = false) const;

    /// The thirteen functions (rows) of each heading.
    Matrix<cplxd> WDKOCH(double cosine, double sine, const DriftValues& motions) const;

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
    const core::PeriodSolutions& period_;
    const core::Dispersion dispersion_;
    const std::array<std::vector<int>, 3> partner_;
    std::vector<Point> hull_, surface_;
};

}  // namespace vizuv
