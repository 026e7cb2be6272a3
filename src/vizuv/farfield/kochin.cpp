// Directions that mirror each other in the axes share their waves: only the signs of the wave's four components differ.
// So one of four directions is evaluated, component by component, and a block of points at a time meets all directions
// in matrix products. Blocks are summed in double precision.
#include "vizuv/farfield/kochin.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "numerics/block_product.h"

namespace vizuv {
namespace {

/// The directions without their mirror images, and where each of them has gone. Towards an image the odd components of
/// the wave change their signs, and one mirror alone turns the slopes round.
struct Folded {
    struct Place {
        std::int64_t column;
        int code;  ///< of the image
    };
    std::vector<core::Heading> distinct;
    std::vector<Place> places;

    explicit Folded(std::span<const core::Heading> directions) {
        constexpr real same = 1e-6f;
        for (const core::Heading& d : directions) {
            core::Heading first;
            first.cosine = std::abs(d.cosine), first.sine = std::abs(d.sine);
            const auto found = std::ranges::find_if(distinct, [&](const core::Heading& other) {
                return std::abs(other.cosine - first.cosine) < same && std::abs(other.sine - first.sine) < same;
            });
            places.push_back({found - distinct.begin(), d.cosine < 0 ? (d.sine < 0 ? 3 : 2) : (d.sine < 0 ? 4 : 1)});
            if (found == distinct.end()) distinct.push_back(first);
        }
    }
};

/// Where the integrand is taken.
struct Point {
    std::int64_t panel;
    std::size_t gauss_point;
    real weight;
};

/// The generalised normal of a mode. At Gauss points the rotations have arms of their own. A normal of 0 stays: the
/// panel belongs to another body.
real normal_at(const core::PotentialRun& model, int mode, const Point& p) {
    const real n = model.normals(mode, p.panel);
    if (model.arms.empty() || n == 0) return n;
    int component = mode;
    for (const core::Body& body : model.bodies) {
        if (component < body.modes()) break;
        component -= body.modes();
    }
    if (component < 3 || component > 5) return n;
    return model.arms[p.panel][p.gauss_point][component - 3];
}

/// Sums over the hull for a symmetry part: normal velocities times the waves, potentials times their normal
/// derivatives.
struct PartSums {
    numerics::BlockProduct velocity, potential;
};

/// The waves of all directions at a block of points. Each component of the wave has a column for every direction, then
/// one for every slope. The components of a symmetry part are neighbours, so that a part meets its waves in one
/// product.
struct WaveTable {
    std::int64_t directions;
    std::array<std::int64_t, 4> first_column;  ///< of each component
    Matrix<real> value, normal;

    WaveTable(std::span<const PartSources> parts, std::int64_t directions_)
        : directions(directions_), value(wave_block, 8 * directions), normal(wave_block, 8 * directions) {
        std::vector<int> order;
        for (const PartSources& part : parts) order.insert(order.end(), part.components.begin(), part.components.end());
        for (int c = 1; c <= 4; ++c)  // behind walls some components serve no part
            if (std::ranges::find(order, c) == order.end()) order.push_back(c);
        for (std::size_t k = 0; k < order.size(); ++k)
            first_column[order[k] - 1] = std::int64_t(k) * columns_of_component();
    }

    std::int64_t columns_of_component() const { return 2 * directions; }

    PartSums sums_of(const PartSources& part) const {
        const std::int64_t first = first_column[part.components.front() - 1];
        const std::int64_t columns = std::int64_t(part.components.size()) * columns_of_component();
        return {{part.velocity, value, first, columns}, {part.potential, normal, first, columns}};
    }

