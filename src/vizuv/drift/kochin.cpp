/*
 * Integrates the solved potentials against an incident wave over the hull, for each direction
 * asked for. DRFKOC walks over panels, their points, directions and symmetry parts; normals_at
 * gives it the normals of a point and `sum` the share of the wave that a part sees. Results and
 * their changes with the direction grow side by side in double precision and are rounded by
 * `single` at the end.
 */
#include "vizuv/drift/kochin.h"

#include <complex>

#include "core/incident_wave.h"

namespace vizuv {
namespace {

using cplxd = std::complex<double>;

/// The generalised normal of all modes at a point of a panel. At a Gauss point the turning modes have arms of their
/// own; components that are 0 stay 0: they belong to other bodies.
void normals_at(const core::PotentialRun& model, std::int64_t panel, int point, std::span<real> n) {
    std::ranges::copy(model.normals.col(panel), n.begin());
    // Without separate arms all points of a panel share the normals of the panel.
    if (model.arms.empty()) return;
    std::size_t first = 0;
    for (const core::Body& body : model.bodies) {
        for (int c = 0; c < 3; ++c) {
            real& component = n[first + 3 + std::size_t(c)];
            if (component != 0) component = model.arms[std::size_t(panel)][std::size_t(point)][c];
        }
        first += std::size_t(body.modes());
    }
}

// Components are numbered from 1 to 4, the array from 0: {1, 3} adds the entries 0 and 2.
cplxd sum(const std::array<cplx, 4>& by_component, const std::vector<int>& components) {
    cplxd total = 0;
    for (int c : components) total += cplxd(by_component[std::size_t(c - 1)]);
    return total;
}

Matrix<cplx> single(const Matrix<cplxd>& a) {
    Matrix<cplx> b(a.rows(), a.cols());
    std::ranges::copy(a.values(), b.values().begin());
    return b;
}

}  // namespace

KochinFunctions DRFKOC(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& period,
                       std::span<const core::Heading> directions) {
    const auto columns = std::int64_t(directions.size());
    const int headings = model.heading_columns(), copies = int(model.plan.row_types.size());
    // Without radiation the matrices get no rows, and the loop over modes is skipped below.
    const int solutions = model.irad >= 0 ? model.plan.solutions() : 0;
    Matrix<cplxd> radiation(solutions, columns), radiation_slope(solutions, columns), diffraction(headings, columns),
        diffraction_slope(headings, columns);
    Array<real> normals(model.modes());

    for (std::size_t j = 0; j < model.panels.size(); ++j) {
        const auto row = std::int64_t(j);
        const core::PanelPoints points = core::SYMIMG(model.panels[j], model.iquad == 1);
        for (int q = 0; q < points.n; ++q) {
            normals_at(model, row, q, {normals.data(), std::size_t(normals.size())});
            // Only the panels of the list are visited, so each point also stands for its symmetric
            // copies: 4 copies and a weight of 0.25 count as 1.
            const double weight = double(copies) * points.weight[std::size_t(q)];
            for (std::int64_t d = 0; d < columns; ++d) {
                const core::IncidentVelocity e = core::INCVEL(wave, directions[std::size_t(d)],
                                                              points.point[std::size_t(q)], model.panels[j].normal());
                std::int64_t first = 0;
                for (const core::SymmetryPart& part : model.plan.parts) {
                    const cplxd s = weight * sum(e.phi, part.components), sn = weight * sum(e.normal, part.components),
                                st = weight * sum(e.phi_heading, part.components),
                                snt = weight * sum(e.normal_heading, part.components);
                    if (model.irad >= 0)
                        for (int mode : part.modes) {
                            const int solution = model.plan.solution[std::size_t(mode)];
                            const cplxd phi = period.radiation.potential(row, solution);
                            // Green's theorem: normal times wave, less potential times the wave's
                            // normal derivative. The potential has one value for the whole panel,
                            // while normals and wave follow the point.
                            radiation(solution, d) += double(normals[mode]) * s - phi * sn;
                            radiation_slope(solution, d) += double(normals[mode]) * st - phi * snt;
                        }
                    if (model.idiff >= 0)
                        for (int h = 0; h < headings; ++h) {
                            const cplxd phi = period.diffraction.potential(row, first + h);
                            // The rows are headings, so the shares of all symmetry parts add up in
                            // the same row, whereas `first` picks the potential of each part.
                            diffraction(h, d) -= phi * sn;
                            diffraction_slope(h, d) -= phi * snt;
                        }
                    // Moves on to the next part's block of diffraction columns.
                    first += headings;
                }
            }
        }
    }
    return {single(radiation), single(radiation_slope), single(diffraction), single(diffraction_slope)};
}

// Computes all four matrices and keeps one, so it costs as much as DRFKOC.
Matrix<cplx> radiation_functions(const core::PotentialRun& model, const core::Wave& wave,
                                 const core::PeriodSolutions& period, std::span<const core::Heading> directions) {
    return DRFKOC(model, wave, period, directions).radiation;
}

}  // namespace vizuv
