// The free surface beyond the rim: radial integrals, the waves that enter, and what an annulus must make of them.
#include "vizuv/secondorder/far_field.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "core/green/wave_green.h"
#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "numerics/cylinder_functions.h"

namespace {

using namespace vizuv;
constexpr double pi = std::numbers::pi;

// The tabulated values include the Hankel function of order 1 at k[2], while the stored integrals
// are divided by it, so each one is multiplied by H[1] before it is compared. The tag
// RadialIntegrals::difference stays the same in both cases: it is independent of c.difference,
// which CONROM gets.
TEST(FarField, RadialIntegralsAreThoseOfCylinderFunctions) {
    struct Case {
        std::array<double, 3> k;
        bool difference;
        std::array<cplxd, 3> value;
    };
    const Case cases[] = {
        {{2, 1.5, 0.3}, true, {{{0.380707, 0.974165}, {0.286562, 0.631955}, {0.120556, 0.633181}}}},
        {{2, 1.5, 6.964102}, false, {{{-0.004276, 0.014728}, {0.007937, 0.004839}, {0.006398, 0.013372}}}},
    };
    // The table has six decimals, so rounding alone can cost 7e-7 of the 1e-6 allowed.
    for (const Case& c : cases) {
        RadialIntegrals radial;
        radial.CONROM(c.k, c.difference, {12, 10});
        EXPECT_EQ(radial.status(), 0);
        std::vector<cplxd> H(2);
        numerics::HANKRN(c.k[2], H);
        for (std::size_t j = 0; j < 3; ++j) {
            const cplxd value = radial(RadialIntegrals::difference, 2, 1)[j] * H[1];
            EXPECT_LT(std::abs(value - c.value[j]), 1e-6) << c.difference << j << value;
        }
    }
}

/// A hull of two panels, small beside its distance from the axis, with a strength each.
struct Sources {
    std::vector<core::Panel> panels;
    core::SymmetryPlan plan;
    // A row for each panel and a single column.
    Matrix<cplx> strengths{2, 1};

    Sources() {
        for (real x : {0.5f, -0.2f}) {
            core::Panel& panel = panels.emplace_back();
            // Depths follow from x: 0.1 + 0.25 = 0.35 below the surface for the first panel, 0.14
            // for the second. Neither lies on an axis, so cosine and sine terms both occur.
            panel.centre = {{x, 0.3f, -0.1f - x * x}};
            // This is the area that multiplies a strength; the factor 0.02 in the symmetry check
            // below is the same number and must change with it.
            panel.moment[0] = 0.02f;
        }
        strengths(0, 0) = {1, 2}, strengths(1, 0) = {-3, 0.5};
        const int modes[] = {1};
        plan = core::SYMSET(0, 0, modes, true);
    }
};

// A depth that isn't positive means infinitely deep water, where k0 equals K. Otherwise k0 solves
// K = k0 tanh(k0 depth), found through the ratio k0 / K. The period is 1 whatever K is.
core::Wave wave_of(real K, real depth) {
    core::Wave wave{.period = 1, .K = K, .k0 = K, .depth = depth};
    core::GreenDepth green;
    if (depth > 0 && core::HGRN98(K * depth, green).done()) wave.k0 = K * green.ratio;
    return wave;
}

/// Far from a source its series is the Green function.
TEST(FarField, WavesOfSourcesAreThoseOfTheGreenFunction) {
    const Sources hull;
    for (const real depth : {-1.f, 1.5f}) {
        const core::Wave wave = wave_of(1.3f, depth);
        const Vec3 at = hull.panels[0].centre;
        const ComplexSeries series = BESSUM(wave, at, 40);
        // The series holds only farther from the axis than the source, which is at hypot(0.5, 0.3)
        // = 0.58. With R = 1.4 the terms fall about as (0.58 / 1.4)^n, so 40 of them leave an
        // error near 1e-15.
        const double R = 1.4, angle = 2, k = wave.k0;
        std::vector<cplxd> H(40);
        numerics::HANKRN(k * R, H);
        cplxd sum;
        for (std::size_t n = 0; n < 40; ++n)
            sum +=
                H[n] * (series.cosine[n] * std::cos(double(n) * angle) + series.sine[n] * std::sin(double(n) * angle));
        // Z is the decay with depth, 1 at the surface. As h grows, h (k * k - K * K) vanishes and
        // k tends to K, so c0 tends to the deep-water value K.
        const double h = depth, K = wave.K, c0 = depth > 0 ? k * k / (K + h * (k * k - K * K)) : K,
                     Z = depth > 0 ? std::cosh(k * (at[2] + h)) / std::cosh(k * h) : std::exp(k * at[2]);
        // H is filled anew, now for the distance from the source itself instead of from the axis;
        // only order 0 is needed.
        numerics::HANKRN(k * std::hypot(R * std::cos(angle) - at[0], R * std::sin(angle) - at[1]), H);
        EXPECT_LT(std::abs(sum - cplxd(0, -2 * pi * c0 * Z) * H[0]), 2e-6) << depth;

        // A source off the hull's axis of symmetry and its image are the wave of a part of that symmetry.
        const int modes[] = {2};
        // The image lies across y = 0 and counts negatively in this part. Cosines are even in y
        // and cancel exactly, while sines add up, hence the two expectations in the loop below.
        const core::SymmetryPlan odd = core::SYMSET(0, 1, modes, false);
        Matrix<cplx> one(1, 1);
        one(0, 0) = 1;
        const std::vector<core::Panel> panel{hull.panels[0]};
        const ComplexSeries both = FBCOEF({panel, odd}, wave, one, 5)[0];
        const ComplexSeries image = BESSUM(wave, {{at[0], -at[1], at[2]}}, 5);
        for (std::size_t n = 0; n < 5; ++n) {
            EXPECT_EQ(both.cosine[n], cplxd(0));
            EXPECT_LT(std::abs(both.sine[n] - 0.02 * (series.sine[n] - image.sine[n])), 1e-8);
        }
    }
}

/// A series as a function of the place.
struct Field {
    // Wave and series are only referred to, so they must outlive the Field.
    const core::Wave& wave;
    // The outgoing series sets the number of terms. The incident one may be null, but otherwise
    // needs at least as many.
    const ComplexSeries *outgoing, *incident;

