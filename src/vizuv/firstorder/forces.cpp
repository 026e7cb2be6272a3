/*
 * Turns solved potentials into forces on the body by two routes. One sums potential times normal
 * over the panels and multiplies by the number of quadrants, which serves added mass, damping and
 * the direct exciting forces. The other only scales radiation functions by the wall factor.
 */
#include "vizuv/firstorder/forces.h"

#include <complex>

#include "vizuv/farfield/kochin.h"
#include "vizuv/run.h"

namespace vizuv {

namespace {

/// Integral of a potential times the normal of a mode over the panels that are given.
cplxd force(const core::PotentialRun& model, int mode, std::span<const cplx> potential) {
    double re = 0, im = 0;
    for (std::size_t p = 0; p < model.panels.size(); ++p) {
        const double weight = double(model.panels[p].area()) * double(model.normals(mode, std::int64_t(p)));
        re += weight * double(potential[p].real());
        im += weight * double(potential[p].imag());
    }
    return {re, im};
}

}  // namespace

AddedMass ADMDMP(const core::PotentialRun& model, const core::SymmetryPlan& plan, const Matrix<cplx>& radiation) {
    const double copies = double(quadrants(plan).size());
    AddedMass result{Matrix<real>(plan.solutions(), plan.solutions()),
                     Matrix<real>(plan.solutions(), plan.solutions())};
    for (const core::SymmetryPart& part : plan.parts)
        for (int motion : part.modes)
            for (int mode : part.modes) {
                // The row is the mode whose normal weighs the pressure, the column the motion that
                // causes it.
                const int row = plan.solution[mode], column = plan.solution[motion];
                const cplxd sum = copies * force(model, mode, radiation.col(column));
                result.mass(row, column) = real(sum.real());
                // The integral is added mass less i times damping: 3 - 2i gives a mass of 3 and a
                // damping of 2.
                result.damping(row, column) = real(-sum.imag());
            }
    return result;
}

// Columns of `diffraction` run over all headings of one part before the next part begins. With 3
// headings, heading 2 of part 1, both counted from 0, is column 5.
Matrix<cplx> DIFFRC(const core::PotentialRun& model, const Matrix<cplx>& diffraction) {
    const core::SymmetryPlan& plan = model.plan;
    const double factor = double(wall_factor(model)) * double(quadrants(model.plan).size());
    const std::int64_t headings = model.heading_columns();
    Matrix<cplx> forces(plan.solutions(), headings);
    for (std::size_t k = 0; k < plan.parts.size(); ++k)
        for (int mode : plan.parts[k].modes)
            for (std::int64_t h = 0; h < headings; ++h)
                forces(plan.solution[mode], h) =
                    cplx(factor * force(model, mode, diffraction.col(h + std::int64_t(k) * headings)));
    return forces;
}

Matrix<cplx> HASKND(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                    std::span<const core::Heading> headings) {
    Matrix<cplx> forces = radiation_functions(model, wave, solutions, headings);
    for (cplx& value : forces.values()) value *= real(wall_factor(model));
    return forces;
}

}  // namespace vizuv
