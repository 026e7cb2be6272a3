// Wave-drift damping as a user asks for it: hulls with known answers, laws that any hull obeys, and what the listing
// says.
#include <map>
#include <numbers>

#include "vizuv/both_programs.h"
#include "vizuv/cylinder.h"

namespace {

using std::numbers::pi;

class DriftDamping : public Vizuv {
protected:
    DriftDamping() {
        write_file("config.zeb", "ISOLVE=1\nMAXSCR=400\nIWADD=1\n");
        write_file("fnames.zeb", "BOX.GDF\nBOX.POT\nBOX.FRC\nBOX.PT2\nBOX.FDF\n");
    }
    /// gadro makes the panels on the free surface anew.
    static void take_hull(const std::vector<Face>& hull, int isx, int isy, BoxControl control, real length = 1) {
        fs::remove("BOX.FDF");
        write_geometry("BOX.GDF", isx, isy, hull, length);
        control.ilog = control.idiag = 1;
        write_control(control);
    }

    enum Mode { surge, sway, yaw };
    /// A row for each velocity, a column for each force, one such table for each pair of headings.
    struct Damping {
        std::vector<Result> all = results("BOX.8BD");
        double operator()(Mode velocity, Mode force) const { return pair(0, velocity, force).real(); }
        cplxd pair(int number, Mode velocity, Mode force) const {
            return all.at(std::size_t(9 * number + 3 * velocity + force)).value;
        }
    };
};

/// A quarter of an ellipsoid below the water.
std::vector<Face> ellipsoid(int rows, const Vec3d& size) {
    std::vector<Face> faces =
        quarter_of_revolution(rows, rows, [](double d) { return std::pair(1 - d, -std::sqrt(d * (2 - d))); });
    for (Face& face : faces)
        for (Vec3d& vertex : face)
            for (int x = 0; x < 3; ++x) vertex[x] *= size[x];
    return faces;
}

}  // namespace

