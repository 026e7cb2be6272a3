/*
 * Turns panel files into the vertices, places and waterlines of the bodies of a run. RDGDF reads
 * the head of the first file: with a positive ULEN the same open file goes on with the one body,
 * while 0 or less leads to a list of bodies with files of their own. All panels stand one after
 * the other in run.vertices, so the body in hand is what lies behind `first`. Both ways read the
 * panels, add the lid and the mirror images, and then count the panels and find the waterline;
 * later steps work on what the former appended.
 */
#include "gadro/panel_geometry.h"

#include <algorithm>
#include <cmath>

#include "core/files/panel_file.h"
#include "core/run_log.h"
#include "gadro/control_file.h"
#include "gadro/file_names.h"

namespace gadro {

namespace {

using core::failure;

/// Tells what is wrong with a body's file; `body` counts from 1 and is 0 when there is no list of bodies.
Status fault(const std::string& text, int body) {
    return body == 0 ? failure(text) : failure(text + " for body N=", body);
}

// The cross product of the diagonals, which also holds for a triangle with a repeated vertex. The
// unit square has diagonals (1,1,0) and (-1,1,0), which gives 2.
double twice_area(const core::PanelVertices& p) {
    return norm(cross(as<double>(p[2]) - as<double>(p[0]), as<double>(p[3]) - as<double>(p[1])));
}

/// Where a body stands, and how deep the water is there, in the unit of the panel files.
struct Place {
    Vec3 position;
    real depth;
};

/// Reads the panels of a body behind their count. A false count ends with the file: it only gets so much memory in
/// advance.
Status read_panels(core::PanelFileReader& in, int count, const Place& place, real length,
                   std::vector<core::PanelVertices>& vertices) {
    const real scale = 1 / length;
    // The file gives z from the body's own origin, so the free surface lies at minus the height of
    // that origin: a body placed at z = -2 may have vertices up to 2.000001.
    const real surface = 1e-6f - place.position[2];
    const real below = std::max(1e-4f * length, 1e-6f * place.depth);  // rounding can sink a floor on the bed
    // For the same body with a length of 10 and a depth of 100, the margin is the larger of 0.001
    // and 0.0001, and the limit is -100 + 2 - 0.001 = -98.001. Without a bed no vertex can fall
    // below minus infinity.
    const real bed = place.depth > 0 ? -place.depth - place.position[2] - below : -INFINITY;
    vertices.reserve(vertices.size() + std::size_t(std::min(count, 100'000)));
    for (int i = 1; i <= count; ++i) {
        core::PanelVertices& panel = vertices.emplace_back();
        if (!in.panel(panel)) return failure("Error reading GDF file, vertices XVER of panel N=", i);
        for (Vec3& vertex : panel) {
            if (vertex[2] > surface) return failure("Error in GDF file: vertex above free surface for panel N=", i);
            if (vertex[2] < bed) return failure("Error in GDF file: vertex below sea bed for panel N=", i);
            // Both limits are in the unit of the file, so scaling has to wait until the vertex has
            // passed them.
            vertex *= scale;
        }
    }
    return {};
}

/// Reads a body's file from its symmetry indices on and places the body.
Status read_body(core::PanelFileReader& in, int number, const Place& place, core::PotentialRun& model, core::Body& body,
                 std::vector<core::PanelVertices>& vertices) {
    // The length of the first body, whichever body is being read.
    const real length = model.bodies[0].length;
    body.position = (1 / length) * place.position;
    if (!in.symmetry(model.isx, model.isy)) return fault("Error reading GDF file, symmetry indices ISX,ISY", number);
    if (number > 0)
        for (const int index : {model.isx, model.isy}) {
            // A wall is also outside 0 and 1, so it is tested first to get its own message. A
            // single body skips both tests.
            if (index == core::MirrorPlane::wall) return fault("ISX=-1 or ISY=-1", number);
            if (index != 0 && index != 1) return fault("Value of a symmetry index is illegal", number);
        }
    int count = 0;
    if (!in.count(count) || count < 1) return fault("Error reading GDF file, NEQN line", number);

    if (const Status status = read_panels(in, count, place, length, vertices); !status.done())
        return number == 0 ? status : fault("Error reading GDF file", number);
    if (!in.at_end())
        return number == 0 ? failure("Error:  Extra data at end of geometric data file")
                           : fault("Error in GDF file: extra data at end of file", number);
    return {};
}

/// Takes the waterline of the last body, and counts its panels.
Status find_waterline(const std::vector<core::PanelVertices>& vertices, std::size_t first, core::Body& body) {
    // With first = 300 and 540 panels in all, the body has 240, its lid and mirror images
    // included.
    body.panels = int(vertices.size() - first);
    core::Waterline found = core::FSVERT(std::span(vertices).subspan(first), -body.position[2]);
    if (found.corner >= 0) return failure("Error: Three vertices on the free surface of panel I= ", found.corner + 1);
    if (found.flat >= 0) core::ERRMSG("Warning: Some panels have four vertices on the free surface");
    body.waterline = std::move(found.sides);
    return {};
}

Status read_single(core::PanelFileReader& in, const core::PotentialControl& control, Run& run) {
    core::PotentialRun& model = run.model;
    core::Body& body = model.bodies[0];
    if (body.length < 1e-5f) return failure("Error in GDF file: Body length ULEN less than 1.E-5");
    body.rotation = control.rotation;
    const Place place{control.position, control.depth};
    if (const Status status = read_body(in, 0, place, model, body, run.vertices); !status.done()) return status;
    // The lid has to be there before REFPAN runs, or the mirrored part of the body would have
    // none.
    if (model.irr == 2)
        if (const Status status = FSPIRR(run.vertices, 0, -body.position[2]); !status.done()) return status;

    // A plane of symmetry stays one as long as the body stands in it.
    const bool turned = body.rotation != 0;
    int none = 0;
    // The vertices are in the body's own axes. A body moved to x = 3 without a turn has lost the
    // plane of ISX but, at y = 0, keeps that of ISY, so ISX is handed on for reflection and ISY as
    // 0. A turn breaks both planes. A wall isn't a symmetry and is handed on as 0.
    core::REFPAN(run.vertices, 0,
                 model.isx == core::MirrorPlane::symmetry && (turned || body.position[0] != 0) ? model.isx : none,
                 model.isy == core::MirrorPlane::symmetry && (turned || body.position[1] != 0) ? model.isy : none);
    return find_waterline(run.vertices, 0, body);
}

/// An index of the run from those of its bodies: -1 or 1 when all agree on it, else 0.
int combined(int all, int one) { return all == one ? all : 0; }

/// Reads the list of bodies, with the places of all.
Status read_list(core::PanelFileReader& in, const Configuration& config, std::vector<Vec3>& positions, Run& run) {
    core::PotentialRun& model = run.model;
    int bodies = 0;
    if (!in.count(bodies)) return failure("Error reading global GDF file:  parameter NBODY ");
    if (bodies < 1) return failure(" Value of NBODY in global GDF is illegal:  NBODY=", bodies);
    model.bodies.clear();
    run.files.clear();
    run.mode_flag.clear();
    for (int n = 1; n <= bodies; ++n) {
        core::Body& body = model.bodies.emplace_back();
        BodyFiles& files = run.files.emplace_back();
        if (!in.body_file(files.geometry))
            return failure("Error reading GDF filename in global GDF file for body N=", n);
        // The place stays in the unit of the files for now, because the length that scales it is
        // known once body 1's own file is open.
        if (!in.body_place(positions.emplace_back(), body.rotation))
            return failure("Error reading XBODY coordinates in global GDF file for body N=", n);
        int irad = 0, idiff = 0;
        if (!in.body_problems(irad, idiff))
            return failure("Error reading IRAD,IDIFF in global GDF file for body N=", n);
        if (irad < -1 || irad > 1) return failure("Value of IRAD index is illegal for body N=", n);
        if (idiff < -1 || idiff > 1) return failure("Value of IDIFF index is illegal for body N=", n);
        // Read whatever IRAD is, since the entries of the next body follow.
        std::array<int, 6> rigid{};
        if (!in.body_modes(rigid)) return failure("Error reading array MODE in global GDF file for body N=", n);

        body.extra_modes = config.extra_modes(n);
        // IRAD = 1 turns all modes on and -1 all off. With 0 the flags of the file replace the
        // first six and extra modes stay on: 1 0 1 0 1 0 with two extra modes gives 1 0 1 0 1 0 1
        // 1.
        std::vector<int> modes(std::size_t(body.modes()), irad == -1 ? 0 : 1);
        if (irad == 0) std::ranges::copy(rigid, modes.begin());
        run.mode_flag.insert(run.mode_flag.end(), modes.begin(), modes.end());
        // Once two bodies differ, the index of the run stays 0: bodies with 1, -1, 1 take it from
        // 1 to 0 and leave it there.
        model.irad = n == 1 ? irad : combined(model.irad, irad);
        model.idiff = n == 1 ? idiff : combined(model.idiff, idiff);
    }
    if (model.idiff == 1 && !model.radiation()) std::ranges::fill(run.mode_flag, 1);
    solve_wholly_if_all_modes(run);
    return {};
}

// To be called for 1, 2, 3 and so on in turn: body 1 sets the length that scales the rest, and
// each body appends its panels behind those of the former.
Status read_listed_body(int number, const Place& place, Run& run) {
    core::PotentialRun& model = run.model;
    core::Body& body = model.bodies[number - 1];
    BodyFiles& files = run.files[number - 1];
    core::PanelFileReader in;
    if (!in.open(files.geometry)) return fault("Error opening GDF file", number);
    if (!in.title(files.title)) return fault("Error reading GDF file header", number);
    real gravity = 0;
    if (!in.scale(body.length, gravity)) return fault("Error reading GDF file, ULEN,GRAV line", number);
    if (number == 1 && body.length < 1e-5f) return fault(" Body length ULEN less than 1.E-05", number);
    // Catches a file in another unit: against 9.80665 in the global file, 9.81 passes and 32.174
    // doesn't.
    if (std::abs(gravity - model.gravity) > 0.1f) return fault("Error in value of GRAV in GDF file", number);

    const std::size_t first = run.vertices.size();
    if (const Status status = read_body(in, number, place, model, body, run.vertices); !status.done()) return status;
    if (model.irr == 2 && !FSPIRR(run.vertices, first, -body.position[2]).done())
        return fault("Error reading GDF file", number);
    // These are the indices that this body's file has just given; the next body's replace them.
    // Unlike a single body's, they are handed on wherever the body stands.
    core::REFPAN(run.vertices, first, model.isx, model.isy);
    return find_waterline(run.vertices, first, body).done() ? Status{} : fault("Error reading GDF file", number);
}

}  // namespace

// The z component of the same cross product. The square (0,0), (1,0), (1,1), (0,1) gives 1 * 1 - 1
// * (-1) = 2, the reverse order -2, and an upright panel 0.
double twice_plan_area(const core::PanelVertices& p) {
    const Vec3d a = as<double>(p[2]) - as<double>(p[0]), b = as<double>(p[3]) - as<double>(p[1]);
    return a[0] * b[1] - a[1] * b[0];
}

Status FSPIRR(std::vector<core::PanelVertices>& vertices, std::size_t first, real level) {
    const auto in_surface = [&](const Vec3& vertex) { return std::abs(vertex[2] - level) < 1e-4f; };
    const auto panels = std::span(vertices).subspan(first);
    // A submerged body needs no lid.
    if (std::ranges::none_of(panels, [&](const auto& p) { return std::ranges::any_of(p, in_surface); })) return {};

    // Collected apart because `panels` points into `vertices`, which may move when it grows. A
    // refused panel also leaves the body as it was.
    std::vector<core::PanelVertices> lid;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        const core::PanelVertices& p = panels[i];
        int short_sides = 0;
        for (std::size_t k = 0; k < 4; ++k) {
            const Vec3 side = p[(k + 1) % 4] - p[k];
            // A side shorter than 1e-4 in plan. A triangle has one and still gets a lid; an
            // upright rectangle has two and covers nothing of the waterplane.
            if (side[0] * side[0] + side[1] * side[1] < 1e-8f) ++short_sides;
        }
        const double area = twice_plan_area(p);
        // Panels in the surface close their part themselves. The last test drops those within
        // about 0.06 degrees of upright, where rounding may decide the sign of the area, so it
        // comes before the sign is used.
        if (short_sides > 1 || std::ranges::all_of(p, in_surface) || std::abs(area) < 1e-3 * twice_area(p)) continue;
        if (area > 0) return failure("IRR=2 is not possible with water above panel I=", int(i) + 1);
        core::PanelVertices& copy = lid.emplace_back();
        // Taken backwards, the vertices run counter-clockwise seen from above: a hull panel with
        // -2 gets a lid panel with 2.
        for (std::size_t k = 0; k < 4; ++k) copy[k] = {{p[3 - k][0], p[3 - k][1], level}};
    }
    vertices.insert(vertices.end(), lid.begin(), lid.end());
    return {};
}

Status RDGDF(const Configuration& config, const core::PotentialControl& control, Run& run) {
    core::PotentialRun& model = run.model;
    core::PanelFileReader in;
    if (!in.open(run.geometry)) return failure("Error opening GDF file ");
    if (!in.title(run.title)) return failure("Error reading GDF file, header line");
    // The negated comparison also refuses a gravity that is not a number.
    if (!in.scale(model.bodies[0].length, model.gravity) || !(model.gravity > 0))
        return failure("Error reading GDF file, ULEN,GRAV line");
    run.several_bodies = model.bodies[0].length <= 0;
    if (run.several_bodies) {
        std::vector<Vec3> positions;
        if (const Status status = read_list(in, config, positions, run); !status.done()) return status;
        for (int n = 1; n <= int(model.bodies.size()); ++n)
            if (const Status status = read_listed_body(n, {positions[n - 1], control.depth}, run); !status.done())
                return status;
    } else {
        run.files.resize(1);
        run.files[0].geometry = run.geometry;
        run.files[0].title = run.title;
        if (const Status status = read_single(in, control, run); !status.done()) return status;
    }
    name_body_files(run.files);
    return {};
}

}  // namespace gadro