    void fill(const WavePoints& points, std::int64_t first, int count, std::span<const core::Heading> towards) {
        std::array<std::int64_t, 4> place;
        for (std::size_t c = 0; c < 4; ++c) place[c] = first_column[c] * wave_block;
        for (std::int64_t d = 0; d < directions; ++d) {
            const std::int64_t slope = directions + d;
            plane_waves(points, first, count, towards[d],
                        {&value(0, d), &normal(0, d), &value(0, slope), &normal(0, slope), place});
        }
    }
};

/// Adds a column of the sums, times `factor`, to the functions of the solutions.
void add_column(const PartSources& part, const PartSums& sums, std::int64_t column, cplxd factor,
                std::span<cplx> radiation, std::span<cplx> diffraction) {
    const auto potential = [&](std::int64_t row) {
        return cplxd(sums.potential(row, column), sums.potential(part.columns() + row, column));
    };
    const auto solutions = std::int64_t(part.solutions.size());
    for (std::int64_t s = 0; s < solutions; ++s)
        radiation[part.solutions[s]] += cplx(factor * (sums.velocity(s, column) - potential(s)));
    for (std::int64_t h = 0; h < part.headings; ++h) diffraction[h] -= cplx(factor * potential(solutions + h));
}

}  // namespace

WaveSources::WaveSources(const core::PotentialRun& model, const core::Wave& wave,
                         const core::PeriodSolutions& solutions, Solutions wanted)
    : points_(std::int64_t(model.panels.size()) * (model.iquad == 1 ? 4 : 1)),
      radiation_(model.radiation() ? model.plan.solutions() : 0),
      headings_(model.heading_columns()) {
    std::vector<Point> points;
    const real copies = real(core::quadrants(model.plan).size());
    for (std::size_t j = 0; j < model.panels.size(); ++j) {
        const core::PanelPoints at = core::SYMIMG(model.panels[j], model.iquad == 1);
        for (std::size_t q = 0; q < std::size_t(at.n); ++q) {
            points_.set(std::int64_t(points.size()), {wave, at.point[q], model.panels[j].normal()});
            points.push_back({std::int64_t(j), q, copies * at.weight[q]});
        }
    }

    const bool diffraction = wanted == Solutions::all && model.diffraction();
    std::int64_t first_heading = 0;
    for (const core::SymmetryPart& symmetry : model.plan.parts) {
        PartSources& part = parts_.emplace_back();
        part.components = symmetry.components;
        part.headings = diffraction ? headings_ : 0;
        if (radiation_ > 0)
            for (int mode : symmetry.modes) part.solutions.push_back(model.plan.solution[mode]);

        const auto radiation = std::int64_t(part.solutions.size());
        part.velocity.resize(points_.size(), radiation);
        part.potential.resize(points_.size(), 2 * part.columns());
        const auto load = [&](std::int64_t column, std::span<const cplx> phi) {
            const std::span<real> re = part.potential.col(column), im = part.potential.col(part.columns() + column);
            for (std::size_t i = 0; i < points.size(); ++i) {
                const cplx value = points[i].weight * phi[points[i].panel];
                re[i] = value.real(), im[i] = value.imag();
            }
        };
        for (std::int64_t s = 0; s < radiation; ++s) {
            const std::span<real> velocity = part.velocity.col(s);
            for (std::size_t i = 0; i < points.size(); ++i)
                velocity[i] = points[i].weight * normal_at(model, symmetry.modes[s], points[i]);
            load(s, solutions.radiation.potential.col(part.solutions[s]));
        }
        for (std::int64_t h = 0; h < part.headings; ++h)
            load(radiation + h, solutions.diffraction.potential.col(first_heading + h));
        first_heading += headings_;
    }
}

KochinFunctions WaveSources::DRFKOC(std::span<const core::Heading> directions) const {
    const Folded folded(directions);
    const auto slopes = std::int64_t(folded.distinct.size());
    WaveTable waves(parts_, slopes);
    std::vector<PartSums> sums;
    for (const PartSources& part : parts_) sums.push_back(waves.sums_of(part));
    for (std::int64_t first = 0; first < points_.size(); first += wave_block) {
        const int count = int(std::min<std::int64_t>(wave_block, points_.size() - first));
        waves.fill(points_, first, count, folded.distinct);
        for (PartSums& s : sums) s.velocity.add(first, count), s.potential.add(first, count);
    }

    const auto columns = std::int64_t(directions.size());
    KochinFunctions result{Matrix<cplx>(radiation_, columns), Matrix<cplx>(radiation_, columns),
                           Matrix<cplx>(headings_, columns), Matrix<cplx>(headings_, columns)};
    for (std::size_t d = 0; d < folded.places.size(); ++d) {
        const auto [from, code] = folded.places[d];
        const auto to = std::int64_t(d);
        const core::Mirror mirror(code);
        const double turn = mirror.x * mirror.y;
        for (std::size_t k = 0; k < parts_.size(); ++k)
            for (std::size_t c = 0; c < parts_[k].components.size(); ++c) {
                const int component = parts_[k].components[c];
                const double sign = core::image_sign(component, code);
                const cplxd factor = component % 2 ? cplxd(sign, 0) : cplxd(0, sign);
                const std::int64_t at = from + std::int64_t(c) * waves.columns_of_component();
                add_column(parts_[k], sums[k], at, factor, result.radiation.col(to), result.diffraction.col(to));
                add_column(parts_[k], sums[k], at + slopes, turn * factor, result.radiation_slope.col(to),
                           result.diffraction_slope.col(to));
            }
    }
    return result;
}

double directions_needed(const core::PotentialRun& model, double k0) {
    std::array<double, 2> least{INFINITY, INFINITY}, most{-INFINITY, -INFINITY};  // of the hull, seen from above
    for (const core::Panel& panel : model.panels)
        for (const int code : model.plan.images) {
            const Vec3 at = core::Mirror(code)(panel.centre);
            for (int axis = 0; axis < 2; ++axis) {
                least[axis] = std::min(least[axis], double(at[axis]));
                most[axis] = std::max(most[axis], double(at[axis]));
            }
        }
    return k0 * std::hypot(most[0] - least[0], most[1] - least[1]) + 50;
}

Matrix<cplx> radiation_functions(const core::PotentialRun& model, const core::Wave& wave,
                                 const core::PeriodSolutions& solutions, std::span<const core::Heading> directions) {
    return WaveSources(model, wave, solutions, WaveSources::Solutions::radiation).DRFKOC(directions).radiation;
}

}  // namespace vizuv