/// What an ellipsoid radiates balances what it takes, forces are the same by two ways, and the radiation forces of the
/// velocity do no work. The damping of a free hemisphere is the known one.
TEST_F(DriftDamping, OfFloatingHulls) {
    const struct {
        Vec3d size;
        double heading, period;
        double B11, B12, B21, B22, B62;
    } cases[] = {{{{1, 1, 1}}, 0, 1.6, 1.73, 0, 0, 1.72, -0.247},
                 {{{1.3, 0.8, 0.7}}, 23, 1.64, 1.71, 0.27, 1.23, 0.48, -2.30}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.heading);
        const std::vector<Face> faces = ellipsoid(8, c.size);
        take_hull(faces, 1, 1, {.periods = {real(c.period)}, .headings = {real(c.heading)}}, 2);
        // Three points in a row off a panel.
        constexpr int panel = 20;
        const Face& face = faces[panel - 1];
        const Vec3d centre = 0.25 * (face[0] + face[1] + face[2] + face[3]);
        Vec3d out = cross(face[2] - face[0], face[3] - face[1]);
        out *= (dot(out, centre) > 0 ? 0.1 : -0.1) / norm(out);
        std::vector<Vec3> points;
        for (int k = 1; k <= 3; ++k) points.push_back(as<real>(centre + double(k) * out));
        write_forces("BOX.FRC",
                     {{added_mass, 1},
                      {haskind_force, 1},
                      {diffraction_force, 1},
                      {motion, 2},
                      {body_flow, 3},
                      {field_pressure, 1},
                      {field_velocity, 2},
                      {momentum_drift, 1}},
                     {even_body(-0.3f, 0.6f)}, points);
        solve();
        const Damping B;
        ASSERT_EQ(B.all.size(), 9u);  // half of what they are in a unit of length 1
        EXPECT_NEAR(2 * B(surge, surge), c.B11, 0.08);
        EXPECT_NEAR(2 * B(surge, sway), c.B12, 0.05);
        EXPECT_NEAR(2 * B(sway, surge), c.B21, 0.05);
        EXPECT_NEAR(2 * B(sway, sway), c.B22, 0.06);
        EXPECT_NEAR(2 * B(yaw, sway), c.B62, 0.03);
        const std::vector<Numbers> energy = read_lines("BOX.8W");
        ASSERT_EQ(energy.size(), 1u);
        EXPECT_LT(std::abs(energy[0][2]), 1e-3);
        // They halve with the size of the panels.
        for (std::size_t k = 3; k < 6; ++k) EXPECT_LT(std::abs(energy[0][k]), 0.25) << k;

        const double exciting = largest(results("BOX.2"), c.period);
        for (const char* change : {"", "B", "U", "V", "O"}) {
            const std::vector<Result> far = results(std::string("BOX.2") + change),
                                      near = results(std::string("BOX.3") + change);
            ASSERT_EQ(far.size(), 6u);
            for (std::size_t i = 0; i < 6; ++i)
                EXPECT_LT(std::abs(far[i].value - near[i].value),
                          (*change > 'B' ? 0.2 : 0.01) * std::max(exciting, largest(far, c.period)))
                    << change << i;
        }
        for (const char* change : {"", "U", "V", "O"}) {
            const std::vector<Result> hull = results(std::string("BOX.5p") + change),
                                      field = results(std::string("BOX.6") + change);
            ASSERT_EQ(field.size(), 3u);
            const cplxd there = 3. * field[0].value - 3. * field[1].value + field[2].value;
            EXPECT_LT(std::abs(there - at(hull, {c.period, c.heading, 1, panel})), 0.06 * largest(hull, c.period))
                << "pressure " << change;
        }
        for (const char* velocity : {"U", "V", "O"}) {
            std::map<std::pair<double, double>, cplxd> force;
            double most = 0;
            for (const Numbers& line : read_lines(std::string("BOX.1") + velocity)) {
                force[{line[1], line[2]}] = {line[3], line[4]};
                most = std::max(most, std::abs(cplxd(line[3], line[4])));
            }
            EXPECT_FALSE(force.empty()) << velocity;
            for (const auto& [modes, value] : force)
                EXPECT_LT(std::abs(value + force.at({modes.second, modes.first})), 0.15 * most) << velocity;
        }
    }
}

/// To a fixed cylinder on the bottom its drift is a current far away: waves reach it refracted and at the frequency of
/// encounter. So the damping follows from the drift force F at a wave number k. Across the waves it is B = 2 F / K',
/// along them (k K B)' / K; in deep water these are 2 F and 4 F + 2 K F'.
TEST_F(DriftDamping, OfACylinderOnTheBottom) {
    const auto cylinder = [](double share) {  // each row is longer than the one above it
        const double row = 16 / pi * std::acos(1 - share);
        return std::pair(1., -(std::pow(1.4, row) - 1) / (std::pow(1.4, 8) - 1));
    };
    take_hull(quarter_of_revolution(8, 8, cylinder), 1, 1,
              {.depth = 1, .irad = -1, .periods = {2.2991f}, .headings = {0}});
    options({{momentum_drift, 1}});
    solve();
    const auto slope = [](auto f, double at) { return (f(at + 0.01) - f(at - 0.01)) / 0.02; };
    const auto F = [](double k) { return vizuv::cylinder_drift(k, 1); };
    const auto K = [](double k) { return k * std::tanh(k); };
    const auto across = [&](double k) { return 2 * F(k) / slope(K, k); };
    const double along = slope([&](double k) { return k * K(k) * across(k); }, 1) / K(1);
    const Damping B;
    EXPECT_NEAR(results("BOX.8").at(0).value.real(), F(1), 0.01 * F(1));
    EXPECT_NEAR(B(surge, surge), along, 0.1);  // 3 % low: the panels on the free surface end at 6 radii
    EXPECT_NEAR(B(sway, sway), across(1), 0.02);
}

