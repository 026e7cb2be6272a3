// Pressure and velocity on the panels. A solution of a symmetry part has the same values on all images of a panel, up
// to the signs of the part's class; the components of a vector turn with the image too.
#include "core/equations/panel_values.h"
#include "core/incident_wave.h"
#include "numerics/dense.h"
#include "vizuv/firstorder/flow.h"

namespace vizuv {

namespace {

/// Clears the panels of the lid, which lies inside the body.
void clear_lid(const core::PotentialRun& model, MatrixView<cplx> values) {
    if (model.irr >= 1 && model.irr <= 3) core::ZROPAN({{}, values}, model.surface_flags);
}

/// Velocities of the incident wave, which those of the diffraction solutions lack.
void add_incident(const Response& response, BodyFlow& flow) {
    const core::PotentialRun& model = response.model;
    const std::vector<int>& images = quadrants(model.plan);
    for (std::size_t h = 0; h < response.headings.size(); ++h)
        for (std::size_t i = 0; i < model.panels.size(); ++i) {
            // One evaluation at the panel serves all its images: the wave comes split by symmetry,
            // and each part adds up the components that it answers, which count from 1.
            const core::IncidentWave wave = core::INCWAV(response.wave, response.headings[h], model.panels[i].centre);
            for (const core::SymmetryPart& part : model.plan.parts) {
                Vec3c velocity;
                for (int component : part.components) velocity += wave.gradient[component - 1];
                for (std::size_t q = 0; q < images.size(); ++q) {
                    // The sign is that of the part's class, and Mirror turns the vector itself.
                    // Both are needed to carry a velocity from the panel to its image.
                    const real factor = real(wall_factor(model)) * core::image_sign(part.type, images[q]);
                    const Vec3c mirrored = core::Mirror(images[q])(velocity);
                    const std::int64_t column = flow.velocity_column(int(h), int(q));
                    for (int c = 0; c < 3; ++c) flow.velocity(std::int64_t(i), column + c) += factor * mirrored[c];
                }
            }
        }
}

}  // namespace

// Adds up the solutions of all parts on the given images; `values` chooses potentials or
// velocities. A radiation solution counts with K times its motion, a diffraction solution with the
// factor of the walls. Columns are ordered by image, then heading, then component: with 2
// headings, the x velocity of the second heading on the second image stands in column 2 * 3 + 3 =
// 9.
Matrix<cplx> superpose(const Response& response, Matrix<cplx> core::Solutions::*values, std::span<const int> images) {
    const core::PotentialRun& model = response.model;
    const core::SymmetryPlan& plan = model.plan;
    const Matrix<cplx>&radiation = response.solutions.radiation.*values,
          &diffraction = response.solutions.diffraction.*values;
    // The motions give the number of headings, so they need their columns even when there is no
    // radiation.
    const std::int64_t headings = response.motions.cols(), width = values == &core::Solutions::velocity ? 3 : 1;
    const real walls = real(wall_factor(model));

    Matrix<cplx> sum(std::int64_t(model.panels.size()), width * headings * std::int64_t(images.size()));
    std::int64_t column = 0;
    for (int code : images) {
        const core::Mirror mirror(code);
        for (std::int64_t h = 0; h < headings; ++h)
            for (std::int64_t c = 0; c < width; ++c, ++column)
                for (std::size_t k = 0; k < plan.parts.size(); ++k) {
                    const core::SymmetryPart& part = plan.parts[k];
                    const real sign = core::image_sign(part.type, code) * (width == 3 ? mirror[c] : 1);
                    // The headings of one part stand together: with 3 headings, heading 1 of part
                    // 2 is column 1 + 2 * 3 = 7, and its velocities are columns 21 to 23.
                    const std::int64_t heading = h + std::int64_t(k) * model.heading_columns();
                    if (model.diffraction())
                        numerics::CAXPY(sign * walls, diffraction.col(width * heading + c), sum.col(column));
                    if (!model.radiation()) continue;
                    for (int mode : part.modes) {
                        const int s = plan.solution[mode];
                        numerics::CAXPY(sign * response.wave.K * response.motions(s, h), radiation.col(width * s + c),
                                        sum.col(column));
                    }
                }
    }
    return sum;
}

// The order matters: superpose replaces the whole matrix, the incident wave is added to that, and
// the lid is cleared last because add_incident also writes to its panels.
void BVELIN(const Response& response, BodyFlow& flow) {
    flow.velocity = superpose(response, &core::Solutions::velocity, quadrants(response.model.plan));
    if (response.model.diffraction()) add_incident(response, flow);
    clear_lid(response.model, flow.velocity);
}

// Unlike the velocities, the potentials get no incident wave added here.
void BPRES1(const Response& response, BodyFlow& flow) {
    flow.pressure = superpose(response, &core::Solutions::potential, quadrants(response.model.plan));
    clear_lid(response.model, flow.pressure);
}

// Velocities are made only if isor is 1; otherwise that matrix stays as BodyFlow creates it.
BodyFlow BPRVEL(const Response& response) {
    BodyFlow flow;
    flow.headings = int(response.motions.cols());
    if (response.model.isor == 1) BVELIN(response, flow);
    BPRES1(response, flow);
    return flow;
}

}  // namespace vizuv
