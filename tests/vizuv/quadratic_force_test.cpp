/*
 * Checks the drift forces that DRFPRS computes from given pressures, velocities and motions
 * against a hull that is moved in full. Both sides start from the same LoftedHull: model_of turns
 * it into a run that drift feeds to DRFPRS, while second_order integrates the pressure over the
 * displaced faces and keeps what grows with the square of the motion. The two agree up to a factor
 * of two, since a squared cosine has a time mean of one half. A last test adds a second body and
 * compares the forces on the first with those it has alone.
 */
#include "vizuv/drift/quadratic_force.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/hull/symmetry.h"
#include "core/run_log.h"
#include "support/scratch_directory.h"
#include "vizuv/lofted_hull.h"

namespace vizuv {
namespace {

using Vec6d = Fixed<double, 6, 1>;

/// The hull at rest as gadro hands it on, off the origin of the run and turned by 30 degrees.
core::PotentialRun model_of(const LoftedHull& hull) {
    core::PotentialRun model;
    model.irad = model.idiff = 1;
    model.isor = 1;
    const int code[6] = {1, 2, 3, 4, 5, 6};
    model.plan = core::SYMSET(0, 0, code, true);

    core::Body body;
    // The hull is described with its waterline at z = -z0, so raising the body by z0 puts the
    // waterline at z = 0 of the run.
    body.position = {{2, -1, real(hull.z0)}};
    body.rotation = 30;
    const core::Heading axes(body.rotation);
    const std::vector<Polygon> faces = hull.faces();
    model.normals.resize(6, std::int64_t(faces.size()));
    for (const Polygon& face : faces) {
        core::PanelVertices vertices;
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec3 p = as<real>(face[i]);
            vertices[i] = body.position +
                          Vec3{{axes.cosine * p[0] - axes.sine * p[1], axes.sine * p[0] + axes.cosine * p[1], p[2]}};
        }
        // Each face goes through PANGEO twice: placed in the run for model.panels, and in body
        // axes for the normals, whose six modes follow the turned axes of the body.
        core::Panel panel, in_body;
        EXPECT_FALSE(core::PANGEO(vertices, core::PanelSize::diagonal, panel).rejected());
        for (std::size_t i = 0; i < 4; ++i) vertices[i] = as<real>(face[i]);
        EXPECT_FALSE(core::PANGEO(vertices, core::PanelSize::diagonal, in_body).rejected());
        const auto j = std::int64_t(model.panels.size());
        const Vec3 n = in_body.normal(), arm = cross(in_body.centre, n);
        for (int i = 0; i < 3; ++i) model.normals(i, j) = n[i], model.normals(i + 3, j) = arm[i];
        // The comparison is exact and relies on faces() giving the very value -z0 there. Side 3
        // runs from corner 3 back to corner 0, so both must lie in the water plane for it to be a
        // waterline side.
        if (face[0][2] == -hull.z0 && face[3][2] == -hull.z0) body.waterline.push_back({int(j), 3});
        model.panels.push_back(panel);
    }
    body.panels = body.hull_panels = int(faces.size());

