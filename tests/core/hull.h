// A panelled hull in waves: its equations through all stages, and the forces that come out.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "core/equations/equations.h"
#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence.h"
#include "hemisphere.h"

namespace core::test {

/// A radiation and diffraction problem of the six rigid modes about the origin.
class Hull {
public:
    Hull(const std::vector<PanelVertices>& vertices, int isx, int isy, Formulation formulation_ = {},
         std::vector<int> surface_ = {})
        : surface(std::move(surface_)), formulation(formulation_) {
        // A constructor cannot hold a fatal ASSERT, so a rejected panel only records a failure. It
        // still keeps its place, which leaves panels[i] matched to vertices[i].
        for (const PanelVertices& v : vertices)
            EXPECT_FALSE(PANGEO(v, PanelSize::diagonal, panels.emplace_back()).rejected());
        // A list that is absent or too short is filled up with 0; only panels marked 1 are passed
        // over below.
        surface.resize(panels.size());
        const int codes[] = {1, 2, 3, 4, 5, 6};
        plan = SYMSET(isx, isy, codes, true);
        normals.resize(6, size());
        for (std::int64_t i = 0; i < size(); ++i) {
            const Panel& p = panels[i];
            if (surface[i] == 1) continue;
            // Modes 3 to 5 are rotations about the origin, hence the moment arm. A centre of (1,
            // 0, -0.5) with normal (-1, 0, 0) gives (0, 0.5, 0), so only the rotation about y
            // feels it.
            const Vec3 n = p.normal(), arm = cross(p.centre, n);
            for (int c = 0; c < 3; ++c) normals(c, i) = n[c], normals(c + 3, i) = arm[c];
        }
        radiation.resize(size(), 6);
        // columns() reads both plan and headings, so plan must be set by now. A test that replaces
        // headings later has to resize the two diffraction matrices itself.
        diffraction.resize(size(), columns());
        sources.resize(size(), 6);
        diffraction_sources.resize(size(), columns());
    }

    std::int64_t size() const { return std::int64_t(panels.size()); }
    // Heading h of part p stands in column h + p * headings.size(): with 2 headings and 4 parts,
    // heading 1 of part 3 is column 7 of 8.
    std::int64_t columns() const { return std::int64_t(headings.size() * plan.parts.size()); }
    InfluenceModel model() const { return {panels, plan, normals, surface, wave.depth, formulation}; }

    /// Solves for K (0 infinite, below 0 zero frequency).
    void solve(real K, real depth = -1) {
        // The third value, k0, equals K only in deep water; finite depth corrects it below through
        // the ratio HGRN98 finds.
        wave = {K > 0 ? 1 : K, K, K, depth};
        green = {};
        if (depth > 0 && K > 0) {
            ASSERT_TRUE(HGRN98(K * depth, green).done());
            wave.k0 = K * green.ratio;
        }
        // The matrices hold right-hand sides from here on, and SOLVE replaces them by the
        // solutions. INCRHS, influence and SOLVE must therefore keep this order.
        INCRHS(model(), wave, headings, {radiation, diffraction}, incident);
        const PanelValues values{radiation, diffraction};
        const std::int64_t rows = rows_in_memory(size(), solver);
        Array<cplx> memory(rows * rows);
        LeftHandSides potential({size(), int(plan.parts.size()), 64}, solver, memory);
        // Both sets of equations share `memory`, so this one begins on file and leaves the block
        // to the first part of `potential`.
        LeftHandSides source({size(), int(plan.parts.size()), 72}, solver, memory, LeftHandSides::FirstPart::on_file);
        influence(formulation, {potential, &source, &velocity, values, &incident.normal_velocity});
        ASSERT_TRUE(SOLVE(plan, potential, {.tank = {tank}}, values, iterations).done());
        // A scattering formulation solves for the scattered potential alone; adding the incident
        // one makes it the total that excitation() integrates.
        if (formulation.scattering) CXADD(diffraction, incident.potential);
        if (!formulation.source) return;

        const PanelValues strengths{sources, diffraction_sources};
        RHSSET(plan, normals, surface, {}, sources);
        std::ranges::copy(incident.normal_velocity.values(), diffraction_sources.values().begin());
        ASSERT_TRUE(SOLVE(plan, source, {}, strengths, source_iterations).done());
    }

    void influence(const Formulation& wanted, const PeriodEquations& out) {
        InfluenceModel as_wanted = model();
        as_wanted.formulation = wanted;
        RankineStore rankine;
        ASSERT_TRUE(RANKIN(as_wanted, rankine).done());
        ASSERT_TRUE(WAVEGR(as_wanted, rankine, wave, green, out).done());
    }

    /// Takes the potentials of the radiation solutions from their source strengths.
    void potentials_from_sources() {
        const auto parts = std::int64_t(plan.parts.size());
        // Each part gets six columns, and a solution fills only those of the parts that hold its
        // mode: solution 3 of part 1 uses column 9. The strengths take the slot where solve()
        // passes the normal velocity, so the right-hand side that influence() builds is itself the
        // wanted potential. Needs an earlier solve() with formulation.source set.
        Matrix<cplx> strengths(size(), 6 * parts), potentials(size(), 6 * parts);
        for (std::int64_t p = 0; p < parts; ++p)
            for (int mode : plan.parts[p].modes) {
                const int s = plan.solution[mode];
                std::ranges::copy(sources.col(s), strengths.col(p * 6 + s).begin());
            }
        Formulation source_rows = formulation;
        source_rows.source = source_rows.radiation = false;
        source_rows.scattering = true;
        Array<cplx> memory(size() * size());
        LeftHandSides unused({size(), int(parts), 72}, {}, memory);
        influence(source_rows, {unused, nullptr, nullptr, {{}, potentials}, &strengths});
        for (std::int64_t p = 0; p < parts; ++p)
            for (int mode : plan.parts[p].modes) {
                const int s = plan.solution[mode];
                std::ranges::copy(potentials.col(p * 6 + s), radiation.col(s).begin());
            }
    }

    /// Added mass less i times damping over w, over the whole hull.
    cplx force(int i, int j) const { return integral(i, radiation.col(plan.solution[j])); }
    /// Exciting force of a heading.
    cplx excitation(int i, int heading = 0) const {
        cplx sum;
        // Only parts that share the mode's symmetry count; over the whole hull the others cancel
        // out.
        for (std::size_t p = 0; p < plan.parts.size(); ++p)
            if (std::ranges::count(plan.parts[p].modes, i))
                sum += integral(i, diffraction.col(heading + std::int64_t(p * headings.size())));
        return sum;
    }
    // Sums over the given panels and multiplies by the number of images, so a quarter hull with
    // four images counts four times. That holds only if normal times potential is alike on every
    // image. The sum runs in double to keep small panels from being rounded away.
    cplx integral(int mode, std::span<const cplx> phi) const {
        std::complex<double> sum;
        for (std::int64_t i = 0; i < size(); ++i)
            sum += double(normals(mode, i) * panels[i].area()) * std::complex<double>(phi[i]);
        return cplx(sum * double(plan.images.size()));
    }

    std::vector<Panel> panels;
    std::vector<int> surface;
    Formulation formulation;
    SolverSettings solver;
    Iterations iterations, source_iterations;
    int tank = -1;  ///< panel of a filled tank whose potential is 0
    SymmetryPlan plan;
    Matrix<real> normals;
    std::vector<Heading> headings{Heading(0)};
    Wave wave;
    GreenDepth green;
    Matrix<cplx> radiation, diffraction, sources, diffraction_sources;
    IncidentValues incident;
    VelocityRows velocity;
};

}  // namespace core::test
