// gadro as a user starts it: on the box example, on the same box in other words, and on what may go wrong.
#include <gtest/gtest.h>

#include <algorithm>
#include <complex>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <numbers>

#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "support/example.h"
#include "support/one_core.h"
#include "support/places.h"
#include "support/solver_input.h"
#include "support/worst.h"

namespace {

namespace fs = std::filesystem;
using namespace core;

/// Forces from a potential file, by sums over the panels. Modes and periods count from 0.
struct Forces {
    PotentialRun model;
    std::vector<PeriodSolutions> periods;

    // The file is read strictly in sequence: the model, what belongs to the second-order part of
    // the header, the echo of the input, and then one set of solutions for each period. The number
    // of sets comes from the header, so the vector can be sized only after the model has been
    // read.
    explicit Forces(const std::string& name) {
        records::File file;
        EXPECT_TRUE(file.open(name, records::Open::read, records::Form::records)) << name;
        PotentialReader in(file);
        std::vector<std::string> echo;
        EXPECT_TRUE(in.GETIF(model).done() && in.RETIP2(model).done() && in.read_echo(echo).done());
        periods.resize(model.waves.size());
        for (PeriodSolutions& solutions : periods)
            EXPECT_TRUE(allocate(solutions, model) && in.RDPOT1(model, solutions).done());
    }
    // Multiplies the potential by the mode's normal and the area of each panel. The file holds the
    // panels on one side of the planes of symmetry, and each image adds the same amount when
    // potential and mode have the same symmetry; for the box in a quarter, 3 panels are counted 4
    // times. The sum is kept in double precision, so that rounding over many panels doesn't show
    // in the comparisons.
    cplx integral(int mode, std::span<const cplx> phi) const {
        std::complex<double> sum;
        for (std::size_t i = 0; i < phi.size(); ++i)
            sum += double(model.normals(mode, std::int64_t(i)) * model.panels[i].area()) * std::complex<double>(phi[i]);
        return cplx(sum * double(model.plan.images.size()));
    }
    /// Added mass less i times damping.
    cplx radiation(int i, int j, std::size_t period = 0) const {
        // Modes of different symmetry have no force on each other, because the images cancel. The
        // integral over one quarter can't show that, as it would multiply a part that isn't 0 by
        // the number of images, so such pairs are answered here.
        const auto holds_both = [&](const SymmetryPart& part) {
            return std::ranges::count(part.modes, i) && std::ranges::count(part.modes, j);
        };
        if (std::ranges::none_of(model.plan.parts, holds_both)) return 0;
        return integral(i, periods[period].radiation.potential.col(model.plan.solution[j]));
    }
    // The wave is split into parts of different symmetry, each with its own block of columns, one
    // for each heading column. The force on a mode comes from the part that holds the mode; the
    // first column of the block belongs to the first heading.
    cplx excitation(int mode, std::size_t period = 0) const {
        cplx sum;
        for (std::size_t p = 0; p < model.plan.parts.size(); ++p)
            if (std::ranges::count(model.plan.parts[p].modes, mode))
                sum += integral(mode,
                                periods[period].diffraction.potential.col(std::int64_t(p) * model.heading_columns()));
        return sum;
    }
    /// All forces of all periods.
    std::vector<cplx> all() const {
        // For each period and each mode there are six radiation forces and then the excitation, 42
        // values a period. Two runs can be compared value by value because this order doesn't
        // depend on the order of the solutions in the file.
        std::vector<cplx> values;
        for (std::size_t period = 0; period < periods.size(); ++period)
            for (int i = 0; i < 6; ++i) {
                for (int j = 0; j < 6; ++j) values.push_back(radiation(i, j, period));
                values.push_back(excitation(i, period));
            }
        return values;
    }
};

class Gadro : public testing::Test {
protected:
    ScratchDirectory directory;

    Gadro() { restore(); }

    static void restore() { take_example("box"); }
    static void add(const std::string& file, const std::string& text) { write_file(file, file_text(file) + text); }

    /// Runs the program, which must say nothing on the terminal, and end with exit code 1 unless it has completed.
    static void run(const std::string& before = "") {
        fs::remove("terminal");
        const int code = exit_code(before + programs + "/gadro </dev/null >terminal 2>&1");
        EXPECT_EQ(code, told("completed") ? 0 : 1);
    }
    static bool told(const std::string& message) { return file_text("gadro.log").find(message) != std::string::npos; }
    // The message has to be the last line of the log, which is stricter than finding it somewhere
    // in it.
    static bool completed() { return file_text("gadro.log").ends_with("\n  GADRO module run completed\n"); }
    static Forces solve() {
        run();
        EXPECT_TRUE(completed()) << file_text("gadro.log");
        return Forces("BOX.p2f");
    }
};

void expect_phase(cplx value, double modulus, double degrees) {
    EXPECT_NEAR(std::abs(value), modulus, 0.002);
    // The argument runs from -180 to 180 degrees and the difference isn't wrapped, so expected
    // phases must be given in that range, and not too close to its ends.
    EXPECT_NEAR(std::arg(value) * 180 / std::numbers::pi, degrees, 0.2);
}

struct BoxForces {
    double A33, B33, A11, B11, A55, B55;
    double excitation[5][2];  ///< modulus and phase of modes 1 to 5
};

void expect_forces(const Forces& forces, std::size_t period, const BoxForces& expected) {
    const struct {
        int mode;
        double a, b;
    } radiation[] = {{2, expected.A33, expected.B33}, {0, expected.A11, expected.B11}, {4, expected.A55, expected.B55}};
    for (const auto& r : radiation) {
        SCOPED_TRACE(r.mode);
        EXPECT_NEAR(forces.radiation(r.mode, r.mode, period).real(), r.a, 0.002);
        // The imaginary part holds the damping with its sign reversed.
        EXPECT_NEAR(forces.radiation(r.mode, r.mode, period).imag(), -r.b, 0.002);
    }
    for (int mode = 0; mode < 5; ++mode) {
        SCOPED_TRACE(mode);
        expect_phase(forces.excitation(mode, period), expected.excitation[mode][0], expected.excitation[mode][1]);
    }
}

}  // namespace

