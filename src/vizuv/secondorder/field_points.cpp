// By Green's theorem the potential in the water comes from the hull and the free surface, like that on the hull:
//
//     4 pi phi = sum of (source G + vector grad G - phi dG/dn) over the hull + what the free surface gives
#include "vizuv/secondorder/field_points.h"

#include <algorithm>

#include "core/hull/symmetry.h"
#include "core/influence/influence_field.h"
#include "numerics/block_product.h"

namespace vizuv {
namespace {

constexpr real share = 1 / core::four_pi;  ///< of the surfaces in the potential
// Points that share one matrix product: 19 points go as blocks of 8, 8 and 3.
constexpr int point_block = 8;

/// The kinds of influence of a panel: source, dipole, and the gradient at the panel along x, y and z.
constexpr int kinds = 5;

// Works on a copy, so that the points in the input keep their own units and only points_ is over
// the length scale.
std::vector<Vec3> scaled(const Run& run) {
    std::vector<Vec3> points = run.control.field_points;
    for (Vec3& p : points) p *= 1 / run.length();
    return points;
}

/// Values on the panels and their images (rows), real and imaginary parts side by side. `value` takes panel, column
/// of the parts, and the mirror that makes the image.
template <class Value>
Matrix<real> on_images(const core::PotentialRun& model, const core::SymmetryPlan& plan, std::int64_t columns,
                       const Value& value) {
    // Columns of different parts with the same heading pair end in the same place, so the parts
    // are summed here into the strengths of the whole hull. With 2 parts and 6 columns there are 3
    // pairs: column 4 is part 1, pair 1, and goes to columns 2 (real) and 3 (imaginary). The plan
    // must have at least one part.
    const std::int64_t panels = std::int64_t(model.panels.size()), pairs = columns / std::int64_t(plan.parts.size());
    Matrix<real> strengths(panels * std::int64_t(plan.images.size()), 2 * pairs);
    for (std::size_t q = 0; q < plan.images.size(); ++q)
        for (std::int64_t column = 0; column < columns; ++column) {
            const real sign = core::image_sign(plan.parts[column / pairs].type, plan.images[q]);
            // The imaginary column lies one column height behind the real one, as the matrix is
            // stored by columns.
            real *re = &strengths(std::int64_t(q) * panels, 2 * (column % pairs)), *im = re + strengths.rows();
            for (std::int64_t j = 0; j < panels; ++j) {
                const cplx v = sign * value(j, column, core::Mirror(plan.images[q]));
                re[j] += v.real(), im[j] += v.imag();
            }
        }
    return strengths;
}

/// The product of the quantities of two waves, summed over the components of a point.
cplx product(const Matrix<cplx>& a, const Matrix<cplx>& b, std::int64_t point, HeadingPair pair, int components) {
    // The components of a heading stand side by side: with 3 components the pair (1, 0) takes
    // columns 3 to 5 of `a` and 0 to 2 of `b`. Nothing is conjugated here; for a difference
    // FirstOrderStore::RD1ORD has done that to the second wave.
    cplx sum;
    for (int c = 0; c < components; ++c)
        sum += a(point, components * pair.first + c) * b(point, components * pair.second + c);
    return sum;
}

}  // namespace

// Members are built in the order in which the class declares them: as_panels_ needs points_, and
// influence_ needs as_panels_, so that order must stay.
FieldPoints::FieldPoints(const Run& run)
    : model_(run.model),
      surface_(run.surface),
      points_(scaled(run)),
      as_panels_(core::as_panels(points_)),
      influence_(as_panels_, run.model.plan.images, run.surface, run.model.depth) {}

// Has to succeed before FPPRS2, which uses influence_ for the free surface. Only the way from the
// surface is asked for, as the points just receive.
Status FieldPoints::prepare() {
    if (influence_.FSRNKI(core::SurfaceInfluence::Ways::from_surface).done()) return {};
    return core::failure(" Error in evaluation of Rankine integrals ");
}

// Adds to `potential`, which must already have a row for each point and a column for each heading
// pair. The strengths are spread over the images once, then multiplied by the influences block by
// block. After a failure the blocks already finished stay added.
Status FieldPoints::add_hull(const SurfaceAction& action, const HullLayers& hull, Matrix<cplx>& potential) const {
    const core::SymmetryPlan& plan = action.plan;
    const std::int64_t columns = hull.source.cols(), panels = std::int64_t(model_.panels.size());
    std::vector<Matrix<real>> strengths;
    // The place in this list is the number of the kind: 0 source, 1 dipole, 2 to 4 the gradient
    // along x, y and z. The columns of `values` follow the same numbers, so both must change
    // together.
    strengths.push_back(
        on_images(model_, plan, columns, [&](auto j, auto c, const auto&) { return hull.source(j, c); }));
    strengths.push_back(
        on_images(model_, plan, columns, [&](auto j, auto c, const auto&) { return hull.dipole(j, c); }));
    // The gradient at the panel is minus that at the image of the point.
    for (int axis = 0; axis < 3 && hull.vector.cols() > 0; ++axis)
        strengths.push_back(on_images(model_, plan, columns, [&](auto j, auto c, const core::Mirror& mirror) {
            // Horizontal components take the mirror's factor for their axis besides the sign of
            // the part; the vertical one takes neither the minus nor a mirror factor.
            return (axis < 2 ? -mirror[axis] : 1) * hull.vector(j, 3 * c + axis);
        }));

    core::FieldInfluence influence(model_.panels, action.wave, action.depth, {.log = true});
    Matrix<real> values(core::FieldInfluence::max_run, 2 * kinds * point_block);
    // Each kind has 16 columns, the real parts for eight points and then the imaginary ones: kind
    // 1 at point 3 uses columns 19 and 27.
    const auto place = [&](int kind, int point) {
        return core::Plane{&values(0, 2 * kind * point_block + point),
                           &values(0, (2 * kind + 1) * point_block + point)};
    };
    for (std::int64_t begin = 0; begin < std::int64_t(points_.size()); begin += point_block) {
        const int count = int(std::min<std::int64_t>(point_block, std::int64_t(points_.size()) - begin));
        // Made anew for each block, since the sums of one block of points must not run on into the
        // next.
        std::vector<numerics::BlockProduct> products;
        for (std::size_t kind = 0; kind < strengths.size(); ++kind)
            products.emplace_back(strengths[kind], values, 2 * std::int64_t(kind) * point_block, 2 * point_block);
        for (std::size_t q = 0; q < plan.images.size(); ++q)
            for (std::int64_t first = 0; first < panels; first += core::FieldInfluence::max_run) {
                const int run = int(std::min<std::int64_t>(panels - first, core::FieldInfluence::max_run));
                for (int p = 0; p < count; ++p) {
                    // All five kinds get a place even when the hull has no vector layer; no
                    // product reads the last three then.
                    core::FieldEntries entries;
                    entries.source = {place(0, p), place(2, p), place(3, p), {}};
                    entries.dipole[0] = place(1, p);
                    entries.source_z = place(4, p);
                    const Status status = influence.FPRNKI(points_[begin + p], plan.images[q], first, run, entries);
                    if (!status.done()) return status;
                }
                // Uses the influences before the next run of panels overwrites them; the offset
                // finds the strengths of the same panels on image q. In a short last block the
                // columns past `count` are multiplied too, but their results are not read.
                for (numerics::BlockProduct& product : products) product.add(std::int64_t(q) * panels + first, run);
            }
        // Four real products make one complex product: (a + ib)(c + id) = (ac + i ad) + i (bc + i
        // bd), with a and b the strengths in columns 2n and 2n + 1, c and d the influences in
        // columns p and point_block + p.
        for (const numerics::BlockProduct& product : products)
            for (int p = 0; p < count; ++p)
                for (std::int64_t n = 0; n < potential.cols(); ++n)
                    potential(begin + p, n) +=
                        share * cplx(cplxd(product(2 * n, p), product(2 * n, point_block + p)) +
                                     cplxd(0, 1) * cplxd(product(2 * n + 1, p), product(2 * n + 1, point_block + p)));
    }
    return {};
}

// Sets the size of `potential`, so it comes before FPMOT2, which only adds.
Status FieldPoints::FPPRS2(const SurfaceAction& action, const WavePair& pair, const HullLayers& hull,
                           Matrix<cplx>& potential) const {
    const auto points = std::int64_t(points_.size()), pairs = std::int64_t(pair.headings.size()),
               parts = std::int64_t(action.plan.parts.size());
    Matrix<cplx> by_part(points, pairs * parts);
    // What the surface and the far field give is still without 1 / (4 pi). The loop below applies
    // it while summing the parts, and add_hull does so for the hull; the forced wave is a
    // potential already and goes in without it.
    FSINT2(action, influence_, by_part);
    add_far_field(action, points_, by_part);

    potential.resize(points, pairs);
    for (std::int64_t n = 0; n < pairs; ++n) {
        const ForcedWave forced = forced_wave(model_, pair, pair.headings[n]);
        for (std::int64_t i = 0; i < points; ++i) {
            // The points are taken where they are, not mirrored, so the components of all parts
            // add up to the whole wave. Components count from 1.
            const core::IncidentWave wave = core::INCWAV(forced.wave, forced.heading, points_[i]);
            for (std::int64_t part = 0; part < parts; ++part) {
                potential(i, n) += share * by_part(i, n + part * pairs);
                for (const int component : action.plan.parts[part].components)
                    potential(i, n) += forced.amplitude * wave.phi[component - 1];
            }
        }
    }
    return add_hull(action, hull, potential);
}

Status FieldPoints::FPMOT2(const SurfaceAction& action, const WavePair& pair, const core::Solutions& radiation,
                           const Matrix<cplx>& motions, Matrix<cplx>& potential) const {
    const core::SymmetryPlan& plan = action.plan;
    const std::int64_t panels = std::int64_t(model_.panels.size()), pairs = motions.cols();
    HullLayers hull{Matrix<cplx>(panels, pairs * std::int64_t(plan.parts.size())), {}, {}};
    // Copied while nothing has been added yet, just to get the same size.
    hull.dipole = hull.source;
    for (std::size_t part = 0; part < plan.parts.size(); ++part)
        for (const int mode : plan.parts[part].modes)
            for (std::int64_t n = 0; n < pairs; ++n) {
                const int solution = plan.solution[mode];
                const cplx velocity = pair.wave.K * motions(solution, n);
                const std::int64_t column = n + std::int64_t(part) * pairs;
                for (std::int64_t j = 0; j < panels; ++j) {
                    // Normal velocity goes with G and potential with minus dG/dn, hence the
                    // opposite signs. The modes of a part add up in its columns.
                    hull.source(j, column) += velocity * model_.normals(mode, j);
                    hull.dipole(j, column) -= velocity * radiation.potential(j, solution);
                }
            }
    return add_hull(action, hull, potential);
}

Matrix<cplx> velocity_pressure(const FieldPair& fields, const FieldFlow& a, const FieldFlow& b,
                               std::span<const HeadingPair> pairs) {
    const real factor = real(0.25 / fields.velocity_divisor());
    Matrix<cplx> pressure(a.velocity.rows(), std::int64_t(pairs.size()));
    for (std::int64_t n = 0; n < pressure.cols(); ++n)
        for (std::int64_t i = 0; i < pressure.rows(); ++i)
            pressure(i, n) = factor * product(a.velocity, b.velocity, i, pairs[n], 3);
    return pressure;
}

// `points` selects rows of the fields, not of the result: with {4, 7}, row 1 of the elevation
// reads row 7 of the pressures.
Matrix<cplx> FSELV2(const FieldPair& fields, const FieldFlow& a, const FieldFlow& b, std::span<const HeadingPair> pairs,
                    std::span<const int> points, const Matrix<cplx>& pressure) {
    const real factor = 0.25f * (fields.a.K + fields.b.K);
    Matrix<cplx> elevation(std::int64_t(points.size()), std::int64_t(pairs.size()));
    for (std::int64_t n = 0; n < elevation.cols(); ++n)
        for (std::int64_t i = 0; i < elevation.rows(); ++i)
            elevation(i, n) = pressure(points[i], n) + factor * product(a.pressure, b.pressure, points[i], pairs[n], 1);
    return elevation;
}

}  // namespace vizuv
