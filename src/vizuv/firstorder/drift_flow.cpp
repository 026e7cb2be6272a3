/*
 * Finds the pressure and velocity of the water, and the change of the pressure with each of three
 * drift modes, on the panels of the hull or at field points. Both ways end in PointKernel, which
 * adds up the solutions at one point for one image and heading. On the panels these solutions are
 * at hand. At field points FLDWDD first builds them from the incident wave, from sums over the
 * hull and from further drift sums, and brings them to a common scale before the kernel reads
 * them. The steady flow at those points has to be supplied by the caller.
 */
#include "vizuv/firstorder/drift_flow.h"

#include "core/hull/symmetry.h"
#include "core/influence/drift_sums.h"
#include "core/influence/influence_field.h"
#include "core/influence/panel_sums.h"
#include "core/influence/steady_sources.h"

namespace vizuv {

namespace {

constexpr cplxd I{0, 1};

// Sums are kept in double precision here and rounded only when put stores them. `moving` is the
// change of the pressure, by drift mode.
struct PointFlow {
    cplxd pressure;
    std::array<cplxd, 3> velocity{}, moving{};
};

/// The flow at a point, whose solutions stand in row `p` of `at`, on one image and for one heading.
class PointKernel {
public:
    // The kernel keeps references, so the response, the solutions and the steady flow must outlive
    // it. The partner table is looked up by drift mode and then by part.
    PointKernel(const MovingResponse& r, const core::PeriodSolutions& at, const Matrix<real>& steady)
        : r_(r), at_(at), steady_(steady), partner_(core::WDDSYM(r.model.plan).parts()) {}