/// Figures are those of three panels, not of the box: with 32 x 32 a face the first added mass is 2.26, not 2.82.
TEST_F(Gadro, SolvesTheBox) {
    const Forces deep = solve();
    EXPECT_EQ(file_text("terminal"), "");
    expect_forces(deep, 0,
                  {2.8216,
                   0.1618,
                   2.5239,
                   2.8267,
                   1.0274,
                   0.5565,
                   {{3.0602, 72.1}, {1.9239, 71.4}, {0.5516, 34.3}, {0.8868, 71.5}, {1.4005, -107.9}}});
    expect_forces(deep, 1,
                  {3.2818,
                   0.7121,
                   3.7280,
                   0.1897,
                   1.1879,
                   0.0274,
                   {{1.5579, 88.6}, {0.9034, 88.6}, {2.3465, 4.6}, {0.3527, 88.6}, {0.6074, -91.4}}});
    // The body length divides all lengths, so with 0.1 the box becomes ten times as large in its
    // own units, and 2.8216 becomes 2821.6. The wave numbers are scaled along with it, and the
    // physical case stays the same.
    change("BOX.GDF", "1. 9.80665", "0.1 9.80665");  // forces are in its third power
    EXPECT_NEAR(solve().radiation(2, 2).real(), 2821.6, 2);
    restore();
    write_control({.depth = 2});
    const Forces shallow = solve();
    // The wave number at this depth solves k tanh(k h) = K: 0.3873 tanh(0.7746) is 0.2516, the K
    // of the second period.
    EXPECT_NEAR(shallow.model.waves[1].k0, 0.3873148, 1e-6);
    expect_forces(shallow, 1,
                  {3.6155,
                   1.3119,
                   3.9304,
                   0.6517,
                   1.1995,
                   0.0865,
                   {{2.4393, 85.5}, {1.4234, 85.5}, {2.7060, 7.3}, {0.5350, 85.5}, {0.9130, -94.5}}});
}

TEST_F(Gadro, SolvesTheScatteredWaveOnWish) {
    add("config.zeb", "ISCATT=1\n");
    const Forces forces = solve();
    // On so few panels the option gives other figures than the run without it, 2.7358 instead of
    // 3.0602 in the first mode, so these values also show that the key has taken effect.
    EXPECT_NEAR(std::abs(forces.excitation(0)), 2.7358, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(1)), 1.7553, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(2)), 0.5211, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(4)), 1.1877, 0.002);
}

TEST_F(Gadro, SolvesTheLimitsOfFrequency) {
    // Period 0 is the limit of infinite frequency, and a negative period that of frequency 0.
    // Neither has waves to be diffracted, hence IDIFF = -1.
    write_control({.idiff = -1, .periods = {0, -1}});
    const Forces forces = solve();
    EXPECT_NEAR(forces.radiation(2, 2, 0).real(), 3.1137, 0.002);
    EXPECT_NEAR(forces.radiation(2, 2, 1).real(), 3.7268, 0.002);
    EXPECT_NEAR(forces.radiation(0, 0, 0).real(), 1.7269, 0.002);
    // This equals the heave value at the other limit. The box of 2 x 2 x 1 and its mirror image
    // above the surface form a cube, and both limits reduce to that cube moving in unbounded
    // water: in heave at infinite frequency, in surge at frequency 0.
    EXPECT_NEAR(forces.radiation(0, 0, 1).real(), 3.1137, 0.002);
}