/// A cylinder of draught 3 that floats, by eigenfunctions of the water around and below it. Where a hull moves with the
/// waves, or they pass below it, the rule of the fixed one on the bottom holds on average over all headings only. Here
/// it would give 1.30 along the waves; the sum with the damping across them is 6 F + 2 K dF/dK for any round hull.
/// With a damper of surge, fixed to what goes along with the slow drift, more than half of the drift force comes from
/// the power that it takes. The drift damping falls, where the rule would have it rise to 2.06.
TEST_F(DriftDamping, OfACylinderThatFloats) {
    const auto cylinder = [](double share) {  // eight rows down the side, four below
        constexpr double corner = 1.0032;     // 32 of them enclose the area of the circle
        const double turn = 3 * std::acos(1 - share);
        return turn < pi ? std::pair(corner, 1.5 * (std::cos(turn) - 1)) : std::pair(-corner * std::cos(turn), -3.);
    };
    take_hull(quarter_of_revolution(8, 12, cylinder), 1, 1, {.depth = 10, .periods = {2.24323f}, .headings = {0}});
    write_forces("BOX.FRC", {{motion, 2}, {momentum_drift, 1}}, {even_body(-1.8f, 2.4495f)});
    solve();
    const Damping B;
    EXPECT_NEAR(results("BOX.8").at(0).value.real(), 0.1546, 0.004);
    EXPECT_NEAR(B(surge, surge), 0.795, 0.04);
    EXPECT_NEAR(B(surge, surge) + B(sway, sway), 1.605, 0.06);
    EXPECT_NEAR(B(sway, yaw), 0, 0.1);  // pressures don't turn a round hull

    // The same mass, that of the displaced water, with its centre 1.8 below the surface; and the damper.
    Matrix<real> mass(6, 6), damping(6, 6);
    for (int i = 0; i < 3; ++i) mass(i, i) = 9.425f, mass(i + 3, i + 3) = 56.55f;
    mass(0, 4) = mass(4, 0) = -16.965f, mass(1, 3) = mass(3, 1) = 16.965f;
    damping(0, 0) = damping(1, 1) = 9.3947f;
    const core::ForceControl control{.title = "Damped",
                                     .form = 2,
                                     .options = force_options({{motion, 2}, {momentum_drift, 1}}),
                                     .density = 1,
                                     .bodies = {{.gravity_centre = {{0, 0, -1.8f}}}},
                                     .mass = {&mass},
                                     .damping = {&damping}};
    fill("BOX.FRC", [&](records::File& file) { core::write_force_control(file, control); });
    run_vizuv();
    const Damping damped;
    EXPECT_NEAR(results("BOX.8").at(0).value.real(), 0.4071, 0.01);
    EXPECT_NEAR(damped(surge, surge), 0.5256, 0.03);
    // When the hull turns, and the damper with it, damper and gyroscopic moments move it across the waves as well. The
    // water holds the moment that the damper has then: the hull itself keeps its angular momentum.
    EXPECT_NEAR(damped(yaw, yaw), -0.112, 0.005);
}

