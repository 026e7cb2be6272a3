/*
 * Gathers the contributions to the second-order potential and turns its symmetry parts into values
 * on the images of the hull. The hull condition, the free surface inside the rim, the far field
 * and the motions are handled one by one; add_far_field and BPMOT2 add to the matrix they are
 * given, so it must hold valid values already. Columns run pair + part * pairs up to BPEXP2, which
 * mixes the parts, so whatever is known by part has to go in before it.
 */
#include "vizuv/secondorder/direct_method.h"

#include "core/hull/symmetry.h"
#include "numerics/dense.h"

namespace vizuv {

// Without `body` the vector stays empty and the forced wave alone sets the condition.
HullCondition hull_condition(const core::IncidentValues& incident, const BodyForcing* body) {
    HullCondition condition{incident.normal_velocity, {}};
    if (!body) return condition;
    core::CXADD(condition.normal_velocity, body->normal);
    condition.vector = body->vector;
    return condition;
}

void FSINT2(const SurfaceAction& action, const core::SurfaceInfluence& influence, MatrixView<cplx> potential) {
    const core::SurfaceGrid& surface = action.surface;
    core::SurfaceFlow forcing(surface.size(), potential.cols);
    if (!surface.head.empty()) {
        // This replaces the zeros made above, so the waterline can only be added afterwards. That
        // order also keeps the factor of a quarter off the waterline terms.
        forcing = action.around.forcing;
        for (Matrix<cplx>* values : {&forcing.value, &forcing.x, &forcing.y})
            for (cplx& value : values->values()) value *= 0.25f;  // it is four times that of the potential
    }
    // Side s of the waterline goes to row first_waterline() + s. Without free-surface data it is
    // added to zeros and still takes effect.
    if (action.body)
        for (std::int64_t column = 0; column < potential.cols; ++column)
            for (std::int64_t s = 0; s < action.body->waterline.rows(); ++s)
                forcing.value(surface.first_waterline() + s, column) += action.body->waterline(s, column);
    // The number of columns must be a multiple of the parts: 12 columns and 4 parts give 3 heading
    // pairs.
    const std::vector<core::PartColumns> parts =
        core::heading_columns(action.plan, potential.cols / std::int64_t(action.plan.parts.size()));
    const core::FromSurface from{forcing, parts, potential};
    influence.evaluate(action.wave, action.depth, nullptr, &from);
}

void add_far_field(const SurfaceAction& action, std::span<const Vec3> points, MatrixView<cplx> potential) {
    if (!action.surface.head.empty()) CONIN2(action.around.far, action.plan, action.wave, points, potential);
}

void BPMOT2(const core::SymmetryPlan& plan, const core::Wave& wave, const core::Solutions& radiation,
            const Matrix<cplx>& motions, Matrix<cplx>& by_part) {
    for (std::size_t part = 0; part < plan.parts.size(); ++part)
        for (const int mode : plan.parts[part].modes)
            for (std::int64_t n = 0; n < motions.cols(); ++n) {
                // One index serves as row of `motions` and column of the radiation potential. With
                // 3 pairs, pair 2 of part 1 adds to column 2 + 1 * 3 = 5.
                const int solution = plan.solution[mode];
                numerics::CAXPY(wave.K * motions(solution, n), radiation.potential.col(solution),
                                by_part.col(n + std::int64_t(part) * motions.cols()));
            }
}

Matrix<cplx> BPEXP2(const core::SymmetryPlan& plan, const Matrix<cplx>& by_part) {
    const std::vector<int>& codes = core::quadrants(plan);
    const auto parts = std::int64_t(plan.parts.size()), pairs = by_part.cols() / parts;
    Matrix<cplx> by_image(by_part.rows(), pairs * std::int64_t(codes.size()));
    // With 3 pairs, column 7 is pair 1 on quadrant 2. It sums columns 1, 4, 7 and so on of
    // `by_part`, each with the sign of its part there.
    for (std::int64_t column = 0; column < by_image.cols(); ++column)
        for (std::int64_t part = 0; part < parts; ++part) {
            const real sign = core::image_sign(plan.parts[part].type, codes[column / pairs]);
            for (std::int64_t i = 0; i < by_part.rows(); ++i)
                by_image(i, column) += sign * by_part(i, column % pairs + part * pairs);
        }
    return by_image;
}

}  // namespace vizuv
