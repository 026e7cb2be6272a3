/*
 * Integrates over the panels of the hull and of the free surface what changes the potentials when
 * the wave number shifts or the hull moves slowly, and separately fills in the potentials on the
 * free surface. WDDFSP has to run before add_sums, because DriftSums takes from_potentials as its
 * forcing on the surface; DriftPoints::integrate must have run once as well. Both ways lay their
 * result matrices side by side as columns of one matrix, give PanelSums a strength for each panel,
 * influence and symmetry class, and hand the finished columns back through SumColumns::take.
 */
#include "core/influence/drift_sums.h"

#include <algorithm>

#include "core/hull/symmetry.h"
#include "core/incident_wave.h"
#include "core/influence/influence.h"
#include "core/influence/influence_drift.h"
#include "core/influence/panel_sums.h"
#include "core/run_log.h"

namespace core {
namespace {

constexpr cplx imaginary{0, 1};

/// Where the changes of a problem stand.
struct ChangeColumns {
    std::int64_t K;
    // First column of the results for each drift mode; the column number of a solution or heading
    // is added to it.
    std::array<std::int64_t, 3> moving;

    ChangeColumns(PotentialChanges& changes, SumColumns& results) : K(results.add(changes.K)) {
        for (std::size_t v = 0; v < 3; ++v) moving[v] = results.add(changes.moving[v]);
    }
};

// Works for one wave and one set of points. The run, the wave and the solutions are held by
// reference and must outlive the object; add_sums uses it as a temporary within one statement.
class DriftSums {
public:
    DriftSums(const PotentialRun& model, const Wave& wave, const GreenDepth& depth, const PeriodSolutions& solutions,
              DriftSolutions& to)
        : model_(model),
          wave_(wave),
          depth_(depth),
          solutions_(solutions),
          partner_(WDDSYM(model.plan).parts()),
          radiation_(to.radiation, results_),
          diffraction_(to.diffraction, results_),
          turned_K_(results_.add(to.turned_K)) {}

    // The hull's terms come first and those of the surface are added into the same matrix. take is
    // reached only after the hull sums have succeeded, so after a failure no sums get into the
    // results.
    Status add(std::span<const Vec3> points, const SurfaceInfluence& surface) {
        Matrix<cplx> sums(std::int64_t(points.size()), results_.columns());
        const Status status = FSPSUM(points, sums);
        if (!status.done()) return status;
        RNKLOP(surface, sums);
        results_.take(sums);
        return {};
    }

private:
    int type(int part) const { return model_.plan.parts[part].type; }
    // Each symmetry part has a block of heading_columns() columns: with 5 of them, heading 2 of
    // part 1 is in column 7.
    std::int64_t heading_column(int part, std::int64_t heading) const {
        return heading + part * std::int64_t(model_.heading_columns());
    }

    /// Calls `use` for each radiation solution with its part, mode and column.
    template <class Use>
    void each_solution(Use use) const {
        if (!model_.radiation()) return;
        // The mode picks the row of the normals and plan.solution[mode] the column of the
        // solutions, so `use` needs both.
        for (int k = 0; k < int(model_.plan.parts.size()); ++k)
            for (const int mode : model_.plan.parts[k].modes) use(k, mode, model_.plan.solution[mode]);
    }
    template <class Use>
    void each_heading(Use use) const {
        if (!model_.diffraction()) return;
        for (int k = 0; k < int(model_.plan.parts.size()); ++k)
            for (std::int64_t h = 0; h < std::int64_t(model_.headings.size()); ++h) use(k, h, heading_column(k, h));
    }