/// Waves much shorter than the hull leave it in many narrow beams. The mean drift is that of a run without damping,
/// whose sum over directions goes on until it rests, and so is the flow, also when the hull moves. Pressures add up to
/// forces, and so do their changes.
TEST_F(DriftDamping, SeesEveryBeamOfShortWaves) {
    take_hull(ellipsoid(5, {{1, 0.5, 0.5}}), 1, 1, {.irad = -1, .periods = {0.28f}, .headings = {60}}, 2);
    options({{diffraction_force, 1}, {body_flow, 13}, {field_pressure, 1}, {field_velocity, 2}, {momentum_drift, 1}});
    solve();
    const std::vector<Numbers> panels = read_lines("BOXBOX.pnl");  // in metres: centre, area, normal in six modes
    for (const std::string change : {"", "U", "V", "O"}) {
        const std::vector<Result> pressures = results("BOX.5p" + change), forces = results("BOX.3" + change);
        ASSERT_EQ(pressures.size(), panels.size());
        ASSERT_EQ(forces.size(), 6u);
        for (std::size_t mode = 0; mode < 6; ++mode) {
            cplxd sum;
            for (std::size_t i = 0; i < panels.size(); ++i)
                sum += pressures[i].value * panels[i][3] * panels[i][4 + mode];
            EXPECT_LT(std::abs(sum / (mode < 3 ? 4. : 8.) - forces[mode].value), 1e-4 * largest(forces, 0.28))
                << change << mode;
        }
    }

    write_control({.ilog = 1, .idiag = 1, .periods = {0.28f}, .headings = {60, 20}});
    options({{motion, 2}, {body_flow, 13}, {field_pressure, 1}, {field_velocity, 2}, {momentum_drift, 1}});
    solve();
    std::map<std::string, std::vector<Result>> damped;
    for (const std::string file :
         {"BOX.5p", "BOX.5pd", "BOX.5vx", "BOX.5vy", "BOX.5vz", "BOX.6", "BOX.7x", "BOX.7y", "BOX.7z", "BOX.8"})
        damped[file] = results(file);
    change("config.zeb", "IWADD=1", "IWADD=0");
    solve();
    for (const auto& [file, values] : damped) {
        const std::vector<Result> still = results(file);
        ASSERT_EQ(values.size(), still.size()) << file;
        for (std::size_t i = 0; i < still.size(); ++i)
            EXPECT_LT(std::abs(values[i].value - still[i].value), 1e-3 * largest(still, 0.28)) << file << ' ' << i;
    }
}

/// A long hull by a quarter, as a whole whose panels begin elsewhere, and by halves. The whole has more panels than are
/// evaluated together.
TEST_F(DriftDamping, HoweverTheHullIsTold) {
    const std::vector<Face> quarter = ellipsoid(9, {{1.4, 0.7, 0.7}});
    std::vector<Face> whole = with_images(with_images(quarter, 0), 1);
    std::ranges::rotate(whole, whole.begin() + 7);
    options({{momentum_drift, 1}});
    const BoxControl control{.periods = {2}, .headings = {23}};
    take_hull(quarter, 1, 1, control);
    solve();
    const Damping B;
    const struct {
        std::vector<Face> hull;
        int isx, isy;
    } same_hulls[] = {{whole, 0, 0}, {with_images(quarter, 0), 0, 1}, {with_images(quarter, 1), 1, 0}};
    for (const auto& [hull, isx, isy] : same_hulls) {
        take_hull(hull, isx, isy, control);
        solve();
        const Damping same;
        for (const Mode velocity : {surge, sway, yaw})
            for (const Mode force : {surge, sway, yaw})
                EXPECT_NEAR(same(velocity, force), B(velocity, force), 1e-4) << isx << isy;
    }
}

