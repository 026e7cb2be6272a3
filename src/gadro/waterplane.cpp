/*
 * Closes the water surface inside each hull with a lid of panels and appends it to the panels of
 * that body. The waterline is chained into contours by WLSORT; a contour is filled with rings
 * around its centre where FSRING can do so, else with triangles from FSFRNT. FSPAN3 builds a new
 * list of all panels, raises the counts of the bodies and writes each hull with its lid to an IDF
 * file. Lengths follow the mean side of the waterline, so a finer hull gets a finer lid.
 */
#include "gadro/waterplane.h"

#include <algorithm>
#include <numbers>

#include "core/files/panel_file.h"
#include "core/run_log.h"
#include "gadro/panel_geometry.h"
#include "gadro/waterplane_front.h"

namespace gadro {

namespace {

constexpr double size_factor = 1.4;    // side of the triangles over the mean side of the waterline
constexpr double smallest_part = 0.1;  // of the mean area: triangles that are smaller are left out
constexpr Status hole{-2};             // in the waterplane: water stands in the hull, and no lid may close it

/// The area between a contour and the planes of symmetry.
struct Enclosed {
    double twice_area = 0;  ///< above 0 when the contour runs clockwise
    PlanPoint centre{};

    explicit Enclosed(const Contour& contour) {
        // Adds up y dx along the sides. A chain needs no closing: along x = 0 and y = 0 the
        // missing sides would add nothing. The unit square, run clockwise from the origin, gets 2
        // from its top side and 0 from the others, and its centre comes out at (0.5, 0.5). The
        // products are taken at the middles of the sides, so the centre is approximate where sides
        // slant.
        for (const auto& [start, end] : contour.sides) {
            const PlanPoint sum = start + end, way = end - start;
            twice_area += sum[1] * way[0];
            centre += PlanPoint{{way[0], -way[1]}} * (sum[0] * sum[1]);
        }
        // Without area there is no usable centre; `cover` removes such contours before FSRING
        // needs it.
        centre *= 0.5 / twice_area;
        // The centre of the whole waterplane lies on its planes of symmetry, while the sum gave
        // that of the modelled part. For a quarter both coordinates become 0.
        for (const int plane : {contour.first_plane, contour.last_plane})
            if (plane >= 0) centre[plane] = 0;
    }
};

void leave_out_small(std::vector<core::PanelVertices>& triangles) {
    double sum = 0;
    for (const core::PanelVertices& p : triangles) sum += twice_plan_area(p);
    // The mean is taken before anything is left out. Twice the area stands on both sides of the
    // comparison, so the factor cancels: for 1, 1, 1 and 0.05 the limit is 0.076 and the last one
    // goes.
    const double least = smallest_part * sum / double(triangles.size());
    std::erase_if(triangles, [&](const core::PanelVertices& p) { return twice_plan_area(p) < least; });
}

/// Makes the lid of a body. Status `hole`: its waterline runs around water, too.
Status cover(std::span<const core::PanelVertices> hull, const core::Body& body, const core::PotentialRun& model,
             std::vector<core::PanelVertices>& lid) {
    Waterplane waterplane;
    const bool sound = WLSORT(hull, body.waterline, model.isx, model.isy, waterplane).done();
    // Both sides of a thin plate enclose nothing. A moonpool runs the other way round.
    const double nothing = waterplane.tolerance * waterplane.mean_side;
    std::erase_if(waterplane.contours, [&](const Contour& c) { return std::abs(Enclosed(c).twice_area) <= nothing; });
    const auto around_hull = [](const Contour& contour) { return Enclosed(contour).twice_area > 0; };
    const auto hulls = std::ranges::count_if(waterplane.contours, around_hull);
    if (!sound || hulls < std::ssize(waterplane.contours)) {
        const Status status = core::failure("Waterline panels do not form a closed contour");
        // Only a sound waterline with at least one contour around a hull can have a hole. If all
        // run the wrong way round, it is an ordinary failure.
        return sound && hulls > 0 ? hole : status;
    }

    const double size = size_factor * waterplane.mean_side;
    // Vertices are in body axes, so the water surface lies at minus the height of the body's
    // origin: at -3 the level is 3.
    const real level = 0 - body.position[2];  // no negative zero for the geometry file
    std::vector<core::PanelVertices> triangles;
    for (const Contour& contour : waterplane.contours) {
        // FSRING adds panels only when it succeeds, so after a refusal the lid is unchanged and
        // the triangles can take over this contour.
        if (model.isor != 0 && FSRING(contour, waterplane, level, lid)) continue;
        if (!FSFRNT(FSPOLY(contour, size), {size, level, 2 * int(hull.size())}, triangles).done())
            return core::failure("Allocation error, insufficient RAM for IRR=3");
    }
    // Sees the triangles of all contours together but not the rings, which are in the lid already.
    leave_out_small(triangles);
    lid.insert(lid.end(), triangles.begin(), triangles.end());
    return {};
}

Status write_body(const Run& run, std::size_t body, std::span<const core::PanelVertices> panels) {
    const core::PotentialRun& model = run.model;
    const std::string name = run.files[body].stem + ".idf";
    records::File file;
    if (!file.open(name, records::Open::unknown)) return core::failure("Error opening IDF file " + name);
    core::write_panel_file(file,
                           {.title = " Free surface discretizaton; GDF=" + run.files[body].geometry,
                            .length = model.bodies[body].length,
                            .gravity = model.gravity,
                            .isx = model.isx,
                            .isy = model.isy},
                           panels, model.bodies[0].length);
    // Whether the file was written is judged by closing it.
    return file.close() ? Status{} : core::failure("Error writing IDF file " + name);
}

}  // namespace

bool FSRING(const Contour& contour, const Waterplane& waterplane, real level,
            std::vector<core::PanelVertices>& panels) {
    const Enclosed inside(contour);
    const PlanPoint& centre = inside.centre;
    for (const auto& [start, end] : contour.sides)
        if (-turn(start, end, centre) <= waterplane.tolerance * norm(end - start)) return false;

    // The quotient is a whole number for a square; rounding must not take a ring away.
    const int by_area = int(inside.twice_area / (waterplane.mean_side * waterplane.mean_side) + 1e-3);
    // A square of 4 by 4 with 16 sides of length 1 has twice the area 32, so it gets 32 / 16 + 1 =
    // 3 rings.
    const int rings = by_area / int(contour.sides.size()) + 1;
    // The cosine makes the rings narrow at the waterline and wide inside: for 3 rings the factors
    // are 1, 0.87, 0.5 and 0. The last is set to 0 outright, since the computed cosine would miss
    // it by rounding and the panels wouldn't meet in one point.
    const auto factor = [&](int ring) { return ring == rings ? 0 : std::cos(ring * std::numbers::pi / 2 / rings); };
    for (const auto& [start, end] : contour.sides) {
        for (int ring = 0; ring < rings; ++ring) {
            const auto vertex = [&, c = centre](const PlanPoint& p, int r) {
                const PlanPoint at = c + (p - c) * factor(r);
                return Vec3{{real(at[0]), real(at[1]), level}};
            };
            // Going from end to start makes the panel run counter-clockwise seen from above,
            // against the contour. In the innermost ring the last two vertices coincide, which
            // makes it a triangle.
            panels.push_back({vertex(end, ring), vertex(start, ring), vertex(start, ring + 1), vertex(end, ring + 1)});
        }
    }
    return true;
}

Status FSPAN3(Run& run) {
    std::vector<core::PanelVertices> all;
    all.reserve(run.vertices.size() * 3 / 2);
    for (std::size_t b = 0, first = 0; b < run.model.bodies.size(); ++b) {
        core::Body& body = run.model.bodies[b];
        const auto hull = std::span(run.vertices).subspan(first, std::size_t(body.panels));
        // Counts in the old list, with the size from before the lid. Run::first_panel won't do
        // here: it sums the counts that are already raised, while run.vertices is still the old
        // list.
        first += hull.size();
        std::vector<core::PanelVertices> lid;
        // A body without a waterline keeps its panels, and gets neither a lid nor a file.
        if (const Status covered = body.waterline.empty() ? Status{} : cover(hull, body, run.model, lid);
            !covered.done()) {
            const Status status = core::failure("Error in generating free-surface panels for body N=", int(b) + 1);
            if (covered != hole) return status;
            return core::failure("Hole in the waterplane: the panel file needs panels at z=0 around it, IRR=1");
        }
        // The hull goes before its lid, so the panel numbers in body.waterline stay right.
        all.insert(all.end(), hull.begin(), hull.end());
        all.insert(all.end(), lid.begin(), lid.end());
        body.panels += int(lid.size());
        if (body.waterline.empty()) continue;
        // Taken after both insertions, which may move the list; the body's panels are then the
        // last ones in it.
        const auto whole = std::span(all).last(std::size_t(body.panels));
        if (const Status status = write_body(run, b, whole); !status.done()) return status;
    }
    // Waits until the loop is over, because `hull` looks into the old list.
    run.vertices = std::move(all);
    return {};
}

}  // namespace gadro