TEST_F(Gadro, HeadsThePotentialFile) {
    solve();
    // 24 to 26 belong to IQUAD = 1 and are not in this file.
    const auto record = [](int number, auto& values) {
        // The file has no direct access, so the records before the wanted one are skipped. Beyond
        // 26 the count starts at 4 to make up for the three that are left out: record 30 is
        // reached after 26 skips.
        records::File file;
        ASSERT_TRUE(file.open("BOX.p2f", records::Open::read, records::Form::records));
        for (int i = number > 26 ? 4 : 1; i < number; ++i) ASSERT_TRUE(file.skip());
        ASSERT_TRUE(file.read(values)) << number;
    };
    // All codes in the file count from 1. Records 15 and 17 are inverse to each other: the second
    // solution is mode 1, so mode 1 has solution 2. The group sizes 1, 2, 1, 2 in record 6 divide
    // record 15 into heave, surge with pitch, yaw, and sway with roll.
    const struct {
        int number;
        const char* holds;
        std::vector<int> values;
    } counts[] = {{2, "panels, bodies, solutions, modes", {3, 1, 6, 6}},
                  {4, "ISX, ISY, IRAD, IDIFF, periods, headings", {1, 1, 1, 1, 2, 1}},
                  {5,
                   "images, codes of images and of parts, parts, solved parts, their codes",
                   {4, 1, 2, 3, 4, 1, 2, 3, 4, 4, 4, 1, 2, 3, 4}},
                  {6, "wave components of a part, codes of all, modes of each part", {1, 1, 2, 3, 4, 1, 2, 1, 2}},
                  {7, "ISOR, IQUAD, ILOG, IDIAG", {1, 0, 0, 0}},
                  {15, "modes by solution", {3, 1, 5, 6, 2, 4}},
                  {17, "solutions by mode", {2, 5, 1, 6, 3, 4}},
                  {30, "waterline sides by body", {2}},
                  {31, "waterline sides", {2}},
                  {32, "their panels", {1, 2}},
                  {33, "their places in the panels", {3, 3}}};
    for (const auto& expected : counts) {
        std::vector<int> values(expected.values.size());
        record(expected.number, values);
        EXPECT_EQ(values, expected.values) << "record " << expected.number << ": " << expected.holds;
    }
    // Three volumes, the centre of buoyancy and a matrix of 6 x 6 by rows, so that the term in row
    // 3 and column 3 stands at 2 * 6 + 2 = 14. For the box of 2 x 2 x 1 the volume is 4 and its
    // centre lies at -0.5. C44 is the second moment of the waterplane, 4/3, plus volume times
    // height of the centre, -2, which makes -2/3.
    std::vector<real> still(6 + 36);
    still[0] = still[1] = still[2] = 4;
    still[5] = -0.5f;
    still[6 + 14] = 4;                         // C33
    still[6 + 21] = still[6 + 28] = -2.f / 3;  // C44, C55
    const struct {
        int number;
        const char* holds;
        std::vector<real> values;
    } reals[] = {{13, "periods, wave numbers", {2, 4, 1.0064196f, 0.2516049f}},
                 {14, "heading, its sine and cosine", {30, 0.5f, 0.8660254f}},
                 {28, "volume along each axis, centre of buoyancy, restoring", still}};
    for (const auto& expected : reals) {
        std::vector<real> values(expected.values.size());
        record(expected.number, values);
        for (std::size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(values[i], expected.values[i], 1e-5)
                << "record " << expected.number << ": " << expected.holds << ", " << i;
    }
}

TEST_F(Gadro, SolvesOneBodyInManyWords) {
    const std::vector<cplx> box = solve().all();
    // Many forces are 0 but for rounding, so the differences are measured against the largest
    // force and not each against its own.
    const double largest = std::abs(*std::ranges::max_element(box, {}, [](cplx f) { return std::abs(f); }));
    // Each change leaves the physical case as it is. Where the hull is turned by 30 degrees, the
    // wave is turned by as much, from 30 to 60, and the forces are compared along the hull's own
    // axes. That case and the list of bodies also lose the planes of symmetry, so that 12 panels
    // are solved for instead of 3.
    const struct {
        const char* name;
        void (*change)();
    } cases[] = {
        {"turned with the wave", [] { write_control({.rotation = 30, .headings = {60}}); }},
        {"in a list of bodies",
         [] {
             write_list("ONE.GDF", {{.file = "BOX.GDF"}});
             write_file("fnames.zeb", "ONE.GDF\nBOX.POT\n");
         }},
        {"ISOLVE -1", [] { change("config.zeb", "ISOLVE=1", "ISOLVE=-1"); }},
        {"ISOLVE 0", [] { change("config.zeb", "ISOLVE=1", "ISOLVE=0"); }},
        {"ISOLVE 2", [] { change("config.zeb", "ISOLVE=1", "ISOLVE=2"); }},
        {"MAXSCR 2", [] { change("config.zeb", "100", "2"); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        restore();
        c.change();
        run();
        ASSERT_TRUE(completed()) << file_text("gadro.log");
        const std::vector<cplx> same = Forces("BOX.p2f").all();
        for (std::size_t i = 0; i < box.size(); ++i) EXPECT_LT(std::abs(same[i] - box[i]), 1e-4 * largest) << i;
    }
}

/// What flows through the hull is what the mode moves, and on the lid nothing is asked for.
TEST_F(Gadro, SourcesMoveTheWaterWithTheHull) {
    for (const int irr : {0, 2, 3}) {
        SCOPED_TRACE(irr);
        restore();
        write_control({.irr = irr, .ilog = 1});
        const Forces f = solve();
        int hull_panels = 0;
        for (std::size_t i = 0; i < f.model.panels.size(); ++i) {
            // Panels of the lid come with those of the hull and are told apart by their flag.
            if (is_lid(f.model.surface_flags, i)) continue;
            ++hull_panels;
            const Vec3 n = f.model.panels[i].normal();
            for (int s = 0; s < f.model.plan.solutions(); ++s) {
                cplx flow;
                // The velocities have three columns for each solution, one for each axis, so
                // solution s starts at 3 * s.
                for (int c = 0; c < 3; ++c) flow += n[c] * f.periods[0].radiation.velocity(std::int64_t(i), 3 * s + c);
                const real mode = f.model.normals(f.model.plan.mode[s], std::int64_t(i));
                EXPECT_LT(std::abs(flow - mode), 1e-4) << "panel " << i << ", solution " << s;
            }
        }
        // The count makes sure that the loop has checked the whole hull and hasn't passed over
        // panels with a wrong flag.
        EXPECT_EQ(hull_panels, 3);
        EXPECT_EQ(f.model.bodies[0].hull_panels, 3);
    }
}

namespace {

/// A quarter of a box that reaches from z = `top` - `size`[2] to `top`, as four by four panels on each face.
std::vector<PanelVertices> quarter_box(const Vec3& size, real top, bool tank) {
    // Length and width are halved because the quarter ends at the planes of symmetry; the height
    // is kept. Each face spans its corner and two edges.
    const Vec3 x{{size[0] / 2, 0, 0}}, y{{0, size[1] / 2, 0}}, z{{0, 0, size[2]}}, low{{0, 0, top - size[2]}};
    struct Face {
        Vec3 corner, u, v;  // v x u points out of the box
    };
    std::vector<Face> faces = {{low + x, z, y}, {low + y, x, z}, {low, x, y}};
    // A hull is open at the waterline, with 3 faces and 48 panels. A tank is closed by a top and
    // has 64, which is why 64 below names the last panel of the quarter.
    if (tank) faces.push_back({low + z, y, x});
    std::vector<PanelVertices> panels;
    for (const Face& face : faces)
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 4; ++j) {
                // Gives a corner of panel i, j, as a fraction of the two edges of the face.
                const auto at = [&](int a, int b) {
                    return face.corner + real(i + a) / 4 * face.u + real(j + b) / 4 * face.v;
                };
                panels.push_back({at(0, 0), at(1, 0), at(1, 1), at(0, 1)});
                if (!tank) std::ranges::reverse(panels.back());  // here the water is outside
            }
    return panels;
}

}  // namespace

/// Along each axis the liquid goes with the tank, however few panels it has and wherever it stands.
TEST_F(Gadro, SolvesAFilledTank) {
    const std::vector<PanelVertices> quarter = quarter_box({{2, 1.4f, 0.8f}}, -0.05f, true);
    std::vector<PanelVertices> whole = quarter, aside;
    int isx = 1, isy = 1;
    // Reflects the quarter across both planes into the whole tank, 256 panels, and clears the two
    // indices.
    REFPAN(whole, 0, isx, isy);
    aside = whole;
    // A shift by half the width puts one wall of the tank into the plane y = 0. The tank then lies
    // wholly on one side of it, and the plane doesn't cut it.
    for (PanelVertices& panel : aside)
        for (Vec3& vertex : panel) vertex[1] += 0.7f;

    const auto solve_tank = [](const std::vector<PanelVertices>& panels, int x, int y, int reference,
                               const Vec3& position = {}, real rotation = 0) {
        restore();
        write_geometry("TANK.GDF", x, y, panels);
        write_file("fnames.zeb", "TANK.GDF\nBOX.POT\n");
        write_file("config.zeb", "ISOLVE=1\nMAXSCR=300\n");
        // For a tank, IRR is 10 plus the number of the panel at which the potential is set to 0.
        // In a closed vessel the potential is fixed but for a constant, so some panel has to be
        // named. Forces must not depend on which.
        write_control({.isor = 0, .irr = 10 + reference, .position = position, .rotation = rotation, .idiff = -1});
        run();
        EXPECT_TRUE(completed()) << file_text("gadro.log");
        return Forces("BOX.p2f");
    };
    // The same tank by its quarter with the first and the last panel named, as a whole, as a
    // quarter moved and turned, and as a whole beside the plane.
    const Forces tanks[] = {solve_tank(quarter, 1, 1, 1), solve_tank(quarter, 1, 1, 64), solve_tank(whole, 0, 0, 100),
                            solve_tank(quarter, 1, 1, 30, {{3, 1, 0}}, 30), solve_tank(aside, 0, 0, 100)};
    for (const Forces& tank : tanks)
        for (int i = 0; i < 3; ++i) {
            // The liquid can't escape, so along an axis its added mass is the mass of the filling,
            // 2 * 1.4 * 0.8 = 2.24. It makes no waves on the sea outside, and the damping is
            // exactly 0.
            EXPECT_NEAR(tank.radiation(i, i).real(), 2 * 1.4 * 0.8, 1e-5) << &tank - tanks;
            EXPECT_EQ(tank.radiation(i, i).imag(), 0);
        }

    // Aside by 0.7 it has its mass times 0.49 more inertia in yaw. The potential is 0 at the panel that was named.
    const Forces& alone = tanks[4];
    EXPECT_NEAR(alone.radiation(5, 5).real(), tanks[2].radiation(5, 5).real() + 0.49 * (2 * 1.4 * 0.8), 1e-5);
    // Panel 100 of the control file is row 99 here.
    for (int s = 0; s < 6; ++s) EXPECT_EQ(alone.periods[0].radiation.potential(99, s), cplx());

    // With its image across a plane that doesn't cut it a tank has the potentials that it has alone.
    const Forces both = solve_tank(aside, 0, 1, 100);
    EXPECT_EQ(both.model.plan.images.size(), 2u) << "for points in the other tank";
    for (int mode = 0; mode < 6; ++mode) {
        // The two runs have different symmetry and may solve the modes in a different order, so
        // the column is looked up by mode in the plan of each.
        const auto potential = [mode](const Forces& f) {
            return f.periods[0].radiation.potential.col(f.model.plan.solution[mode]);
        };
        for (std::size_t i = 0; i < aside.size(); ++i)
            EXPECT_LT(std::abs(potential(both)[i] - potential(alone)[i]), 1e-5) << mode << ' ' << i;
    }

    // A tank needs the direct solver. Other choices are refused with a message, and no potential
    // file is left.
    write_file("config.zeb", "ISOLVE=0\n");
    run();
    EXPECT_TRUE(told(" Fully filled tank exists, ISOLVE=1 is expected! "));
    EXPECT_FALSE(fs::exists("BOX.p2f"));
}

/// Without a lid the damping of this box is below 0 near its irregular frequency.
TEST_F(Gadro, RemovesIrregularFrequencies) {
    struct Case {
        int isor, irr, iquad;
    };
    constexpr std::array fine = {0.0098, 0.0126, 0.0158};  // where the values go as hull and lid are refined
    for (const Case& c : {Case{0, 2, 0}, {1, 2, 0}, {0, 3, 0}, {1, 3, 0}, {1, 3, 1}}) {
        SCOPED_TRACE("ISOR " + std::to_string(c.isor) + " IRR " + std::to_string(c.irr));
        restore();
        write_geometry("BOX.GDF", 1, 1, quarter_box({{2, 2, 1}}, 0, false));
        write_control({.isor = c.isor, .irr = c.irr, .iquad = c.iquad, .ilog = 1, .periods = {1.30f, 1.33f, 1.36f}});
        const Forces f = solve();
        for (std::size_t period = 0; period < 3; ++period)
            EXPECT_NEAR(-f.radiation(2, 2, period).imag(), fine[period], 0.0007);
        // The lid covers the waterplane but is no part of the hull: heave stiffness must stay the
        // waterplane area, 2 * 2 = 4, and the volume along z, 2 * 2 * 1 = 4, must not change with
        // it either.
        EXPECT_NEAR(f.model.restoring(2, 2), 4, 1e-5);
        EXPECT_NEAR(f.model.bodies[0].volume[2], 4, 1e-5);
    }
}

/// A hull that narrows and rises towards its ends has its first irregular period at 1.44 s. In longer waves a lid
/// changes nothing; there it takes away the damping below 0.
TEST_F(Gadro, LidOnlyRemovesIrregularFrequencies) {
    std::vector<PanelVertices> hull = quarter_box({{4, 2, 1}}, 0, false);
    for (PanelVertices& panel : hull) {
        // Width and draught shrink with the distance from the middle: at the end, x = 2, the width
        // is 1 - 0.08 * 4 = 0.68 of the full one and the draught 0.996. The waterline stays at z =
        // 0, as the heights are multiplied.
        for (Vec3& v : panel) v = {{v[0], v[1] * (1 - 0.08f * v[0] * v[0]), v[2] * (1 - 0.002f * v[0])}};
        std::ranges::rotate(panel,
                            panel.begin() + 1);  // on the side the first axis of a panel then leads along the hull
    }
    const auto solve_with = [&](int isor, int irr) {
        restore();
        write_geometry("BOX.GDF", 1, 1, hull);
        // ILOG follows IRR, because the input is refused when IRR is above 0 and ILOG isn't 1.
        write_control({.isor = isor, .irr = irr, .ilog = irr > 0, .periods = {3, 2.5f, 2, 1.46f, 1.44f, 1.42f}});
        return solve();
    };
    const auto damping = [](const Forces& f, std::size_t period) { return -f.radiation(2, 2, period).imag(); };
    const Forces bare = solve_with(0, 0);
    // Period 4 of the list is 1.44 s. If the bare hull showed no damping below 0 here, the
    // comparison with the lid further down would prove nothing.
    EXPECT_LT(damping(bare, 4), 0);
    for (const int isor : {0, 1}) {
        SCOPED_TRACE(isor);
        const Forces covered = solve_with(isor, 3);
        // The first three periods, 3, 2.5 and 2 s, are well away from the irregular one, so hull
        // and covered hull must agree within one percent.
        for (std::size_t period = 0; period < 3; ++period) {
            SCOPED_TRACE(period);
            EXPECT_NEAR(damping(covered, period) / damping(bare, period), 1, 0.01);
            for (const int mode : {0, 2})
                EXPECT_NEAR(std::abs(covered.excitation(mode, period) / bare.excitation(mode, period)), 1, 0.01);
        }
        // With the lid the damping runs smoothly through 1.44 s: it lies midway between its
        // neighbours at 1.46 and 1.42 s, without the dip of the bare hull.
        EXPECT_NEAR(damping(covered, 4), (damping(covered, 3) + damping(covered, 5)) / 2, 0.001);
    }
}

TEST_F(Gadro, TakesExtraModesInTwoRuns) {
    add("config.zeb", "NEWMDS=1\n");
    // As long as BOX.mod is missing, the program writes BOX.pre for whoever makes it and ends in
    // good order, but without potentials.
    run();
    EXPECT_TRUE(told(" BOX.mod is missing: make it from BOX.pre as src/gadro/extra_modes.h tells"));
    EXPECT_TRUE(file_text("gadro.log").ends_with("\n  GADRO run 1 completed -- now run VORKEL\n"));
    EXPECT_FALSE(fs::exists("BOX.p2f"));
    const std::string pre = file_text("BOX.pre");
    // Two lines of heading and two for each of the 3 panels. The second line holds ISX, ISY,
    // panels and modes, where 7 includes the extra one; the next begins with the centre of the
    // first wall, 1, 0.5, -0.5, and its area 1.
    EXPECT_EQ(std::ranges::count(pre, '\n'), 8);
    EXPECT_NE(pre.find("\n       1       1       3       7\n 1.000000E+00 5.000000E-01-5.000000E-01 1.000000E+00"),
              pre.npos)
        << pre;

    // After two lines of text come ISX, ISY and panels, the number of extra modes, the mode whose
    // symmetry the new one shares, and its normal velocity on each panel. The velocity is 1 on the
    // bottom and 0 on the walls, which is heave again, so its solution can be compared with a
    // known one.
    std::string mod = "Heave once more\nSecond header line\n1 1 3\n1\n3\n0.\n0.\n1.\n";
    // The last column of the restoring matrix belongs to the extra mode. Each row gets its own
    // number there, so that a row or column in the wrong place would be noticed.
    for (int line = 1; line <= 7; ++line) mod += "0. 0. 0. 0. 0. 0. " + std::to_string(line) + ".\n";
    // A value left out between commas is accepted in the matrix and reads as 0, which the check of
    // row 5 below expects.
    mod.replace(mod.find("5.\n"), 2, ",,");  // left out
    write_file("BOX.mod", mod);
    const Forces f = solve();
    // The copy of heave shares a part with heave and has the same right-hand side, so the
    // potentials must agree to the last bit.
    for (const PeriodSolutions& solutions : f.periods)
        EXPECT_TRUE(std::ranges::equal(solutions.radiation.potential.col(f.model.plan.solution[2]),
                                       solutions.radiation.potential.col(f.model.plan.solution[6])));
    for (int i = 0; i < 7; ++i) EXPECT_EQ(f.model.restoring(i, 6), i == 4 ? 0 : i + 1);
    EXPECT_EQ(f.model.restoring(2, 2), 4);

    // Each fault is one replaced piece: a plane that the geometry doesn't have, more extra modes
    // than NEWMDS gives, a symmetry mode beyond the six of a rigid body, and a last matrix line
    // that is one value short.
    const struct {
        const char *old_text, *new_text, *message;
    } faults[] = {{"1 1 3", "1 0 3", "Inconsistent integers in MOD and GDF files "},
                  {"3\n1\n", "3\n2\n", "Error reading MOD file, NEWMDS line "},
                  {"1\n3\n", "1\n7\n", "Error reading MOD file, ISYM line "},
                  {" 7.\n", "\n", "Error reading MOD file, matrix C, line =7"}};
    for (const auto& fault : faults) {
        write_file("BOX.mod", mod);
        change("BOX.mod", fault.old_text, fault.new_text);
        run();
        EXPECT_TRUE(told(fault.message)) << file_text("gadro.log");
        EXPECT_FALSE(fs::exists("BOX.p2f"));
    }
}

/// The second of two bodies has an extra mode: all that belongs to it stands behind the modes of the first.
TEST_F(Gadro, TakesExtraModesOfTheSecondBody) {
    write_list("TWO.GDF", {{.file = "BOX.GDF"}, {.file = "BOX.GDF", .position = {{5, 0, 0}}, .rotation = 90}});
    write_file("fnames.zeb", "TWO.GDF\nBOX.POT\n");
    add("config.zeb", "NEWMDS(2)=1\n");
    run();
    EXPECT_TRUE(told(" PRE file completed for body NBDY=2\n"));
    // A body of a list is written as a whole, so there are two lines for each of its 12 panels.
    EXPECT_EQ(std::ranges::count(file_text("BOX_2.pre"), '\n'), 2 + 2 * 12);

    // The bottom is the third panel of each quarter.
    std::string mod = "Heave once more\nSecond header line\n0 0 12\n1\n3\n";
    for (int i = 0; i < 12; ++i) mod += i % 3 == 2 ? "1.\n" : "0.\n";
    for (int line = 1; line <= 7; ++line) mod += "0. 0. 0. 0. 0. 0. 5.\n";
    write_file("BOX_2.mod", mod);
    run();
    ASSERT_TRUE(completed()) << file_text("gadro.log");
    const Forces f("BOX.p2f");
    // Six modes for each body and the extra one: mode 8, counted from 0, is heave of the second
    // body, and mode 12 is its copy.
    ASSERT_EQ(f.model.modes(), 13);
    for (int i = 0; i < 13; ++i) EXPECT_LT(std::abs(f.radiation(i, 8) - f.radiation(i, 12)), 1e-5) << i;
    EXPECT_NEAR(f.model.restoring(8, 8), 4, 1e-5);
    // The matrix of the file covers the modes of its own body. Its last column is 5 in every row,
    // but the modes of the first body must get no share in it, as the next line checks with mode
    // 5.
    EXPECT_EQ(f.model.restoring(12, 12), 5);
    EXPECT_EQ(f.model.restoring(5, 12), 0);
}

/// A slowly moving box in waves. Sources and potentials on the hull give the same on the free surface, the changes with
/// the wave number are those between two periods, and what the velocity adds to the radiation forces has no work in it.
TEST_F(Gadro, SolvesASlowlyMovingHull) {
    for (const real depth : {-1, 3}) {
        SCOPED_TRACE(depth);
        restore();
        write_geometry("BOX.GDF", 1, 1, quarter_box({{3, 2, 1}}, 0, false));
        write_file("config.zeb", "ISOLVE=1\nMAXSCR=100\nIWADD=1\n");
        write_file("fnames.zeb", "BOX.GDF\nBOX.POT\nBOX.FRC\nBOX.PT2\nBOX.FDF\n");
        // The two periods are close together, so that differences between them can stand for
        // derivatives with respect to the wave number.
        write_control({.depth = depth, .ilog = 1, .idiag = 1, .periods = {2.6f, 2.62f}});
        const OneCore only;  // one process for both periods
        const Forces f = solve();
        const PeriodSolutions& solutions = f.periods[0];
        // Compares two matrices by their largest difference, relative to the largest value of the
        // first. Small entries thus aren't asked for more precision than the panels give.
        const auto expect_same = [](const Matrix<cplx>& a, const Matrix<cplx>& b, double tolerance) {
            double most = 0, apart = 0;
            for (std::size_t i = 0; i < a.values().size(); ++i) {
                most = std::max(most, double(std::abs(a.values()[i])));
                keep_worst(apart, double(std::abs(a.values()[i] - b.values()[i])));
            }
            EXPECT_LT(apart, tolerance * most);
        };
        // The potential on the free surface is computed from the sources and again from the
        // potentials on the hull. On panels this coarse the two agree within a tenth.
        for (const SurfaceSolutions* on : {&solutions.drift.radiation_surface, &solutions.drift.diffraction_surface})
            expect_same(on->from_potentials, on->potential, 0.1);
        expect_same(solutions.diffraction.source, f.periods[1].diffraction.source, 0.03);
        expect_same(solutions.drift.turned.source, f.periods[1].drift.turned.source, 0.03);

        const SymmetryPlan& plan = f.model.plan;
        const real K = f.model.waves[0].K, step = f.model.waves[1].K - K;
        for (const SymmetryPart& part : plan.parts)
            for (const int i : part.modes)
                for (const int j : part.modes) {
                    // Force on mode i from the stored derivative of the potential for mode j.
                    const auto slope = [&](std::size_t p) {
                        return f.integral(i, f.periods[p].drift.radiation.K.col(plan.solution[j]));
                    };
                    const cplx change = (f.radiation(i, j, 1) - f.radiation(i, j, 0)) / step;
                    // The mean of the slopes at both ends, times the step, is the trapezoidal rule
                    // for the change between the periods; its error falls with the square of the
                    // step, while a slope at one end alone would be off in the first order.
                    EXPECT_LT(std::abs(0.5f * (slope(0) + slope(1)) - change), 0.01) << i << j << change;
                }

        const DriftPartners partners = WDDSYM(plan);
        // The three velocities are along x, along y and the turning one. The counter v moves along
        // with the partners, because it selects the matching columns of the velocities and
        // solutions.
        for (int v = 0; const PartnerParts* partner : {&partners.x, &partners.y, &partners.xy}) {
            const auto force = [&](int i, int j) {
                std::vector<cplx> phi;
                for (std::size_t p = 0; p < f.model.panels.size(); ++p) {
                    const auto row = std::int64_t(p);
                    const int s = plan.solution[j];
                    cplx carried;
                    // The velocity of the steady flow at the panel times the gradient of the
                    // radiation potential, axis by axis.
                    for (int x = 0; x < 3; ++x)
                        carried +=
                            f.model.drift.hull_velocity(row, 3 * v + x) * solutions.radiation.velocity(row, 3 * s + x);
                    // Both terms make up the pressure that the motion adds. The factor of the
                    // carried term holds 1 / K for the two straight velocities, but 1 for the
                    // turning one.
                    phi.push_back(solutions.drift.radiation.moving[v](row, s) -
                                  cplx(0, 1) / (v == 2 ? 1 : K) * carried);
                }
                return f.integral(i, phi);
            };
            double most = 0, apart = 0;
            // A velocity changes the symmetry of what it acts on, so a mode has a force from the
            // modes of the partner part and not from those of its own.
            for (std::size_t k = 0; k < plan.parts.size(); ++k)
                for (const int i : plan.parts[k].modes)
                    for (const int j : plan.parts[partner->part[k]].modes) {
                        most = std::max(most, double(std::abs(force(i, j))));
                        // Without work the forces are antisymmetric: what j does to i is the
                        // opposite of what i does to j, so their sum must vanish next to the
                        // largest force.
                        keep_worst(apart, double(std::abs(force(i, j) + force(j, i))));
                    }
            EXPECT_LT(apart, 0.1 * most) << "velocity " << v;
            ++v;
        }
    }
}

TEST_F(Gadro, LeavesNoPotentialsAfterAnError) {
    const std::string last_panel = "0. 0. -1.  0. 1. -1.  1. 1. -1.  1. 0. -1.\n";
    // The faults come up at different stages: while the files are read, when the panels are
    // computed and when the waves are solved. In the last case the first period, 2 s, is an
    // ordinary one and the second, 1E5 s at depth 1, isn't, so a solution for one period doesn't
    // save the file.
    const struct {
        std::string file, old_text, new_text, message;
    } cases[] = {
        {"BOX.GDF", last_panel, "", "Error reading GDF file, vertices XVER of panel N=3"},
        {"BOX.GDF", last_panel, last_panel + last_panel, "Error:  Extra data at end of geometric data file"},
        {"BOX.GDF", "0. 1. 0.", "0. 1. .01", "Error in GDF file: vertex above free surface for panel N=2"},
        {"BOX.GDF", "0. 1. -1.  0. 1. 0.", "0. 1. 0. 0. 1. -1.",
         " Error: two sides intersect on panel I=2\n\n\n Error computing geometric quantities for body N=1"},
        {"BOX.POT", "4.\n1\n30.\n", "", "Error reading POT file, array of periods PER"},
        {"BOX.POT", "0\n1\n0\n", "0\n1\n1\n", "Set ILOG = 1, when IRR > 0"},
        {"BOX.POT", "1 1\n", "-1 -1\n", "Error return: both IRAD=-1 and IDIFF=-1"},
        {"BOX.POT", "-1. 0. 0. 0. 0.\n0 0 0\n1 1\n1 1 1 1 1 1\n2\n2. 4.",
         "1. 0. 0. 0. 0.\n0 0 0\n1 1\n1 1 1 1 1 1\n2\n2. 1E5", "Error return in HGRN98: depth HBOT is illegal "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        restore();
        // An old file is laid out first, so that its absence afterwards shows a removal and not
        // just that nothing was written.
        write_file("BOX.p2f", "of an earlier run");
        change(c.file, c.old_text, c.new_text);
        run();
        EXPECT_TRUE(told(c.message)) << file_text("gadro.log");
        EXPECT_FALSE(completed());
        EXPECT_FALSE(fs::exists("BOX.p2f"));
    }

    // Each case breaks one condition for the run with IWADD = 1, while the rest of the input would
    // do.
    const struct {
        std::string file, old_text, new_text, message;
    } drift[] = {
        {"BOX.POT", "-1. 0. 0. 0. 0.", "-1. 0. 0. 0. 10.", "XBODY must be 0.0 when IWADD=1"},
        {"BOX.POT", "1 1\n", "1 0\n", "IDIFF must be -1 or 1 when IWADD=1"},
        {"BOX.POT", "0\n1\n0\n", "0\n0\n0\n", "ISOR must be 1 when IWADD=1"},
        {"BOX.POT", "2. 4.", "0. 4.", "Do not use IWADD=1 option for zero or infinite periods"},
        {"config.zeb", "ISOLVE=1", "ISOLVE=2", "ISOLVE must be 0 or 1 when IWADD=1"},
        {"config.zeb", "100", "2", " MAXSCR too small for direct solution:"},
        {"config.zeb", "100", "100\nNEWMDS=1", "Value of NEWMDS is not possible when IWADD=1"},
        {"BOX.GDF", "1 1\n", "1 0\n", "More than one intersection with free surface, Unable to create FDF file"},
        {"fnames.zeb", "BOX.FDF", "NONE.FDF", "Unable to read NPF and NTCL "},
    };
    for (const auto& c : drift) {
        SCOPED_TRACE(c.message);
        restore();
        add("config.zeb", "IWADD=1\n");
        // The names have to be written before the change, since the last case edits this very file
        // to name NONE.FDF instead.
        write_file("fnames.zeb", "BOX.GDF\nBOX.POT\nBOX.FRC\nBOX.PT2\nBOX.FDF\n");
        write_file("NONE.FDF", "No panels\n5.\n0 1\n0\n");
        change(c.file, c.old_text, c.new_text);
        run();
        EXPECT_TRUE(told(c.message)) << file_text("gadro.log");
        EXPECT_FALSE(fs::exists("BOX.p2f"));
    }

    restore();
    // The names are then asked for, and the input of the program is /dev/null, so the question
    // meets the end of the input.
    fs::remove("fnames.zeb");
    run();
    EXPECT_TRUE(told("No more input while a file name was asked for")) << file_text("gadro.log");
}

namespace {

/// What a run has left, with neither dates nor times. The files go, so that the next run starts as this one did.
std::map<std::string, std::string> take_results() {
    std::map<std::string, std::string> files;
    for (const char* name : {"BOX.p2f", "GADRO.MLG", "gadro.log"}) {
        files[name] = without_times(file_text(name));
        fs::remove(name);
    }
    return files;
}

}  // namespace

TEST_F(Gadro, LeavesTheSameFilesOnAllCoresAsOnOne) {
    // One body in a quarter, two bodies without symmetry and a filled tank take different ways
    // through the solver.
    write_list("TWO.GDF", {{.file = "BOX.GDF"}, {.file = "BOX.GDF", .position = {{5, 0, 0}}, .rotation = 90}});
    write_geometry("TANK.GDF", 1, 1, quarter_box({{2, 1.4f, 0.8f}}, -0.05f, true));
    const struct {
        const char* geometry;
        BoxControl control;
    } cases[] = {{"BOX.GDF", {}}, {"TWO.GDF", {.depth = 2}}, {"TANK.GDF", {.isor = 0, .irr = 11}}};
    for (auto [geometry, control] : cases) {
        SCOPED_TRACE(geometry);
        // Seven periods give several processes something to share. The control is a copy of the
        // one in the table, so it may be changed.
        control.periods = {1, 1.5f, 2, 3, 4, 5, 6};
        write_control(control);
        write_file("fnames.zeb", geometry + std::string("\nBOX.POT\n"));
        run();
        EXPECT_TRUE(completed()) << file_text("gadro.log");
        const auto all = take_results();
        // It lives to the end of this round, so the next geometry starts on all cores again.
        const OneCore only;
        run();
        // Compared as a truth value, since a mismatch would otherwise print the whole binary file.
        for (const auto& [name, text] : take_results()) EXPECT_TRUE(all.at(name) == text) << name;
    }
}

TEST_F(Gadro, TakesNoMoreFilesThanItMay) {
    write_control({.periods = {1, 1.5f, 2, 3, 4, 5, 6, 7}});
    run("ulimit -n 32; ");  // as with a thousand files on hundreds of cores
    EXPECT_TRUE(completed()) << file_text("gadro.log");
}

TEST_F(Gadro, ReportsAFullDisk) {
    const OneCore only;  // a process that solves both periods for another may fill its own file first
    // The smaller limit is 2048 bytes and the larger 4096, so writing fails at different places.
    // The limit holds for each file that the program writes, so the log must stay below it to
    // carry the message.
    for (const char* blocks : {"4", "8"}) {  // of 512 bytes
        SCOPED_TRACE(blocks);
        run(std::string("ulimit -f ") + blocks + "; ");
        // A process that passes the limit gets a signal that ends it by default. The message can
        // therefore appear only if the program carries on and sees the failed write.
        EXPECT_TRUE(told("Unable to write the potential file, which has been removed")) << file_text("gadro.log");
        EXPECT_FALSE(completed());
        EXPECT_FALSE(fs::exists("BOX.p2f"));
    }
}