/// The same hull by a quarter and as a whole; and when it stands (p, q) off the axis, its forces turn it as well, and
/// those of two waves have the phase that these have there.
TEST_F(DriftDamping, WhereverTheHullStands) {
    const std::vector<Face> quarter = ellipsoid(4, {{1, 1, 1}});
    std::vector<Face> whole = with_images(with_images(quarter, 0), 1);
    options({{momentum_drift, 2}});
    constexpr double k = 1.1, depth = 1.5, p = 0.5, q = -0.3;
    const double K = k * std::tanh(k * depth);
    const BoxControl control{.depth = depth, .periods = {real(2 * pi / std::sqrt(9.80665 * K))}, .headings = {30, 60}};
    take_hull(quarter, 1, 1, control);
    solve();
    const Damping B;
    // Across the line x = y the two waves change places, and so do surge and sway.
    const std::vector<Result> drift = results("BOX.8");
    EXPECT_NEAR(drift.at(1).value.real(), drift.at(6).value.real(), 1e-4);
    for (const Mode i : {surge, sway})
        EXPECT_LT(std::abs(B.pair(1, surge, i) - std::conj(B.pair(1, sway, i == surge ? sway : surge))), 1e-4);
    take_hull(whole, 0, 0, control);
    solve();
    const Damping same;
    for (const Mode velocity : {surge, sway, yaw})
        for (const Mode force : {surge, sway, yaw})
            for (const int n : {0, 1, 2})
                EXPECT_LT(std::abs(same.pair(n, velocity, force) - B.pair(n, velocity, force)), 1e-4);

    for (Face& face : whole)
        for (Vec3d& vertex : face) vertex += Vec3d{{p, q, 0}};
    take_hull(whole, 0, 0, control);
    solve();
    const Damping moved;
    const double moment = drift.at(2).value.real() + p * drift.at(1).value.real() - q * drift.at(0).value.real();
    EXPECT_NEAR(results("BOX.8").at(2).value.real(), moment, 0.001);
    const Numbers energy = read_lines("BOX.8W").at(0);  // that of yaw counts the other way
    EXPECT_NEAR(energy[5], -K * (p * energy[4] - q * energy[3]), 0.005);
    const cplxd phase = std::polar(1., -k * (std::sqrt(0.75) - 0.5) * (p - q));  // of the first wave to the second
    for (const Mode i : {surge, sway}) {
        for (const Mode j : {surge, sway}) {
            EXPECT_NEAR(moved(i, j), B(i, j), 0.002);
            EXPECT_LT(std::abs(moved.pair(1, i, j) - phase * B.pair(1, i, j)), 0.002);
        }
        EXPECT_NEAR(moved(i, yaw), B(i, yaw) + p * B(i, sway) - q * B(i, surge), 0.002);
        EXPECT_LT(std::abs(moved.pair(1, i, yaw) -
                           phase * (B.pair(1, i, yaw) + p * B.pair(1, i, sway) - q * B.pair(1, i, surge))),
                  0.02);
        EXPECT_NEAR(moved(yaw, i), B(yaw, i) + K * (p * B(sway, i) - q * B(surge, i)), 0.002);
    }
}

/// Pressures don't turn a round hull about its axis. But one that floats swings round where two waves cross. The water
/// then gives it the moment that its damper takes, and its own angular momentum. That changes as the hull drifts, since
/// the phase between the waves does.
TEST_F(DriftDamping, OfARoundHullWhereWavesCross) {
    constexpr double k = 0.7, depth = 1.5, angle = 70, mass = 2 * pi / 3;
    const double K = k * std::tanh(k * depth), w = std::sqrt(9.80665 * K);
    options({{momentum_drift, 2}});
    take_hull(ellipsoid(6, {{1, 1, 1}}), 1, 1,
              {.depth = depth, .periods = {real(2 * pi / w)}, .headings = {-real(angle), real(angle)}});
    solve();
    EXPECT_LT(std::abs(Damping().pair(1, sway, yaw)), 0.04);

    Matrix<real> M(6, 6), damping(6, 6), springs(6, 6);
    for (int i = 0; i < 3; ++i) M(i, i) = real(mass), M(i + 3, i + 3) = 1e6f;  // it doesn't roll
    for (int i = 0; i < 2; ++i) damping(i, i) = real(mass * w), springs(i, i) = real(0.7 * mass * w * w);
    const core::ForceControl control{.title = "Moored",
                                     .form = 2,
                                     .options = force_options({{motion, 2}, {momentum_drift, 2}}),
                                     .density = 1,
                                     .bodies = {{}},
                                     .mass = {&M},
                                     .damping = {&damping},
                                     .stiffness = {&springs}};
    fill("BOX.FRC", [&](records::File& file) { core::write_force_control(file, control); });
    run_vizuv();
    // i w / 2 times this is the mean of x dy/dt - y dx/dt: x in the second wave and y in the first, less the reverse.
    const auto swing = [](const std::vector<Result>& first, const std::vector<Result>& second) {
        return first[1].value * std::conj(second[6].value) - first[0].value * std::conj(second[7].value);
    };
    const std::vector<Result> motions = results("BOX.4"), changes = results("BOX.4V");
    const cplxd kept = k * std::sin(angle * pi / 180) * swing(motions, motions),
                taken = cplxd(0, -K / 2) * (swing(changes, motions) + swing(motions, changes));
    EXPECT_LT(std::abs(Damping().pair(1, sway, yaw) - mass * (kept + taken)), 0.06);
}

