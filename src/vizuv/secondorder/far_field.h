// The free surface beyond the rim, for one pair of waves. The quadratic forcing of two first-order waves there, times a
// wave of the pair's own frequency, is integrated over the angle in closed form. What is left are radial integrals of
// three cylinder functions of the orders m, n and l = |m - n| or m + n. They don't depend on headings or bodies.
#pragma once

#include <algorithm>

#include "base/status.h"
#include "vizuv/results.h"
#include "vizuv/secondorder/far_waves.h"

namespace vizuv {

/// Two first-order waves and the wave of their sum or difference frequency.
struct FarPair {
    core::Wave first, second, wave;
    bool difference = false;
    real radius = 0;  ///< of the rim, over the length scale
};

/// Products of three cylinder functions integrated over the radius from 1 on:
///     r H_m(k1 r) H_n(k2 r) H_l(k3 r),  the same with J_m(k1 r),  the same with J_n(k2 r)
/// H is of the second kind, but of the first for k2 of a difference. All are divided by H_l(k3), which can be as large
/// as 1E283.
class RadialIntegrals {
public:
    using Values = std::array<cplxd, 3>;
    /// Which l belongs to m and n.
    enum Side { difference, sum };  ///< |m - n| or m + n

    /// Integrates for all m and n below their `orders`, and all l below the larger of these less 1.
    void CONROM(const std::array<double, 3>& k, bool difference_pair, std::array<int, 2> orders);

    /// What went wrong: 1 values that are no numbers, 2 a tail that doesn't die out.
    int status() const { return status_; }

    /// Orders may be -1, too.
    Values operator()(Side side, int m, int n) const;

private:
    std::array<int, 2> orders_{};
    int status_ = 0;
    std::vector<Values> values_;  ///< side by side, then m, then n
};

class FarField {
public:
    explicit FarField(const FarPair& pair);

    /// 1, 2 and 4 for each of the three waves that is too long for a far field; with any of them there is none.
    int long_waves() const { return long_waves_; }
    /// How many orders its series have, from 0 on; two waves with more may be given.
    std::size_t terms() const { return std::size_t(std::max(orders_[0], orders_[1])); }

    /// Does the radial integrals. Reports what goes wrong with the numbers of the two periods, from 1. A tail that
    /// doesn't die out is only a warning.
    Status integrate(int first_period, int second_period);

    /// The far field of two waves: times BESSUM or FBCOEF at the pair's frequency, term by term, it is the integral
    /// over the surface beyond the rim.
    ComplexSeries CONKER(const FarWave& first, const FarWave& second) const;

private:
    void weigh(const RadialIntegrals& radial);

    FarPair pair_;
    std::array<double, 3> k_{};  ///< wave numbers times the radius
    int long_waves_ = 0;
    std::array<int, 2> orders_{};  ///< of the two waves: the shorter a wave is beside the radius, the more it has
    /// Weights of products of values and of slopes, as in the forcing of forced_wave, and a factor of all.
    double value_ = 0, slope_ = 0, factor_ = 0;
    std::array<std::vector<RadialIntegrals::Values>, 2> forcing_;  ///< by side: integrals with these weights, m by n
    std::vector<cplxd> size_;                                      ///< what these have been divided by, for each l
};

/// The far fields of pairs of headings: the first of a wave of `first`, the second of one of `second`.
std::vector<ComplexSeries> far_fields(const FarField& field, std::span<const FarWave> first,
                                      std::span<const FarWave> second, std::span<const HeadingPair> headings);

/// Their integrals with the radiation solutions, for the indirect method: a row for each solution, given by its series
/// at the pair's frequency, and a column for each far field.
Matrix<cplx> CONINT(std::span<const ComplexSeries> fields, std::span<const ComplexSeries> radiation);

/// What they give at points of the water, for the direct method: added to `potential`, with a column for each far field
/// of each part, far field + part * far fields.
void CONIN2(std::span<const ComplexSeries> fields, const core::SymmetryPlan& plan, const core::Wave& wave,
            std::span<const Vec3> points, MatrixView<cplx> potential);

}  // namespace vizuv
