/*
 * Handles the liquid in tanks, first by dropping mirror images that aren't part of the tank, then
 * by solving a full tank with as little as possible left to the equations. The constructor moves
 * the normals of the turns to the middle of the liquid, and complete() puts the same shift back
 * into the solved potentials, so both rely on carried_. The model is held by reference and has to
 * outlive the object.
 */
#include "gadro/filled_tank.h"

#include <algorithm>

#include "core/hull/hydrostatics.h"
#include "core/hull/symmetry.h"

namespace gadro {

void leave_other_tanks_out(core::PotentialRun& model) {
    const auto is_tank = [](const core::Body& body) { return core::displaced_volume(body.volume) < 0; };
    // One body that isn't a tank is enough to keep all images, as the plan is shared by all
    // bodies.
    if (!std::ranges::all_of(model.bodies, is_tank)) return;
    const std::array cut{core::is_open(model.panels, 0), core::is_open(model.panels, 1)};
    std::erase_if(model.plan.images, [&cut](int code) {
        const core::Mirror image(code);
        // An image across both planes goes if either doesn't cut the tank. If only x = 0 cuts it,
        // the images with y turned round are dropped.
        return (image.x < 0 && !cut[0]) || (image.y < 0 && !cut[1]);
    });
}

FilledTank::FilledTank(const core::PotentialRun& model, int reference)
    : model_(model), reference_(reference), normals_(model.normals) {
    const core::Heading by(model.bodies[0].rotation);
    axes_ = {Vec3{{by.cosine, by.sine, 0}}, Vec3{{-by.sine, by.cosine, 0}}, Vec3{{0, 0, 1}}};
    const Vec3 at = middle();
    for (int turn = 0; turn < 3; ++turn) {
        Vec3 axis;
        axis[turn] = 1;
        // The motion of the middle for a unit turn about the body's origin. With the middle at (0,
        // 0, -2) roll moves it by (0, 2, 0), so the normal for roll loses 2 n2.
        carried_[turn] = cross(axis, at);
        for (std::int64_t j = 0; j < normals_.cols(); ++j)
            for (int i = 0; i < 3; ++i) normals_(3 + turn, j) -= carried_[turn][i] * normals_(i, j);
    }
}

/// The centre of the liquid in body axes, on the side that the panels show; on a plane of symmetry that cuts the tank.
Vec3 FilledTank::middle() const {
    Vec3 centre;
    for (int i = 0; i < 3; ++i) {
        // The middle stays at 0 along an axis that an image turns round. Images of other tanks
        // must be gone by then, or a tank beside the plane would get its middle on it.
        if (std::ranges::any_of(model_.plan.images, [i](int code) { return core::Mirror(code)[i] < 0; })) continue;
        double volume = 0, moment = 0;
        for (const core::Panel& panel : model_.panels)
            for (std::size_t q = 0; q < 4; ++q) {
                const double x = along(i, panel.gauss_point[q]),
                             out = double(dot(axes_[i], panel.normal())) * panel.gauss_weight[q];
                // Volume and moment as integrals over the surface. For ends of area 1 at x = 1 and
                // x = 3 they are 3 - 1 = 2 and 4.5 - 0.5 = 4, so the middle is at 2. The sign of
                // the normals cancels in the quotient.
                volume += x * out, moment += x * x / 2 * out;
            }
        if (volume != 0) centre[i] = real(moment / volume);
    }
    return centre;
}

void FilledTank::complete(MatrixView<cplx> radiation) const {
    for (const core::SymmetryPart& part : model_.plan.parts)
        for (const int mode : part.modes) {
            const auto potential = radiation.col(model_.plan.solution[mode]);
            for (std::size_t j = 0; j < potential.size(); ++j) {
                const Vec3& centre = model_.panels[j].centre;
                real value = mode < 3 ? along(mode, centre) : potential[j].real();
                if (mode >= 3 && mode < 6)
                    for (int i = 0; i < 3; ++i) value += carried_[mode - 3][i] * along(i, centre);
                potential[j] = value;
            }
            if (!core::leaves_constant(model_.plan, part.type)) continue;
            // A copy, since the loop sets the reference panel itself to 0 and the panels after it
            // still need the old value.
            const cplx level = potential[reference_];
            for (cplx& value : potential) value -= level;
        }
}

}  // namespace gadro