    /// Over the panels of the hull.
    Status FSPSUM(std::span<const Vec3> points, Matrix<cplx>& sums) const {
        // A1 to A8 of RNKFIN from 0 on, then the gradient of the Green function at the source.
        enum Influence { A1 = 0, A4 = 3, A7 = 6, A8 = 7, gradient = 8, influences = 11 };
        const auto panels = std::int64_t(model_.panels.size());
        PanelSums hull(influences, panels, model_.plan.images, results_.columns());
        hull.fill([&](std::int64_t j) {
            each_solution([&](int part, int mode, int column) {
                const real n = model_.normals(mode, j);
                const cplx phi = solutions_.radiation.potential(j, column);
                // The change with K takes the normal velocity on A7 and minus the potential on A8.
                // The moving terms below use the same two strengths with opposite signs, on
                // influences that RNKFIN has already multiplied by -2i.
                hull.add(A7, j, radiation_.K + column, type(part), n);
                hull.add(A8, j, radiation_.K + column, type(part), -phi);
                for (int v = 0; v < 3; ++v) {
                    // A drift mode leads from a part to its partner. The column remains that of
                    // the radiation solution, but the class under which it is summed is the
                    // partner's.
                    const int to = type(partner_[v][part]);
                    const std::int64_t at = radiation_.moving[v] + column;
                    hull.add(A1 + v, j, at, to, -n);
                    hull.add(A4 + v, j, at, to, phi);
                    // For yaw the factor is K times that of the other two modes, as it is in
                    // RNKFSP; the two places have to agree.
                    const cplx factor = v == DriftMode::yaw ? imaginary : imaginary / wave_.K;
                    // Three columns of hull_velocity for each drift mode: v = 2 with x = 1 reads
                    // column 7.
                    for (int x = 0; x < 3; ++x)
                        hull.add(gradient + x, j, at, to, factor * model_.drift.hull_velocity(j, 3 * v + x) * n);
                }
            });
            // No strength contains the normals here: the potential of a heading is made up of
            // dipoles and the incident wave, as from_potentials is in WDDFSP.
            each_heading([&](int part, std::int64_t h, std::int64_t column) {
                const Matrix<cplx>&phi = solutions_.diffraction.potential, &turned = solutions_.drift.turned.potential;
                const Heading& heading = model_.headings[h];
                // These are multiples of the strengths in the K columns: -2 k0 cosine and -2 k0
                // sine times -phi, and 2 i K times -turned. With cosine 1 and sine 0, own[1]
                // vanishes.
                const std::array<cplx, 3> own{2 * wave_.k0 * heading.cosine * phi(j, column),
                                              2 * wave_.k0 * heading.sine * phi(j, column),
                                              -2 * wave_.K * imaginary * turned(j, column)};
                hull.add(A8, j, diffraction_.K + column, type(part), -phi(j, column));
                hull.add(A8, j, turned_K_ + column, type(part), -turned(j, column));
                for (int v = 0; v < 3; ++v) {
                    const std::int64_t at = diffraction_.moving[v] + column;
                    // Diffraction has a column for every part. The result therefore stays with the
                    // part and the potential is fetched from the partner, the other way round from
                    // radiation.
                    hull.add(A4 + v, j, at, type(part), phi(j, heading_column(partner_[v][part], h)));
                    hull.add(A8, j, at, type(part), own[v]);
                }
            });
        });

        FrequencySlopes slopes(model_.panels, wave_);
        // RNKFIN takes differences between the wave numbers that prepare sets, so this has to come
        // before the sum.
        if (const Status status = slopes.prepare(); !status.done()) return status;
        FieldInfluence green(model_.panels, wave_, depth_, {.log = true});
        return hull.sum(
            points,
            [&](const Vec3& p, std::int64_t first, int count, std::span<const Plane> to) {
                // RNKFIN fills planes 0 to 7 and FPRNKI the three gradient planes behind them; the
                // enum above has to keep this order.
                if (const Status status = slopes.RNKFIN(p, first, count, to); !status.done()) return status;
                FieldEntries entries;
                entries.source[1] = to[gradient], entries.source[2] = to[gradient + 1];
                // The vertical slope is requested at the source directly. Images in the surface
                // depend on the sum of the depths, so a change of sign, as used for x and y,
                // wouldn't turn the slope at the point into that at the source.
                entries.source_z = to[gradient + 2];
                const Status status = green.FPRNKI(p, hull_itself, first, count, entries);
                for (int x = 0; x < 2; ++x)  // along the surface the slopes at point and source are opposite
                    for (real* values : {to[gradient + x].re, to[gradient + x].im})
                        for (int j = 0; j < count; ++j) values[j] = -values[j];
                return status;
            },
            sums);
    }

    /// Over the panels of the free surface: potentials there times 2 w.grad G - d G, with w the steady velocity, d the
    /// second vertical derivative of its potential and grad the gradient at the source.
    void RNKLOP(const SurfaceInfluence& influence, Matrix<cplx>& sums) const {
        const std::vector<SurfaceProblem> problems = surface_problems();
        const auto columns = std::int64_t(problems.size());
        SurfaceFlow forcing(std::int64_t(model_.drift.surface.size()), columns);
        std::vector<PartColumns> parts;
        for (std::int64_t c = 0; c < columns; ++c) {
            const SurfaceProblem& problem = problems[c];
            RNKFSP(problem, c, forcing);
            // The problems are sorted by class, so each class is one run of columns: classes 1, 1,
            // 3 give {1, 0, 2} and {3, 2, 1}. Unsorted, a class could turn up in several runs.
            if (parts.empty() || parts.back().type != problem.type) parts.push_back({problem.type, c, 0});
            ++parts.back().count;
        }
        // Sorting has taken the columns out of the order of the sums, so the results get a matrix
        // of their own and each column is added where `to` of its problem points.
        Matrix<cplx> result(sums.rows(), columns);
        const FromSurface surface{forcing, parts, result};
        influence.evaluate(wave_, depth_, nullptr, &surface);
        for (std::int64_t c = 0; c < columns; ++c)
            for (std::int64_t i = 0; i < sums.rows(); ++i) sums(i, problems[c].to) += result(i, c);
    }

