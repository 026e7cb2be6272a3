/*
 * Sums the sources of the drift modes over all panels and images into potentials and velocities at
 * a point, where one call of RNKINT for each panel and image serves all modes.
 */
#include "core/influence/steady_sources.h"

#include "core/hull/symmetry.h"
#include "core/influence/influence.h"

namespace core {

Vec3 rigid_velocity(int mode, const Vec3& p) {
    if (mode == DriftMode::yaw) return {{-p[1], p[0], 0}};
    return mode == DriftMode::surge ? Vec3{{1, 0, 0}} : Vec3{{0, 1, 0}};
}

Status SteadySources::at(const Vec3& p, SteadyPoint& flow) const {
    // The negative K makes RNKINT take the free surface as a wall; the empty GreenDepth is not
    // used then.
    const Wave still{.period = -1, .K = -1, .k0 = -1, .depth = model.depth};
    flow = {};
    for (const int code : plan.images) {
        const Mirror mirror(code);
        const Vec3 seen = mirror(p);
        for (std::size_t j = 0; j < model.panels.size(); ++j) {
            PanelInfluence influence;
            if (const Status status = RNKINT(model.panels[j], seen, still, {}, {}, influence); !status.done())
                return status;
            for (const SymmetryPart& part : plan.parts)
                for (const int mode : part.modes) {
                    const auto c = std::size_t(plan.solution[mode]);
                    const double strength =
                        double(image_sign(part.type, code)) * model.drift.source(std::int64_t(j), std::int64_t(c));
                    flow.potential[c] += strength * influence.value.real();
                    // The gradient is that at the mirrored point, and mirror[x] turns it back: the
                    // derivative of f(-x) is -f'(-x).
                    for (int x = 0; x < 3; ++x)
                        flow.velocity[c][x] += strength * mirror[x] * influence.at_field[x].real();
                }
        }
    }
    return {};
}

}  // namespace core
