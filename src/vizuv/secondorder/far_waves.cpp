/*
 * Expands waves around the vertical axis in series of cosines and sines of the angle, so that a
 * source and a distant wave meet only through products of coefficients. FBEXP gives the regular
 * wave at one point; BESSUM scales it for a single unit source, and waves_of sums it over the
 * panels for FFCOEF and FBCOEF. The half weight of order 0 is already in the source series, so
 * product() is a plain sum over orders. Hankel and Bessel functions of the distant point are left
 * out of the coefficients.
 */
#include "vizuv/secondorder/far_waves.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "numerics/cylinder_functions.h"

namespace vizuv {
namespace {

constexpr double pi = std::numbers::pi;

/// The class 1 to 4 of a term: even in x and y, odd in x, odd in both, odd in y.
int cosine_class(std::size_t n) { return n % 2 == 0 ? 1 : 2; }
// sin 2a goes as x * y and is odd in both, class 3; sin a goes as y, class 4.
int sine_class(std::size_t n) { return n % 2 == 0 ? 3 : 4; }

/// Which classes a part has.
std::array<bool, 5> classes_of(const core::SymmetryPart& part) {
    // Classes count from 1, so slot 0 stays false.
    std::array<bool, 5> has{};
    for (int component : part.components) has[component] = true;
    return has;
}

/// -4 pi i c0, the size of the wave that a unit source sends out.
cplxd green_factor(const core::Wave& wave) {
    // The fraction tends to K as the depth grows, since k then tends to K and h * (k * k - K * K)
    // to 0. Deep water takes that limit directly.
    const double k = wave.k0, K = wave.K, h = wave.depth;
    return {0, -4 * pi * (wave.deep() ? K : k * k / (K + h * (k * k - K * K)))};
}

/// What panel sources send out: a series for each column of strengths, which belongs to the part `part_of` tells.
template <class PartOf>
std::vector<ComplexSeries> waves_of(const HullParts& hull, const core::Wave& wave, MatrixView<const cplx> strengths,
                                    std::size_t terms, const PartOf& part_of) {
    // Looked up once for each part, as the test is made for every panel, column and order below.
    std::vector<std::array<bool, 5>> has;
    for (const core::SymmetryPart& part : hull.plan.parts) has.push_back(classes_of(part));
    std::vector<ComplexSeries> waves(std::size_t(strengths.cols), ComplexSeries(terms));
    for (std::int64_t j = 0; j < strengths.rows; ++j) {
        const core::Panel& panel = hull.panels[j];
        // Each panel acts as a point source at its centre, with its area times its strength. The
        // series doesn't depend on the column, so it is formed once for a panel.
        const FourierSeries<double> at = FBEXP(wave, panel.centre, terms);
        for (std::int64_t c = 0; c < strengths.cols; ++c) {
            const std::array<bool, 5>& classes = has[part_of(c)];
            const cplxd strength = double(panel.area()) * cplxd(strengths(j, c));
            ComplexSeries& out = waves[c];
            for (std::size_t n = 0; n < terms; ++n) {
                // Terms outside the classes of the part cancel between a panel and its images, so
                // they must stay zero here. Those kept are multiplied by the number of images
                // afterwards.
                if (classes[cosine_class(n)]) out.cosine[n] += at.cosine[n] * strength;
                if (classes[sine_class(n)]) out.sine[n] += at.sine[n] * strength;
            }
        }
    }
    // The images of a panel give the same again in the terms of its part.
    const cplxd factor = green_factor(wave) * double(hull.plan.images.size());
    for (ComplexSeries& out : waves)
        for (std::size_t n = 0; n < terms; ++n) {
            // In the addition theorem for H_0, order 0 counts once and every higher order twice;
            // `factor` already holds the two.
            out.cosine[n] *= n == 0 ? 0.5 * factor : factor;
            out.sine[n] *= factor;
        }
    return waves;
}

/// exp(-i k R cos(angle - heading)), less the Bessel functions.
ComplexSeries plane_wave(const core::Heading& heading, std::size_t terms) {
    ComplexSeries wave(terms);
    const double beta = double(heading.degrees) * pi / 180;
    // The factor is 2 * (-i)^n, so the cosine terms go 1, -2i cos(beta), -2 cos(2 beta). Order 0
    // is set apart because it counts once; its sine is zero anyway.
    cplxd factor = 2;
    for (std::size_t n = 0; n < terms; ++n, factor *= cplxd(0, -1)) {
        wave.cosine[n] = n == 0 ? 1 : factor * std::cos(double(n) * beta);
        wave.sine[n] = factor * std::sin(double(n) * beta);
    }
    return wave;
}

}  // namespace

// Term n is Z * J_n(k r) times the cosine or sine of n times the angle of the point.
FourierSeries<double> FBEXP(const core::Wave& wave, const Vec3& p, std::size_t terms) {
    FourierSeries<double> series(terms);
    const double r = std::hypot(double(p[0]), double(p[1]));
    // On the axis the angle is undefined and the division would fail. Any direction will do there,
    // since J_n(0) is 0 beyond order 0.
    const cplxd direction = r > 0 ? cplxd(p[0] / r, p[1] / r) : cplxd(1);
    const double Z = core::INCWV2(p[2], wave.depth, wave.k0).c;
    // The cosine series first serves as the buffer for J_n, so each value must be read before its
    // slot is overwritten.
    numerics::BESJN(wave.k0 * r, series.cosine);
    cplxd turned = Z;
    // Powers of the unit vector give the multiples of the angle. For the point (3, 4) it is 0.6 +
    // 0.8i, and at n = 2 `turned` is Z * (-0.28 + 0.96i).
    for (std::size_t n = 0; n < terms; ++n, turned *= direction) {
        const double J = series.cosine[n];
        series.cosine[n] = J * turned.real();
        series.sine[n] = J * turned.imag();
    }
    return series;
}

// The same weights as in waves_of, but for one source of unit strength, without area or images.
ComplexSeries BESSUM(const core::Wave& wave, const Vec3& p, std::size_t terms) {
    const FourierSeries<double> at = FBEXP(wave, p, terms);
    const cplxd factor = green_factor(wave);
    ComplexSeries series(terms);
    for (std::size_t n = 0; n < terms; ++n) {
        series.cosine[n] = at.cosine[n] * (n == 0 ? 0.5 * factor : factor);
        series.sine[n] = at.sine[n] * factor;
    }
    return series;
}

// Orders beyond the shorter series are dropped, and neither factor is conjugated. Without a part
// every class counts.
cplxd product(const ComplexSeries& a, const ComplexSeries& b, const core::SymmetryPart* part) {
    std::array<bool, 5> has;
    has.fill(!part);
    if (part) has = classes_of(*part);
    cplxd sum;
    for (std::size_t n = 0; n < std::min(a.terms(), b.terms()); ++n) {
        if (has[cosine_class(n)]) sum += a.cosine[n] * b.cosine[n];
        if (has[sine_class(n)]) sum += a.sine[n] * b.sine[n];
    }
    return sum;
}

std::vector<FarWave> FFCOEF(const HullParts& hull, const core::Wave& wave, std::span<const core::Heading> headings,
                            MatrixView<const cplx> strengths, std::size_t terms) {
    // Columns run heading + part * headings: with 3 headings, column 7 belongs to part 2 and
    // heading 1.
    const std::size_t count = headings.size();
    const std::vector<ComplexSeries> parts =
        waves_of(hull, wave, strengths, terms, [&](std::int64_t column) { return std::size_t(column) / count; });
    std::vector<FarWave> waves;
    for (const core::Heading& heading : headings) waves.push_back({ComplexSeries(terms), plane_wave(heading, terms)});
    // The parts of a heading hold different terms of one wave, so adding them gives the whole
    // scattered wave.
    for (std::size_t c = 0; c < parts.size(); ++c) {
        ComplexSeries& sum = waves[c % count].scattered;
        for (std::size_t n = 0; n < terms; ++n) {
            sum.cosine[n] += parts[c].cosine[n];
            sum.sine[n] += parts[c].sine[n];
        }
    }
    return waves;
}

std::vector<ComplexSeries> FBCOEF(const HullParts& hull, const core::Wave& wave, MatrixView<const cplx> strengths,
                                  std::size_t terms) {
    // Here a column is a radiation solution, and its part follows from the modes. Each solution
    // that a mode names must have a column in `strengths`, or the write below runs past the end.
    std::vector<std::size_t> part(std::size_t(strengths.cols));
    for (std::size_t p = 0; p < hull.plan.parts.size(); ++p)
        for (int mode : hull.plan.parts[p].modes) part[hull.plan.solution[mode]] = p;
    return waves_of(hull, wave, strengths, terms, [&](std::int64_t column) { return part[column]; });
}

}  // namespace vizuv