    /// A potential on the surface that the velocity in a drift mode carries along.
    struct SurfaceProblem {
        int type, velocity;  ///< class of the result, and the drift mode
        std::int64_t to;     ///< column of the sums
        // Refers to a column of the solutions, which must stay in place until RNKFSP has read it.
        std::span<const cplx> potential;
    };
    /// In the order of their classes.
    std::vector<SurfaceProblem> surface_problems() const {
        std::vector<SurfaceProblem> problems;
        for (int v = 0; v < 3; ++v) {
            const std::vector<int>& partner = partner_[v];
            each_solution([&](int part, int, int column) {
                problems.push_back({type(partner[part]), v, radiation_.moving[v] + column,
                                    solutions_.drift.radiation_surface.from_potentials.col(column)});
            });
            each_heading([&](int part, std::int64_t h, std::int64_t column) {
                // As in FSPSUM, the result belongs to the part and the potential to its partner.
                const std::int64_t from = heading_column(partner[part], h);
                problems.push_back({type(part), v, diffraction_.moving[v] + column,
                                    solutions_.drift.diffraction_surface.from_potentials.col(from)});
            });
        }
        std::ranges::stable_sort(problems, {}, &SurfaceProblem::type);
        return problems;
    }

    /// Puts the forcing of a problem into a column.
    void RNKFSP(const SurfaceProblem& problem, std::int64_t column, SurfaceFlow& forcing) const {
        const int v = problem.velocity;
        const cplx factor = imaginary * (v == DriftMode::yaw ? wave_.K : 1);
        for (std::int64_t j = 0; j < forcing.value.rows(); ++j) {
            const cplx strength = factor * problem.potential[j];
            forcing.value(j, column) = -model_.drift.curvature(j, v) * strength;
            // Two columns of velocity for each drift mode, 4 and 5 for v = 2: only the slopes
            // along the surface are forced.
            forcing.x(j, column) = 2 * model_.drift.velocity(j, 2 * v) * strength;
            forcing.y(j, column) = 2 * model_.drift.velocity(j, 2 * v + 1) * strength;
        }
    }