    cplxd operator()(double x, double y) const {
        const double r = std::hypot(x, y), angle = std::atan2(y, x);
        std::vector<cplxd> H(outgoing->terms());
        numerics::HANKRN(wave.k0 * r, H);
        cplxd sum;
        for (std::size_t n = 0; n < H.size(); ++n) {
            const double c = std::cos(double(n) * angle), s = std::sin(double(n) * angle);
            sum += H[n] * (outgoing->cosine[n] * c + outgoing->sine[n] * s);
            // The real part of the Hankel function is the Bessel function J, which is regular at
            // the axis as an incident wave must be.
            if (incident) sum += H[n].real() * (incident->cosine[n] * c + incident->sine[n] * s);
        }
        return sum;
    }
};

/// Value and gradient at a point.
std::array<cplxd, 3> at(const Field& f, double x, double y, bool conjugate) {
    constexpr double d = 1e-3;
    // Central differences over four points, with an error of order d^4. For f = x the numerator is
    // 8 * 2d - 4d = 12d, which gives 1.
    const auto slope = [&](double dx, double dy) {
        return (8.0 * (f(x + dx, y + dy) - f(x - dx, y - dy)) - f(x + 2 * dx, y + 2 * dy) + f(x - 2 * dx, y - 2 * dy)) /
               (12 * d);
    };
    std::array<cplxd, 3> values{f(x, y), slope(d, 0), slope(0, d)};
    // Coordinates are real, so conjugating after the differences gives the gradient of the
    // conjugate.
    if (conjugate)
        for (cplxd& value : values) value = std::conj(value);
    return values;
}

/// The forcing of two waves, less that of their incident parts, times a third wave, summed over an annulus and its two
/// circles: what the far field loses when its rim moves outwards.
TEST(FarField, LosesWhatAnAnnulusHolds) {
    const Sources hull;
    const core::Heading heading[] = {core::Heading(20), core::Heading(-50)};
    struct Case {
        bool difference;
        real depth;
        double s1, s2;  ///< frequencies
    };
    const Case cases[] = {{false, -1, 1.2, 0.9},  {false, 0.8f, 1.2, 0.9}, {true, -1, 1.2, 0.9},
                          {true, 0.8f, 1.2, 0.9}, {false, -1, 2.2, 0.5},   {true, -1, 2.2, 0.5}};
    for (const auto& [difference, depth, s1, s2] : cases) {
        const double s = difference ? s1 - s2 : s1 + s2, sign = difference ? -1 : 1;
        // K is the square of the frequency, in units where gravity is 1. For 1.2 and 0.9 the third
        // wave has K = 0.09 for the difference and 4.41 for the sum.
        const core::Wave first = wave_of(real(s1 * s1), depth), second = wave_of(real(s2 * s2), depth),
                         third = wave_of(real(s * s), depth);
        std::array<cplx, 2> far;
        std::array<std::vector<FarWave>, 2> waves;
        std::vector<ComplexSeries> radiation;
        for (std::size_t i = 0; i < 2; ++i) {
            // Only the rim differs between the two rounds, 2 and then 2.5; both circles enclose
            // the hull.
            FarField field({first, second, third, difference, i == 0 ? 2.f : 2.5f});
            ASSERT_TRUE(field.integrate(1, 2).done());
            // At least 30 terms, since the Fields below that use the empty series of 30 read as
            // many from the incident series.
            const std::size_t terms = std::max<std::size_t>(field.terms(), 30);
            waves[0] = FFCOEF({hull.panels, hull.plan}, first, std::span(heading, 1), hull.strengths, terms);
            waves[1] = FFCOEF({hull.panels, hull.plan}, second, std::span(heading + 1, 1), hull.strengths, terms);
            radiation = FBCOEF({hull.panels, hull.plan}, third, hull.strengths, terms);
            const HeadingPair pairs[] = {{0, 0}};
            far[i] = CONINT(far_fields(field, waves[0], waves[1], pairs), radiation)(0, 0);
        }

        const ComplexSeries none(30);
        const Field P{first, &waves[0][0].scattered, &waves[0][0].incident}, P0{first, &none, &waves[0][0].incident},
            Q{second, &waves[1][0].scattered, &waves[1][0].incident}, Q0{second, &none, &waves[1][0].incident},
            phi{third, &radiation[0], nullptr};
        // For the difference of 1.2 and 0.9, a = -1/3, b = 1/4, h = -1/12 and q = 0.1053.
        // Exchanging the waves exchanges a and b in the sum.
        const double a = 1 + sign * s1 / s2, b = 1 + sign * s2 / s1, K1 = s1 * s1, K2 = s2 * s2, h = a + b,
                     q = a * K2 * K2 + 2 * h * K1 * K2 + b * K1 * K1;
        const auto forcing = [&](double x, double y, double nx, double ny, bool line) {
            cplxd sum;
            const std::array<cplxd, 3> f = at(phi, x, y, false);
            // The product of the whole waves less that of the incident ones leaves every product
            // with a scattered wave in it.
            for (const bool whole : {true, false}) {
                const std::array<cplxd, 3> p = at(whole ? P : P0, x, y, false),
                                           r = at(whole ? Q : Q0, x, y, difference);
                const cplxd fx = a * p[0] * r[1] + b * p[1] * r[0], fy = a * p[0] * r[2] + b * p[2] * r[0];
                // By the divergence theorem, the terms in fx and fy together with the line terms
                // on both circles make the integral of div(fx, fy) times phi. So first derivatives
                // are enough.
                const cplxd area = (q * p[0] * r[0] + h * (p[1] * r[1] + p[2] * r[2])) * f[0] - fx * f[1] - fy * f[2];
                sum += (whole ? 0.25 : -0.25) * (line ? (nx * fx + ny * fy) * f[0] : area);
            }
            return sum;
        };
        cplxd annulus;
        constexpr int stations = 96;
        std::array<real, 12> radius, weight;
        core::FSPANG(2, 2.5f, radius, weight);
        for (int k = 0; k < stations; ++k) {
            const double c = std::cos(2 * pi * k / stations), d = std::sin(2 * pi * k / stations);
            const double step = 2 * pi / stations;
            for (std::size_t i = 0; i < radius.size(); ++i)
                annulus += step * weight[i] * radius[i] * forcing(radius[i] * c, radius[i] * d, 0, 0, false);
            // The normal (c, d) points away from the axis, which is out of the annulus at 2.5 but
            // into it at 2, so the inner circle is subtracted. The factors 2.5 and 2 turn angle
            // into arc length.
            annulus += step * (2.5 * forcing(2.5 * c, 2.5 * d, c, d, true) - 2.0 * forcing(2 * c, 2 * d, c, d, true));
        }
        const cplx lost = far[0] - far[1];
        EXPECT_LT(std::abs(cplxd(lost) - annulus), 2e-5 * std::abs(annulus))
            << difference << depth << s1 << lost << annulus;
    }
}

/// Close periods take functions of order 61 to the limits of double precision; too long a wave has no far field.
TEST(FarField, HoldsAtItsLimits) {
    const auto wave = [](real K) { return core::Wave{.period = 1, .K = K, .k0 = K, .depth = -1}; };
    // A Hankel function of order 61 at 0.0012 is about 1e278, not far from the largest double,
    // near 1.8e308.
    FarField close({wave(10), wave(10.05f), wave(0.0012f), true, 1});
    EXPECT_EQ(close.terms(), 62u);
    ASSERT_TRUE(close.integrate(1, 2).done());
    const FarWave all{ComplexSeries(62), ComplexSeries(62)};
    FarWave some = all;
    // Only the scattered parts are filled; the incident ones stay zero. Products of two such
    // coefficients are 1e-120, still well within range.
    for (std::vector<cplxd>* values : {&some.scattered.cosine, &some.scattered.sine}) std::ranges::fill(*values, 1e-60);
    const ComplexSeries result = close.CONKER(some, some);
    for (std::size_t n = 0; n < 62; ++n)
        EXPECT_TRUE(std::isfinite(std::abs(result.cosine[n])) && std::isfinite(std::abs(result.sine[n]))) << n;

    FarField long_waves({wave(0.0005f), wave(2), wave(0.0005f), true, 1});
    // 5 is 1 + 4, which fits a bit for each wave: the first and third have K = 0.0005. Integration
    // still succeeds, and the result is exactly zero.
    EXPECT_EQ(long_waves.long_waves(), 5);
    EXPECT_TRUE(long_waves.integrate(1, 2).done());
    EXPECT_EQ(long_waves.CONKER(some, some).cosine[0], cplxd(0));
    // Only the first wave number varies. The count jumps at 1 and at 10, and both limits already
    // belong to the larger count.
    const std::pair<real, std::size_t> terms[] = {{0.99f, 9}, {1, 11}, {2, 16}, {9.99f, 25}, {10, 62}};
    for (const auto& [k, count] : terms) EXPECT_EQ(FarField({wave(k), wave(0.5f), wave(30), false, 1}).terms(), count);
}

}  // namespace
