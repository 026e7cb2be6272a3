/*
 * Turns the vertices of each body into panels, rigid-mode normals, volume and restoring terms, and
 * brings in its extra modes. BDYSTG allocates the model's arrays and then goes through the bodies:
 * BDYGEO fills the share of one body, after which its extra modes are read or, if their file is
 * missing, a file for making them is written. Everything is kept in the Run, where panels and
 * modes of the bodies are found from each body's first index. The first failure ends the stage.
 */
#include "gadro/body_stage.h"

#include <algorithm>
#include <cmath>

#include "core/hull/hydrostatics.h"
#include "core/run_log.h"
#include "gadro/extra_modes.h"

namespace gadro {

namespace {

/// Puts a floor back on the sea bed that rounding has moved off it: there it does no harm, but just above it spoils the
/// equations.
void keep_on_bed(std::span<core::Panel> panels, real depth) {
    const auto settle = [depth](Vec3& point) {
        // At a depth of 100 the tolerance is 0.0001, so a point at -99.99995 is set to -100. With
        // a depth of zero or less no point moves.
        if (std::abs(point[2] + depth) < 1e-6f * depth) point[2] = -depth;
    };
    for (core::Panel& panel : panels) {
        settle(panel.centre);
        std::ranges::for_each(panel.gauss_point, settle);
    }
}

/// Panels, rigid modes and hydrostatics of one body.
Status BDYGEO(std::size_t b, Run& run) {
    core::PotentialRun& model = run.model;
    core::Body& body = model.bodies[b];
    const std::size_t first_panel = run.first_panel(b);
    const std::int64_t first_mode = model.first_mode(b);
    const core::Placement placement{model.isx, model.isy, body.position, body.rotation};
    const auto size = model.idiag >= 1 ? core::PanelSize::diagonal : core::PanelSize::area;
    const auto panels = std::span(model.panels).subspan(first_panel, std::size_t(body.panels));

    for (std::size_t i = 0; i < panels.size(); ++i) {
        core::Panel& panel = panels[i];
        const core::PanelCheck check = core::PANGEO(run.vertices[first_panel + i], size, panel);
        // Reported before the test, so that a rejected panel is still named, by its number within
        // the body.
        core::report(check, int(i) + 1, core::ERRMSG);
        if (check.rejected()) return Status{-1};
        if (core::closes_waterplane(panel, body.position[2])) continue;  // a lid moves with no mode
        const Vec6 normal = core::rigid_normals(panel.centre, panel.normal());
        std::ranges::copy(normal.values(), model.normals.col(std::int64_t(first_panel + i)).begin() + first_mode);
        if (model.iquad == 1)
            for (std::size_t q = 0; q < 4; ++q)
                model.arms[first_panel + i][q] = cross(panel.gauss_point[q], panel.normal());
    }

    // Normals and hydrostatics are taken while the panels still stand in the body's own frame;
    // `placement` tells the integration where the body will be.
    const core::Hydrostatics still = core::integrate_hydrostatics(panels, placement);
    if (!still.sound) core::ERRMSG(" Warning: body volume less than tolerance ");
    body.volume = still.estimates;
    body.buoyancy = still.buoyancy;
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) model.restoring(first_mode + i, first_mode + j) = still.restoring(i, j);
    // From here on the panels are in the frame of the run. The bed is at -depth in that frame, so
    // keep_on_bed has to follow.
    core::place(panels, placement);
    keep_on_bed(panels, model.depth);
    return {};
}

}  // namespace

Status BDYSTG(Run& run) {
    core::PotentialRun& model = run.model;
    // Sized for all bodies together, before BDYGEO writes its first normal.
    if (!core::allocate(model, std::int64_t(run.vertices.size()), model.modes()))
        return core::failure(" RAM too small for number of panels ");
    run.mode_code.assign(run.mode_flag.size(), 0);

    for (std::size_t b = 0; b < model.bodies.size(); ++b) {
        const int number = int(b) + 1;
        if (!BDYGEO(b, run).done()) return core::failure("Error computing geometric quantities for body N=", number);
        const int surge = model.first_mode(b);
        // The six rigid modes open the body's range; those switched on get codes 1 to 6, all
        // others keep 0.
        for (int k = 0; k < 6; ++k)
            if (run.mode_flag[surge + k] != 0) run.mode_code[surge + k] = k + 1;

        // The loop goes on after writing, so one run serves every body whose mode file is missing.
        if (run.files[b].modes_missing) {
            if (const Status status = WRPRE(b, run); !status.done()) return status;
            const std::string& stem = run.files[b].stem;
            core::ERRMSG(" " + stem + ".mod is missing: make it from " + stem +
                         ".pre as src/gadro/extra_modes.h tells");
            if (model.bodies.size() > 1) core::ERRMSG(" PRE file completed for body NBDY=", number);
        } else if (model.bodies[b].extra_modes > 0) {
            if (const Status status = RDMOD(b, run); !status.done()) return status;
        }
    }
    if (run.mode_run >= 0) return {};
    core::ERRMSG(" GADRO run 1 completed -- now run VORKEL");
    return first_run_done;
}

}  // namespace gadro