    const PotentialRun& model_;
    const Wave& wave_;
    const GreenDepth& depth_;
    const PeriodSolutions& solutions_;
    const std::array<std::vector<int>, 3> partner_;
    // Has to be declared before the columns below. Members are constructed in the order of their
    // declaration, and these register their matrices here.
    SumColumns results_;
    ChangeColumns radiation_, diffraction_;
    std::int64_t turned_K_;
};

}  // namespace

DriftPoints::DriftPoints(const PotentialRun& model, const std::vector<Panel>& panels)
    : model_(model), panels_(panels), surface_influence_(panels, model.plan.images, surface_, model.depth) {
    // surface_influence_ was given surface_ while it was still empty. The grid is filled only
    // here, so nothing may be integrated before this body is through.
    surface_.panels = model.drift.surface;
    for (const Panel& panel : surface_.panels)
        surface_.points.push_back({panel.centre[0], panel.centre[1], panel.area()});
    surface_.areas = surface_.size();
}

Status DriftPoints::integrate() {
    if (surface_influence_.FSRNKI(SurfaceInfluence::Ways::from_surface).done()) return {};
    return failure(" Error in evaluation of Rankine integrals ");
}

Status DriftPoints::add_sums(const Wave& wave, const GreenDepth& depth, const PeriodSolutions& solutions,
                             DriftSolutions& to) const {
    // Row i of the sums belongs to panel i. The panels are held by reference, so the caller's
    // vector must still exist and keep its order.
    std::vector<Vec3> points;
    for (const Panel& panel : panels_) points.push_back(panel.centre);
    return DriftSums(model_, wave, depth, solutions, to).add(points, surface_influence_);
}

Status WDDFSP(const PotentialRun& model, const Wave& wave, const GreenDepth& depth, PeriodSolutions& solutions) {
    // Green's theorem yields 4 pi times the potential, so the columns of from_potentials carry
    // this share. Those made from source strengths go without it.
    constexpr real share = 1 / four_pi;
    enum Influence { value = 0, dipole = 1, curvature = 2, influences = 3 };  // what FSGRNI fills
    SurfaceSolutions &radiation = solutions.drift.radiation_surface, &waves = solutions.drift.diffraction_surface;
    SumColumns results;
    struct Columns {
        std::int64_t from_potentials, potential, turned, curvature, turned_curvature;
    };
    const auto place = [&results](SurfaceSolutions& s) {
        return Columns{results.add(s.from_potentials), results.add(s.potential), results.add(s.turned),
                       results.add(s.curvature), results.add(s.turned_curvature)};
    };
    const Columns R = place(radiation), D = place(waves);

    const auto panels = std::int64_t(model.panels.size()), headings = std::int64_t(model.headings.size());
    PanelSums hull(influences, panels, model.plan.images, results.columns());
    std::vector<Vec3> points;
    // The height is exactly 0, because FSGRNI uses the condition that holds on the free surface.
    for (const Panel& panel : model.drift.surface) points.push_back({{panel.centre[0], panel.centre[1], 0}});
    // take adds to what a matrix already holds, so these start from zero. The matrices of the
    // waves start from the incident wave instead, which is set below.
    for (Matrix<cplx>* values : {&radiation.from_potentials, &radiation.potential, &radiation.curvature})
        std::ranges::fill(values->values(), cplx());
    hull.fill([&](std::int64_t j) {
        for (std::size_t k = 0; k < model.plan.parts.size(); ++k) {
            const SymmetryPart& part = model.plan.parts[k];
            if (model.radiation())
                for (const int mode : part.modes) {
                    const std::int64_t c = model.plan.solution[mode];
                    const cplx source = solutions.radiation.source(j, c);
                    // The potential is found twice: from_potentials by Green's theorem, with the
                    // normals on `value` and minus the potential on `dipole`, and `potential` from
                    // the source strengths. The second vertical derivative comes from the sources
                    // alone.
                    hull.add(value, j, R.from_potentials + c, part.type, share * model.normals(mode, j));
                    hull.add(dipole, j, R.from_potentials + c, part.type, -share * solutions.radiation.potential(j, c));
                    hull.add(value, j, R.potential + c, part.type, source);
                    hull.add(curvature, j, R.curvature + c, part.type, source);
                }
            for (std::int64_t h = 0; model.diffraction() && h < headings; ++h) {
                const std::int64_t c = h + std::int64_t(k) * model.heading_columns();
                const cplx source = solutions.diffraction.source(j, c), turned = solutions.drift.turned.source(j, c);
                hull.add(dipole, j, D.from_potentials + c, part.type, -share * solutions.diffraction.potential(j, c));
                hull.add(value, j, D.potential + c, part.type, source);
                hull.add(value, j, D.turned + c, part.type, turned);
                hull.add(curvature, j, D.curvature + c, part.type, source);
                hull.add(curvature, j, D.turned_curvature + c, part.type, turned);
            }
        }
    });
    // Assigns the incident wave, so it must stay ahead of take, which adds the hull's contribution
    // on top.
    for (std::size_t k = 0; k < model.plan.parts.size(); ++k)
        for (std::int64_t h = 0; model.diffraction() && h < headings; ++h) {
            const std::int64_t c = h + std::int64_t(k) * model.heading_columns();
            for (std::size_t i = 0; i < points.size(); ++i) {
                const IncidentDerivatives at = INCDER(wave, model.headings[h], points[i]);
                cplx phi, turned;
                // Components are numbered from 1. Both sums start at zero and collect only the
                // components that belong to this part.
                for (const int component : model.plan.parts[k].components)
                    phi += at.phi[component - 1], turned += at.phi_heading[component - 1];
                const real k2 = wave.k0 * wave.k0;
                const auto row = std::int64_t(i);
                waves.from_potentials(row, c) = waves.potential(row, c) = phi, waves.turned(row, c) = turned;
                // With height the incident wave varies as cosh k0 (z + h), so its second vertical
                // derivative is k0^2 times the wave itself in any depth of water: 0.09 times for
                // k0 = 0.3.
                waves.curvature(row, c) = k2 * phi, waves.turned_curvature(row, c) = k2 * turned;
            }
        }
    Matrix<cplx> sums(std::int64_t(points.size()), results.columns());
    SurfacePointInfluence influence(model.panels, wave, depth);
    const Status status = hull.sum(
        points,
        [&](const Vec3& p, std::int64_t first, int count, std::span<const Plane> to) {
            return influence.FSGRNI(p, first, count, to);
        },
        sums);
    // After a failure the radiation matrices cleared above stay zero, and those of the waves hold
    // the incident wave alone.
    if (status.done()) results.take(sums);
    return status;
}

}  // namespace core