/// A hull cut from a sphere around (0, 0, 0.5) does not feel that it turns about that point. Its side slopes outwards.
TEST_F(DriftDamping, OfAHullWithFlare) {
    const auto sphere = [](double share) {
        const double angle = pi / 6 + 2. / 3 * std::acos(1 - share);
        return std::pair(std::cos(angle), 0.5 - std::sin(angle));
    };
    take_hull(quarter_of_revolution(5, 5, sphere), 1, 1, {.periods = {2}, .headings = {23}});
    write_forces("BOX.FRC", {{motion, 2}, {momentum_drift, 1}}, {even_body(0.3f, 0.5f)});
    run_gadro();
    const auto damping = [](const std::array<cplxd, 6>& motions) {
        std::string text = "1 1 6\n";
        for (int place = 0; const std::size_t mode : {2, 0, 4, 5, 1, 3})
            text += records::format("('2. 23. ',I2,' 0. 0. ',2F9.5/)", ++place, motions[mode]);
        write_file("HOLTA_5S.RAO", text);
        run_vizuv("");
        EXPECT_TRUE(completed()) << file_text("vizuv.log");
        return Damping();
    };
    const cplxd x{0.4, 0.2}, y = 0.1, z{0.3, -0.5}, roll{0.2, 0.1}, pitch{0.5, -0.3}, turn{0, 0.4};
    const Damping upright = damping({x, y, z}),
                  turned = damping({x - 0.5 * pitch, y + 0.5 * roll, z, roll, pitch, turn});
    for (const Mode i : {surge, sway}) {
        EXPECT_NEAR(turned(i, yaw), upright(i, yaw), 0.03);
        EXPECT_NEAR(turned(yaw, i), upright(yaw, i), 0.03);
    }
}

/// Behind the results of a heading stands how they change, before those of the next heading.
TEST_F(DriftDamping, StandsWithItsHeadingOnTheListing) {
    options({{haskind_force, 1}, {momentum_drift, 1}});
    write_control({.headings = {0, 30}});
    solve();
    const std::string listing = file_text("BOX.out");
    std::size_t at = 0;
    for (const char* text :
         {"HASKIND EXCITING FORCES", " Wave Heading (deg) :      0\n\n     I     Mod[Xh(I)]     Pha[Xh(I)]\n",
          "     I    Mod[XhB(I)]    Pha[XhB(I)]\n", "Mod[Xh1U(I)]", "Mod[Xh1V(I)]", "Mod[Xh1O(I)]",
          " Wave Heading (deg) :     30\n", "Mod[XhB(I)]", "DRIFT FORCES", "    0         0", "Mod[F(I)]",
          "\n\n    IJ    Mod[B(I,J)]  Pha[B(I,J)]\n", "Energy flux", "   30        30", "Mod[B(I,J)]"}) {
        at = listing.find(text, at);
        ASSERT_NE(at, listing.npos) << text << '\n' << listing;
    }
    fs::resize_file("BOX.p2f", fs::file_size("BOX.p2f") - 9);
    run_vizuv();
    EXPECT_TRUE(told("Unable to read potentials in RWDPOT"));
}

/// Motions of korva don't tell how they change with the drift.
TEST_F(DriftDamping, SolvesTheChangesOfGivenMotions) {
    options({{motion, 2}});
    write_control({.irad = -1});
    run_gadro();
    run_vizuv("");
    EXPECT_TRUE(told(" Option 4 inconsistent with value of IRAD")) << file_text("vizuv.log");
}