    // Two signs occur. `own` is that of the part and goes with whatever has the symmetry of its
    // solutions. A drift mode turns a radiation solution into one of the partner part, so its
    // change takes the sign of that part instead. Velocities are summed as they stand on the panel
    // itself and mirrored only at the very end.
    PointFlow BPRWDD(std::int64_t p, int code, std::int64_t h) const {
        const core::PotentialRun& model = r_.model;
        const core::Mirror mirror(code);
        // Without diffraction k is 0, which removes each term that depends on the direction of the
        // wave through `along`.
        const double K = r_.wave.K, k = model.diffraction() ? r_.wave.k0 : 0;
        const core::Heading heading = model.headings.empty() ? core::Heading() : model.headings[h];
        const std::array<double, 2> along{k * heading.cosine, k * heading.sine};
        PointFlow sum;
        // The derivative of the pressure with respect to the heading, from the motions and from
        // the diffraction solutions. Only the yaw term of the pressure uses it.
        cplxd turned;
        for (std::size_t l = 0; l < model.plan.parts.size(); ++l) {
            const core::SymmetryPart& part = model.plan.parts[l];
            const double own = core::image_sign(part.type, code);
            if (model.radiation())
                for (const int mode : part.modes) {
                    const int c = model.plan.solution[mode];
                    const cplxd phi(at_.radiation.potential(p, c)), slope(at_.drift.radiation.K(p, c));
                    const cplxd x(r_.motions.value(c, h)), x2(r_.motions.turned(c, h));
                    sum.pressure += own * K * x * phi, turned += own * K * x2 * phi;
                    for (std::size_t v = 0; v < 3; ++v) {
                        const int type = model.plan.parts[partner_[v][l]].type;
                        const cplxd moving(r_.motions.moving[v](c, h));
                        // At the frequency of encounter phi has another K, and the motion x another velocity.
                        const cplxd change = v == core::DriftMode::yaw ? I * x2 * (2 * K * slope + phi)
                                                                       : -along[v] * x * (2. * slope + phi / K);
                        sum.moving[v] +=
                            double(core::image_sign(type, code)) * K * x * cplxd(at_.drift.radiation.moving[v](p, c)) +
                            own * K * (moving * phi + change);
                    }
                    for (int i = 0; i < 3; ++i)
                        sum.velocity[i] += own * K * x * cplxd(at_.radiation.velocity(p, 3 * c + i));
                }
            if (!model.diffraction()) continue;
            // One block of headings for each part: with 2 headings, heading 0 of part 1 is column
            // 2, and its velocity is in columns 6 to 8.
            const std::int64_t c = h + std::int64_t(l) * model.heading_columns();
            sum.pressure += own * cplxd(at_.diffraction.potential(p, c));
            turned += own * cplxd(at_.drift.turned.potential(p, c));
            // In contrast to radiation, these changes are already filed under the part whose
            // symmetry they have, so they take its own sign.
            for (std::size_t v = 0; v < 3; ++v) sum.moving[v] += own * cplxd(at_.drift.diffraction.moving[v](p, c));
            for (int i = 0; i < 3; ++i) sum.velocity[i] += own * cplxd(at_.diffraction.velocity(p, 3 * c + i));
        }
        if (!r_.raw) {
            using enum core::DriftMode::Index;
            // The steady flow is that at the panel, so it has to meet the velocity before this is
            // mirrored. The factors of mirror then give the value on the image: the surge flow
            // changes sign with x, the sway flow with y, and the yaw flow with either, so that on
            // an image with both reversed the yaw factor is (-1)(-1) = 1.
            const auto by_flow = [&](int mode) { return carried(steady_, p, mode, sum.velocity); };
            sum.moving[surge] -= along[surge] / K * sum.pressure + I * double(mirror.x) / K * by_flow(surge);
            sum.moving[sway] -= along[sway] / K * sum.pressure + I * double(mirror.y) / K * by_flow(sway);
            sum.moving[yaw] += I * (turned - double(mirror.x * mirror.y) * by_flow(yaw));
        }
        // Last, because by_flow above needs the velocity in the frame of the panel. z needs no
        // factor, as the images differ in x and y only.
        sum.velocity[0] *= mirror.x, sum.velocity[1] *= mirror.y;
        return sum;
    }

private:
    const MovingResponse& r_;
    const core::PeriodSolutions& at_;
    const Matrix<real>& steady_;
    const std::array<std::vector<int>, 3> partner_;
};

// Each pressure column has three velocity columns: column 4 goes with velocities 12, 13 and 14.
void put(const PointFlow& at, std::int64_t row, std::int64_t column, Matrix<cplx>& pressure, Matrix<cplx>& velocity,
         PressureChanges& changes) {
    pressure(row, column) = cplx(at.pressure);
    for (std::size_t i = 0; i < 3; ++i) {
        velocity(row, 3 * column + std::int64_t(i)) = cplx(at.velocity[i]);
        changes[i](row, column) = cplx(at.moving[i]);
    }
}

void make_room(std::int64_t rows, std::int64_t columns, Matrix<cplx>& pressure, Matrix<cplx>& velocity,
               PressureChanges& changes) {
    pressure.resize(rows, columns), velocity.resize(rows, 3 * columns);
    for (Matrix<cplx>& m : changes) m.resize(rows, columns);
}

/// The incident wave at the points, potentials times 4 pi.
void set_incident(const MovingResponse& r, std::span<const Vec3> points, core::PeriodSolutions& at) {
    using core::four_pi;
    const core::PotentialRun& model = r.model;
    for (std::size_t p = 0; p < points.size(); ++p)
        for (std::size_t h = 0; model.diffraction() && h < model.headings.size(); ++h) {
            const core::IncidentDerivatives wave = core::INCDER(r.wave, model.headings[h], points[p]);
            for (std::size_t l = 0; l < model.plan.parts.size(); ++l)
                for (const int component : model.plan.parts[l].components) {
                    const auto k = std::size_t(component - 1);
                    const auto row = std::int64_t(p), c = std::int64_t(h + l * model.headings.size());
                    // Potentials carry 4 pi to match the sums over the hull, and FLDWDD divides it
                    // out of all of them together. The velocities are left out of that division
                    // and so enter here without the factor.
                    at.diffraction.potential(row, c) += four_pi * wave.phi[k];
                    at.drift.turned.potential(row, c) += four_pi * wave.phi_heading[k];
                    for (int x = 0; x < 3; ++x) at.diffraction.velocity(row, 3 * c + x) += wave.gradient[k][x];
                }
        }
}

/// FPWDD: Green's theorem for all solutions, and velocities from their sources.
Status add_hull(const MovingResponse& r, const core::GreenDepth& depth, std::span<const Vec3> points,
                core::PeriodSolutions& at) {
    // Each influence is a set of strengths of its own. The slopes in x, y and z take the places 2,
    // 3 and 4, which makes five in all.
    enum Influence { source = 0, dipole = 1, slope = 2, influences = 5 };
    const core::PotentialRun& model = r.model;
    const core::DriftSolutions& drift = r.solutions.drift;
    core::SumColumns columns;
    struct Problem {
        std::int64_t potential, velocity, K;
        std::array<std::int64_t, 3> moving;
    };
    // Gives every result a range of columns in one common matrix, so that a single pass over the
    // panels serves all of them. The numbers returned are the first columns of these ranges.
    const auto place = [&](core::Solutions& s, core::PotentialChanges& c) {
        return Problem{columns.add(s.potential),
                       columns.add(s.velocity),
                       columns.add(c.K),
                       {columns.add(c.moving[0]), columns.add(c.moving[1]), columns.add(c.moving[2])}};
    };
    const Problem radiation = place(at.radiation, at.drift.radiation),
                  waves = place(at.diffraction, at.drift.diffraction);
    const std::int64_t turned = columns.add(at.drift.turned.potential);

    core::PanelSums sums(influences, std::int64_t(model.panels.size()), model.plan.images, columns.columns());
    const auto partner = core::WDDSYM(model.plan).parts();
    sums.fill([&](std::int64_t j) {
        for (std::size_t l = 0; l < model.plan.parts.size(); ++l) {
            const core::SymmetryPart& part = model.plan.parts[l];
            const auto type = [&](std::size_t v) { return model.plan.parts[partner[v][l]].type; };
            // The x slope of a source layer has the opposite symmetry in x, so it belongs to the
            // partner part for surge; likewise the y slope to that for sway. The z slope keeps the
            // symmetry of the part.
            const auto add_velocity = [&](std::int64_t first, cplx strength) {
                sums.add(slope, j, first, type(0), strength), sums.add(slope + 1, j, first + 1, type(1), strength);
                sums.add(slope + 2, j, first + 2, part.type, strength);
            };
            if (model.radiation())
                for (const int mode : part.modes) {
                    const int c = model.plan.solution[mode];
                    // Green's theorem: the normal velocity of the mode acts as a source and minus
                    // the potential as a dipole. The normal velocity does not depend on K, so the
                    // derivative with respect to K has no source term of this kind.
                    sums.add(source, j, radiation.potential + c, part.type, model.normals(mode, j));
                    sums.add(dipole, j, radiation.potential + c, part.type, -r.solutions.radiation.potential(j, c));
                    sums.add(dipole, j, radiation.K + c, part.type, -drift.radiation.K(j, c));
                    // The change by a drift mode lies in the partner part, hence its type, though
                    // the column remains that of the solution c.
                    for (std::size_t v = 0; v < 3; ++v)
                        sums.add(dipole, j, radiation.moving[v] + c, type(v), -drift.radiation.moving[v](j, c));
                    add_velocity(radiation.velocity + 3 * c, r.solutions.radiation.source(j, c));
                }
            for (std::int64_t h = 0; model.diffraction() && h < std::int64_t(model.headings.size()); ++h) {
                const std::int64_t c = h + std::int64_t(l) * model.heading_columns();
                // There are no sources for diffraction: set_incident supplies the wave, and the
                // hull adds only the dipoles of the potential.
                sums.add(dipole, j, waves.potential + c, part.type, -r.solutions.diffraction.potential(j, c));
                sums.add(dipole, j, turned + c, part.type, -drift.turned.potential(j, c));
                for (std::size_t v = 0; v < 3; ++v)
                    sums.add(dipole, j, waves.moving[v] + c, part.type, -drift.diffraction.moving[v](j, c));
                add_velocity(waves.velocity + 3 * c, r.solutions.diffraction.source(j, c));
            }
        }
    });
    core::FieldInfluence green(model.panels, r.wave, depth, {.log = true});
    Matrix<cplx> values(std::int64_t(points.size()), columns.columns());
    const Status status = sums.sum(
        points,
        [&](const Vec3& p, std::int64_t first, int count, std::span<const core::Plane> to) {
            core::FieldEntries entries;
            // The source entries are the value and its three slopes, in this order. Of the dipole
            // only the value is asked for, since velocities come from the source strengths alone.
            entries.source = {to[source], to[slope], to[slope + 1], to[slope + 2]}, entries.dipole[0] = to[dipole];
            return green.FPRNKI(p, core::hull_itself, first, count, entries);
        },
        values);
    // After a failure the values are dropped, and nothing of them reaches `at`.
    if (status.done()) columns.take(values);
    return status;
}

}  // namespace

// The solutions already stand at the panels, so the kernel reads them directly, together with the
// steady flow on the hull. Every image gets its own columns.
BodyFlow BPVWDD(const MovingResponse& response, PressureChanges& changes) {
    const std::vector<int>& codes = core::quadrants(response.model.plan);
    BodyFlow flow;
    flow.headings = int(response.motions.value.cols());
    const auto panels = std::int64_t(response.model.panels.size());
    make_room(panels, flow.headings * std::int64_t(codes.size()), flow.pressure, flow.velocity, changes);
    const PointKernel kernel(response, response.solutions, response.model.drift.hull_velocity);
    for (std::size_t q = 0; q < codes.size(); ++q)
        for (int h = 0; h < flow.headings; ++h)
            for (std::int64_t j = 0; j < panels; ++j)
                put(kernel.BPRWDD(j, codes[q], h), j, flow.column(h, int(q)), flow.pressure, flow.velocity, changes);
    return flow;
}

// Nine columns, three for each drift mode: the y component for sway is column 3 * 1 + 1 = 4. The
// velocity of the rigid motion is subtracted to make the flow relative to the hull, and for yaw it
// depends on the point, so it must use the scaled coordinates too. A failure at one point ends the
// loop, and the remaining rows are not filled.
Status WDFPST(const core::PotentialRun& model, std::span<const Vec3> points, Matrix<real>& flow) {
    flow.resize(std::int64_t(points.size()), 9);
    const core::SteadySources sources{model, core::WDDMOD(model.plan)};
    for (std::size_t p = 0; p < points.size(); ++p) {
        const Vec3 at = points[p] * (1 / model.bodies[0].length);
        core::SteadyPoint steady;
        if (const Status status = sources.at(at, steady); !status.done()) return status;
        for (int v = 0; v < 3; ++v) {
            const Vec3 own = core::rigid_velocity(v, at);
            for (int x = 0; x < 3; ++x) flow(std::int64_t(p), 3 * v + x) = real(steady.velocity[v][x]) - own[x];
        }
    }
    return {};
}

// `steady` needs a row for each point, in the same order. On failure the function returns before
// it touches `flow` or `changes`.
Status FLDWDD(const MovingResponse& response, const core::GreenDepth& depth, std::span<const Vec3> points,
              const Matrix<real>& steady, FieldFlow& flow, PressureChanges& changes) {
    constexpr real share = 1 / core::four_pi;
    // The panels are in units of the length of the first body, so a scaled copy of the points is
    // used throughout.
    std::vector<Vec3> scaled(points.begin(), points.end());
    for (Vec3& p : scaled) p *= 1 / response.model.bodies[0].length;
    const auto rows = std::int64_t(points.size()), columns = response.motions.value.cols();

    core::PeriodSolutions at;
    const std::int64_t radiation = response.solutions.radiation.potential.cols(),
                       waves = response.solutions.diffraction.potential.cols();
    at.radiation.potential.resize(rows, radiation), at.radiation.velocity.resize(rows, 3 * radiation);
    at.diffraction.potential.resize(rows, waves), at.diffraction.velocity.resize(rows, 3 * waves);
    at.drift.turned.potential.resize(rows, waves), at.drift.turned_K.resize(rows, waves);
    at.drift.radiation.K.resize(rows, radiation), at.drift.diffraction.K.resize(rows, waves);
    for (std::size_t v = 0; v < 3; ++v)
        at.drift.radiation.moving[v].resize(rows, radiation), at.drift.diffraction.moving[v].resize(rows, waves);

    set_incident(response, scaled, at);
    Status status = add_hull(response, depth, scaled, at);
    // The drift sums expect panels, so the points are passed in that form. integrate comes before
    // add_sums, and each step runs only if the one before it succeeded.
    const std::vector<core::Panel> panels = core::as_panels(scaled);
    core::DriftPoints sums(response.model, panels);
    if (status.done()) status = sums.integrate();
    if (status.done()) status = sums.add_sums(response.wave, depth, response.solutions, at.drift);
    if (!status.done()) return status;
    // All potentials that the kernel reads, and no velocities: these never had the factor 4 pi.
    std::vector<Matrix<cplx>*> potentials{&at.radiation.potential, &at.diffraction.potential,
                                          &at.drift.turned.potential, &at.drift.radiation.K};
    for (core::PotentialChanges* c : {&at.drift.radiation, &at.drift.diffraction})
        for (Matrix<cplx>& m : c->moving) potentials.push_back(&m);
    for (Matrix<cplx>* m : potentials)
        for (cplx& value : m->values()) value *= share;

    make_room(rows, columns, flow.pressure, flow.velocity, changes);
    // Field points have no images, so the only code is that of the hull itself, and the column is
    // simply the heading.
    const PointKernel kernel(response, at, steady);
    for (std::int64_t h = 0; h < columns; ++h)
        for (std::int64_t p = 0; p < rows; ++p)
            put(kernel.BPRWDD(p, core::hull_itself, h), p, h, flow.pressure, flow.velocity, changes);
    return {};
}

}  // namespace vizuv