    // Hydrostatics: volume and centre of buoyancy from the buoyancy of the resting hull, the waterplane from triangles.
    Load buoyancy;
    // A pressure of half the squared height gives a vertical force of minus the integral of that
    // height over the volume. For a box of draught 1 this is +0.5 V, which puts the centre 0.5
    // below the waterline.
    Vec3d depth_moment;
    for (const Polygon& face : faces) {
        buoyancy += load_on(face, {}, [&](const Vec3d& p) { return std::max(0., -(p[2] + hull.z0)); });
        depth_moment +=
            load_on(face, {}, [&](const Vec3d& p) { return 0.5 * (p[2] + hull.z0) * (p[2] + hull.z0); }).force;
    }
    const double V = buoyancy.force[2];
    // An upward force V at (x, y) has the moment (y V, -x V, 0), which is solved here for x and y.
    // The height was measured from the waterline, so z0 is taken off to get back to body axes.
    const Vec3d centre{{-buoyancy.moment[1] / V, buoyancy.moment[0] / V, -depth_moment[2] / V - hull.z0}};
    body.volume = {{real(V), real(V), real(V)}};
    body.buoyancy = as<real>(centre);
    double area = 0, x = 0, y = 0, xx = 0, xy = 0, yy = 0;
    for (int i = 0; i < hull.around; ++i) {
        const Vec3d a = hull.vertex(i, 0), b = hull.vertex(i + 1, 0), m = 0.5 * (a + b);
        const double t = 0.5 * (a[0] * b[1] - a[1] * b[0]);
        area += t;
        // The triangle has its third corner on the axis, so these are the midpoints of its three
        // sides. With a third of the area at each, the sum is exact for the squares and products
        // needed here.
        for (const Vec3d& p : {0.5 * a, 0.5 * b, m}) {
            x += t / 3 * p[0], y += t / 3 * p[1];
            xx += t / 3 * p[0] * p[0], xy += t / 3 * p[0] * p[1], yy += t / 3 * p[1] * p[1];
        }
    }
    model.restoring.resize(6, 6);
    // Takes modes counted from 1 and fills both halves of the symmetric matrix. Entries that are
    // not set belong to surge, sway and yaw, which meet no hydrostatic resistance.
    auto set = [&](int i, int j, double c) { model.restoring(i - 1, j - 1) = model.restoring(j - 1, i - 1) = real(c); };
    set(3, 3, area), set(3, 4, y), set(3, 5, -x);
    set(4, 4, yy + V * centre[2]), set(5, 5, xx + V * centre[2]), set(4, 5, -xy);
    model.bodies = {body};
    return model;
}

// The motion and the pressure are real amplitudes in phase with each other, so one share can scale
// both in displaced.
struct Case {
    const char* name;
    Vec6d motion;
    Vec3d gradient;  ///< of a first-order pressure, in body axes
    double level;    ///< that pressure at the origin of the body
};

/// The load on the hull when it has moved by `share` of the motion, the turns taken as Rx Ry Rz about its origin.
Load displaced(const std::vector<Polygon>& faces, const LoftedHull& hull, const Case& c, double share,
               bool moving_centre) {
    const Vec6d m = share * c.motion;
    const double sx = std::sin(m[3]), cx = std::cos(m[3]), sy = std::sin(m[4]), cy = std::cos(m[4]),
                 sz = std::sin(m[5]), cz = std::cos(m[5]);
    // Read column by column, these are the usual right-handed turns. In the product below the turn
    // about z reaches a point first and the one about x last.
    const Mat3d rx{{1, 0, 0, 0, cx, sx, 0, -sx, cx}}, ry{{cy, 0, -sy, 0, 1, 0, sy, 0, cy}},
        rz{{cz, sz, 0, -sz, cz, 0, 0, 0, 1}};
    const Mat3d turn = rx * ry * rz;
    const Vec3d shift{{m[0], m[1], m[2]}};
    Load sum;
    // The face is taken by value, because its corners are overwritten and the same faces serve
    // three calls.
    for (Polygon face : faces) {
        for (Vec3d& p : face) p = shift + turn * p;
        // The pressure is taken at the displaced point. That alone brings in the product of
        // gradient and displacement, which is of second order although the pressure itself grows
        // only with the share.
        sum += load_on(face, moving_centre ? shift : Vec3d{},
                       [&](const Vec3d& p) { return -(p[2] + hull.z0) + share * (c.level + dot(c.gradient, p)); });
    }
    return sum;
}

/// The part of the load that grows with the square of the motion.
Vec6d second_order(const LoftedHull& hull, const Case& c, bool moving_centre) {
    constexpr double share = 1e-4;
    const std::vector<Polygon> faces = hull.faces(0.2);
    const Load up = displaced(faces, hull, c, share, moving_centre),
               down = displaced(faces, hull, c, -share, moving_centre),
               rest = displaced(faces, hull, c, 0, moving_centre);
    Vec6d result;
    for (int i = 0; i < 3; ++i) {
        // For f = f0 + a s + b s², the sum of both sides less twice the rest is 2 b s², so the
        // quotient is b. The linear part cancels exactly, and a share of 1e-4 still leaves enough
        // digits of a double.
        result[i] = (up.force[i] + down.force[i] - 2 * rest.force[i]) / (2 * share * share);
        result[i + 3] = (up.moment[i] + down.moment[i] - 2 * rest.moment[i]) / (2 * share * share);
    }
    return result;
}

DriftForces drift(const core::PotentialRun& model, const Case& c) {
    const core::Body& body = model.bodies[0];
    const core::Heading axes(body.rotation);
    const std::vector<HullGeometry> hulls = WLPREP(model, {});
    const auto panels = std::int64_t(model.panels.size());
    BodyFlow flow{.headings = 1, .pressure = Matrix<cplx>(panels, 1), .velocity = Matrix<cplx>(panels, 3)};
    for (std::int64_t j = 0; j < body.panels; ++j) {
        flow.pressure(j, 0) = real(c.level + dot(c.gradient, as<double>(hulls[0].centroids[j])));
        // The gradient is given in body axes, but the velocities are handed over along the axes of
        // the run, hence the turn by the heading of the body.
        flow.velocity(j, 0) = real(axes.cosine * c.gradient[0] - axes.sine * c.gradient[1]);
        flow.velocity(j, 1) = real(axes.sine * c.gradient[0] + axes.cosine * c.gradient[1]);
        flow.velocity(j, 2) = real(c.gradient[2]);
    }
    Matrix<cplx> motions(model.plan.solutions(), 1);
    for (int i = 0; i < 6; ++i) motions(i, 0) = real(c.motion[i]);
    constexpr real K = 1e30f;  // the pressures are given; Bernoulli's term has no part in them
    return DRFPRS(model, hulls, {K, flow, motions}, 1);
}

// The force on a hull that is really moved and turned, to the second order: it knows nothing of the expansion.
TEST(PressureDrift, IsTheSecondOrderLoadOnTheDisplacedHull) {
    // One motion alone shows the term of its square, and two together add the term of their
    // product, so a wrong term can be told by the name of the case.
    const Case cases[] = {
        {"heave", {{0, 0, 1, 0, 0, 0}}, {}, 0},
        {"roll", {{0, 0, 0, 1, 0, 0}}, {}, 0},
        {"pitch", {{0, 0, 0, 0, 1, 0}}, {}, 0},
        {"yaw", {{0, 0, 0, 0, 0, 1}}, {}, 0},
        {"heave and roll", {{0, 0, 1, 1, 0, 0}}, {}, 0},
        {"heave and pitch", {{0, 0, 1, 0, 1, 0}}, {}, 0},
        {"heave and yaw", {{0, 0, 1, 0, 0, 1}}, {}, 0},
        {"roll and pitch", {{0, 0, 0, 1, 1, 0}}, {}, 0},
        {"roll and yaw", {{0, 0, 0, 1, 0, 1}}, {}, 0},
        {"pitch and yaw", {{0, 0, 0, 0, 1, 1}}, {}, 0},
        {"all", {{0.9, -0.4, 0.5, 0.7, -0.8, 0.6}}, {}, 0},
        {"in a pressure field", {{0.9, -0.4, 0.5, 0.7, -0.8, 0.6}}, {{0.5, -0.8, 0.7}}, 0.4},
    };
    // The flow has one value for each panel, so the panels must be fine for a tolerance of one in
    // a thousand.
    const LoftedHull hull{.around = 144, .down = 32};
    const core::PotentialRun model = model_of(hull);
    for (const Case& c : cases) {
        const DriftForces found = drift(model, c);
        const Vec6d fixed = second_order(hull, c, false), moving = second_order(hull, c, true);
        // Some components vanish, so the error is measured against the largest of the six and not
        // against the component itself.
        const double largest = std::abs(*std::ranges::max_element(fixed.a, {}, [](double v) { return std::abs(v); }));
        for (int i = 0; i < 6; ++i)
            EXPECT_NEAR(2 * found.force(i, 0).real(), fixed[i], 1e-3 * largest) << c.name << ' ' << i + 1;
        // The rows of force from the fourth on are moments about the fixed origin, checked above.
        // Those of moment refer to the origin that moves with the body, hence the other reference.
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(2 * found.moment(i, 0).real(), moving[i + 3], 1e-3 * largest) << c.name << ' ' << i + 4;
    }
}

// A second body floats as a flat plate: it has no side for the waterline integral. The first one must not notice.
TEST(PressureDrift, OfAHorizontalPanelIsReportedAndZero) {
    const Case c{"", {{0.9, -0.4, 0.5, 0.7, -0.8, 0.6}}, {}, 0};
    core::PotentialRun model = model_of({.around = 8, .down = 2});
    const DriftForces alone = drift(model, c);

    const auto panels = std::int64_t(model.panels.size());
    // The copied panel only gives the plate a geometry; its normal is set apart below. Its index 0
    // within the body becomes number panels + 1 of the run in the log.
    model.panels.push_back(model.panels.back());
    core::Body plate;
    plate.panels = plate.hull_panels = 1;
    plate.waterline = {{0, 2}};
    model.bodies.push_back(plate);
    Matrix<real> normals(12, panels + 1), restoring(12, 12);
    // The columns are shorter than their targets, so they fill the first six rows, those of the
    // first body. The coupling between the bodies stays zero.
    for (std::int64_t j = 0; j < panels; ++j) std::ranges::copy(model.normals.col(j), normals.col(j).begin());
    for (std::int64_t j = 0; j < 6; ++j) std::ranges::copy(model.restoring.col(j), restoring.col(j).begin());
    // Row 8 is the third one of the second body: a normal that points straight up.
    normals(8, panels) = 1;
    model.normals = normals;
    model.restoring = restoring;
    const int codes[12] = {1, 2, 3, 4, 5, 6, 1, 2, 3, 4, 5, 6};
    model.plan = core::SYMSET(0, 0, codes, true);

    ScratchDirectory directory;
    core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
    const DriftForces both = drift(model, c);
    // Closing comes before reading, so that the text is complete in the file.
    EXPECT_TRUE(records::unit(core::log_unit).close());
    const std::string text = file_text("vizuv.log");
    for (const std::string& line :
         {std::string(" Error in waterline integral, OPTN 9 (horizontal panel)\n"), std::string(" Body number :2\n"),
          " Panel number :" + std::to_string(panels + 1) + "\n"})
        EXPECT_NE(text.find(line), std::string::npos) << text;
    for (int i = 0; i < 6; ++i) {
        // The comparison is exact: the second body may not change even the last digit.
        EXPECT_EQ(both.force(i, 0), alone.force(i, 0));
        EXPECT_EQ(both.force(6 + i, 0), cplx(0));
    }
}

}  // namespace
}  // namespace vizuv
