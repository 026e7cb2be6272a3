// The second order of two waves that meet, by gadro and vizuv, against what is known of simple hulls; and its input.
#include <cstdlib>
#include <map>

#include "core/files/free_surface_file.h"
#include "core/incident_wave.h"
#include "core/run_log.h"
#include "support/example.h"
#include "support/one_core.h"
#include "support/places.h"
#include "vizuv/hull_files.h"
#include "vizuv/secondorder/forced_wave.h"
#include "vizuv/secondorder/pairs.h"

namespace {

using vizuv::HeadingPair, vizuv::PairKind;
using enum core::ForceOption;

/// The free surface around a quarter of a hull, or all four: panels between these radii, from the waterline on, and
/// rings behind them.
void write_surface(const Numbers& radii, int around, int annuli, int quarters = 1) {
    // A quarter has `around` steps, so with 16 of them i = 16 stands at 90 degrees, and i = 64
    // closes the full circle when all four quarters are asked for.
    const auto vertex = [&](int i, std::size_t k) {
        const double angle = i * std::numbers::pi / (2 * around);
        return Vec3{{real(radii[k] * std::cos(angle)), real(radii[k] * std::sin(angle)), 0}};
    };
    // Panels follow each other ring by ring from the hull outwards. Neighbouring rings share their
    // radii and neighbouring panels their angles, so no gap opens between them.
    std::vector<core::PanelVertices> panels;
    for (std::size_t k = 0; k + 1 < radii.size(); ++k)
        for (int i = 0; i < quarters * around; ++i)
            panels.push_back({vertex(i, k), vertex(i, k + 1), vertex(i + 1, k + 1), vertex(i + 1, k)});
    const core::SurfaceHead head{.title = "surface",
                                 .radius = real(radii.back()),
                                 .segments = quarters * around,
                                 .annuli = {annuli, 1, quarters == 1 ? 4 : 6, 4}};
    fill("H.FDF", [&](records::File& file) { core::write_free_surface(file, head, panels); });
}

/// The same around a hull of radius 1, out to radius 3.
void write_surface(int annuli = 3) {
    Numbers radii;
    // The cosine crowds the rings at the waterline: the first is about 0.01 wide and the last
    // about 0.2, while the ends fall on 1 and 3. The 16 steps around match the finer hulls of the
    // tests below.
    for (int k = 0; k <= 16; ++k) radii.push_back(1 + 2 * (1 - std::cos(k * std::numbers::pi / 32)));
    write_surface(radii, 16, annuli);
}

/// Radius and height of a hemisphere, `down` from 0 at the waterline to 1.
std::pair<double, double> hemisphere(double down) {
    const double latitude = down * std::numbers::pi / 2;
    return {std::cos(latitude), -std::sin(latitude)};
}

/// A quarter of a hull of revolution, radius 1 at the waterline, in these waves.
struct Case {
    std::vector<Face> hull;
    // A negative depth stands for water without a bottom, where the wave number is the squared
    // frequency over gravity.
    double depth = -1;
    Numbers periods, headings;
    OptionValues options;
    double gravity_centre = 0, gyration = 1;
    std::vector<Vec3d> points{};
    double origin = 0;  ///< height of the body origin, which the hull is described about
    double length = 1;  ///< of the panel file; pressures grow with it
};

// All files go to the current directory under fixed names, so a test needs its ScratchDirectory
// first. A test that wants another version of a file writes it after this call, which would
// overwrite it.
void write_case(const Case& c) {
    std::vector<Face> hull = c.hull;
    // The panel file is relative to the body origin, and the position in the potential file lifts
    // it back. With an origin at 0.6, a waterline vertex at height 0 is written as -0.6.
    for (Face& face : hull)
        for (Vec3d& vertex : face) vertex[2] -= c.origin;
    write_geometry("H.GDF", 1, 1, hull, real(c.length));
    const auto reals = [](const Numbers& values) { return std::vector<real>(values.begin(), values.end()); };
    write_control("H.POT", {.title = "waves",
                            .i2nd = 1,
                            .isor = 1,
                            .depth = real(c.depth),
                            .position = {{0, 0, real(c.origin)}},
                            .irad = 1,
                            .idiff = 1,
                            .periods = reals(c.periods),
                            .headings = reals(c.headings)});
    std::vector<Vec3> points;
    for (const Vec3d& point : c.points) points.push_back(as<real>(point));
    write_forces("H.FRC", c.options, {even_body(real(c.gravity_centre), real(c.gyration))}, points);
    // The lines after the title are the indices for radiation and diffraction, the six modes, and
    // the choice of sums and differences, where 2 asks for all pairs and 1 for a list that
    // follows.
    write_file("H.PT2", "All pairs\n1 1\n6*1\n2 2\n");
    write_file("fnames.zeb", "H.GDF\nH.POT\nH.FRC\nH.PT2\nH.FDF\n");
    write_file("config.zeb", "ISOLVE=1\n");
}

// The first program leaves the potentials that the second one reads, so the order is fixed. Input
// comes from the null device, so that a program asking for a file name meets the end of input and
// does not wait. Tests that prescribe motions pass an empty argument in place of the default.
void run_programs(const std::string& arguments = "/KORVA=0") {
    EXPECT_EQ(std::system((programs + "/gadro </dev/null >/dev/null").c_str()), 0);
    EXPECT_EQ(std::system((programs + "/vizuv </dev/null >/dev/null " + arguments).c_str()), 0);
    EXPECT_TRUE(file_text("vizuv.log").ends_with("\n  Completion of RIZEV module \n")) << file_text("vizuv.log");
}

/// The same motions in all waves: a line for each solution, in the order of the potential file.
void write_motions(const Numbers& periods, const Numbers& headings, const std::map<int, cplxd>& by_mode,
                   const std::vector<int>& order = {3, 1, 5, 6, 2, 4}) {
    // The place in `order` is what gets written, not the mode. In the default order surge comes
    // second, so {{1, 0.5}} puts 0.5 on the line numbered 2, and a mode missing from the map gets
    // zero.
    std::ostringstream text;
    text << periods.size() << ' ' << headings.size() << " 1\n";
    for (const double period : periods)
        for (const double heading : headings)
            for (std::size_t place = 0; place < order.size(); ++place) {
                const auto found = by_mode.find(order[place]);
                const cplxd moved = found == by_mode.end() ? 0 : found->second;
                text << period << ' ' << heading << ' ' << place + 1 << " 0 0 " << moved.real() << ' ' << moved.imag()
                     << '\n';
            }
    write_file("HOLTA_5S.RAO", text.str());
}

/// What a pair of waves exerts: two periods, the heading of the second wave, the mode.
struct Force {
    // The first wave has no field for its heading, because expect_forces looks it up at 0 degrees.
    double first, second, heading;
    PairKind kind;
    int mode;
    cplxd value;
};

void expect_forces(const std::string& extension, const std::vector<Force>& forces, double tolerance) {
    // Both files are read even if the list needs only one kind, so a run has to ask for sums and
    // differences alike.
    const std::vector<Result> sums = results("H." + extension + "s"), differences = results("H." + extension + "d");
    // The distance is taken in the complex plane, so an error in phase counts as much as one in
    // amplitude.
    for (const Force& f : forces)
        EXPECT_LT(std::abs(at(f.kind == PairKind::sum ? sums : differences,
                              {f.first, f.second, 0, f.heading, double(f.mode)}) -
                           f.value),
                  tolerance)
            << extension << ' ' << f.second << ' ' << f.heading << ' ' << int(f.kind) << ' ' << f.mode;
}

constexpr PairKind sum = PairKind::sum, difference = PairKind::difference;

// Bottom-mounted, in water as deep as its radius: the flow around it is known in closed form, and with it the exact
// surge force of every pair of waves.
TEST(SecondOrder, OfACylinder) {
    const ScratchDirectory here;
    // The programs print four decimals, so 4.17406 comes back as 4.1741. The constants below are
    // these rounded periods, by which the results are looked up.
    const Numbers periods{2.29910, 4.17406}, headings{0, 60};
    constexpr double a = 2.2991, b = 4.1741;
    // The first set belongs to the cylinder held fast and the second to the one that slides, so
    // `sliding` serves as the index. `quadratic` holds the part from products of first-order
    // quantities, and `whole` adds that of the second-order potential.
    const std::vector<Force> quadratic[] = {{{a, a, 0, sum, 1, {-0.9159, 0.6689}},
                                             {a, b, 0, sum, 1, {-0.3436, 0.5357}},
                                             {a, b, 0, difference, 1, {0.8174, -0.0334}},
                                             {a, b, 60, sum, 1, {0.0336, 0.9845}},
                                             {a, b, 60, difference, 1, {0.5473, 0.1812}}},
                                            {{a, a, 0, sum, 1, {-0.3383, 0.8136}},
                                             {a, b, 0, sum, 1, {0.0046, 0.4342}},
                                             {a, b, 0, difference, 1, {1.3037, -0.2542}},
                                             {a, b, 60, sum, 1, {0.4120, 0.7622}},
                                             {a, b, 60, difference, 1, {0.9072, 0.0267}}}},
                             whole[] = {{{a, a, 0, sum, 1, {-0.0266, 1.8462}},
                                         {a, b, 0, sum, 1, {0.9444, 4.6575}},
                                         {a, b, 0, difference, 1, {0.1940, -4.7879}},
                                         {a, b, 60, sum, 1, {0.6828, 1.9154}},
                                         {a, b, 60, difference, 1, {0.4228, -0.2979}}},
                                        {{a, a, 0, sum, 1, {0.4242, 1.7317}},
                                         {a, b, 0, sum, 1, {1.3999, 4.3728}},
                                         {a, b, 0, difference, 1, {0.7776, -4.8792}},
                                         {a, b, 60, sum, 1, {1.0883, 1.6131}},
                                         {a, b, 60, difference, 1, {0.9378, -0.3444}}}};
    const std::vector<Face> hull = quarter_of_revolution(16, 16, [](double down) { return std::pair(1., -down); });
    write_surface(4);  // more points than are summed at a time
    for (const int sliding : {0, 1}) {
        SCOPED_TRACE(sliding);
        write_case({.hull = hull,
                    .depth = 1,
                    .periods = periods,
                    .headings = headings,
                    .options = {{motion, sliding},
                                {pressure_drift, 2},
                                {quadratic_force, 1},
                                {indirect_force, 1},
                                {direct_force, 1}}});
        // Surge is prescribed here and not solved for, since the reference values belong to an
        // amplitude of exactly 0.5 in every wave.
        if (sliding) write_motions(periods, headings, {{1, 0.5}});
        run_programs(sliding ? "" : "/KORVA=0");
        expect_forces("10", quadratic[sliding], 0.015);
        // The indirect and the direct method reach the same force by different integrals, so one
        // list serves both. The sliding hull gets twice the tolerance.
        for (const char* method : {"11", "12"}) expect_forces(method, whole[sliding], sliding ? 0.1 : 0.05);

        const std::vector<Result> steady = results("H.10d"), drifts = results("H.9");
        ASSERT_EQ(drifts.size(), 2u * 3 * 9);  // periods, pairs of headings, forces and moments
        for (const Result& drift : drifts) {   // the difference of two equal frequencies is none
            const Numbers& p = drift.place;
            // The drift file carries more digits of the period than the second-order file, so its
            // value is rounded before it serves as a key.
            const double period = std::round(p[0] * 1e4) / 1e4;
            if (p[3] < 0) continue;  // a moment without the terms of the translations
            EXPECT_LT(std::abs(at(steady, {period, period, p[1], p[2], p[3]}) - drift.value), 1e-5);
        }
    }
}

// Their difference is a wave far longer than the Green function of a finite depth knows.
TEST(SecondOrder, OfTwoAlmostEqualPeriodsIsNearlySteady) {
    const ScratchDirectory here;
    write_surface();
    // The periods 2.3 and 2.301 differ so little that their beat lasts 2.3 * 2.301 / 0.001, about
    // 5300 seconds.
    write_case({.hull = quarter_of_revolution(16, 4, [](double down) { return std::pair(1., -down); }),
                .depth = 1,
                .periods = {2.3, 2.301},
                .headings = {0},
                .options = {{pressure_drift, 2}, {quadratic_force, 1}, {indirect_force, 1}, {direct_force, 1}}});
    run_programs();
    // The reference is the quadratic force of the first wave with itself. The potential has to
    // fade out as the difference of the frequencies goes to zero, so the whole force must come
    // close to this value.
    const cplxd steady = at(results("H.10d"), {2.3, 2.3, 0, 0, 1});
    for (const char* method : {"11", "12"}) expect_forces(method, {{2.3, 2.301, 0, difference, 1, steady}}, 0.02);
}

// Limits that ever finer panels tend to.
TEST(SecondOrder, OfAFloatingHemisphere) {
    const ScratchDirectory here;
    write_surface();
    write_case({.hull = quarter_of_revolution(16, 16, hemisphere),
                .periods = {2.8, 3.6},
                .headings = {0},
                .options = {{motion, 1}, {indirect_force, 1}, {direct_force, 1}, {second_motion, 1}},
                .gravity_centre = -0.3,
                .gyration = 0.6});
    run_programs();
    for (const char* method : {"11", "12"})
        expect_forces(method,
                      {{2.8, 2.8, 0, sum, 1, {-0.111, -0.119}},
                       {2.8, 2.8, 0, sum, 3, {0.266, 0.063}},
                       {2.8, 3.6, 0, sum, 3, {0.165, 0.044}},
                       {2.8, 3.6, 0, difference, 1, {0.001, 0.087}},
                       {2.8, 3.6, 0, difference, 3, {0.282, -0.004}}},
                      0.04);
    expect_forces("16",
                  {{2.8, 2.8, 0, sum, 1, {0.034, -0.010}},
                   {2.8, 2.8, 0, sum, 3, {-0.017, -0.025}},
                   {2.8, 2.8, 0, sum, 5, {0.045, -0.169}},
                   {2.8, 3.6, 0, difference, 1, {-0.012, -1.074}},
                   {2.8, 3.6, 0, difference, 5, {0, 0.037}}},
                  0.025);

    // Pairs are computed side by side; on one core they follow each other.
    const std::string forces = file_text("H.11s"), motions = file_text("H.16d");
    const OneCore only;
    run_programs();
    EXPECT_EQ(file_text("H.11s"), forces);
    EXPECT_EQ(file_text("H.16d"), motions);
}

/// At equal steps of the frequency many pairs have the same radiation. The indirect method alone solves it once for all
/// of them, beside the direct one for each.
TEST(SecondOrder, OfPairsOfOneFrequency) {
    const ScratchDirectory here;
    write_surface();
    const std::vector<Face> hull = quarter_of_revolution(8, 8, hemisphere);
    // The switch changes only the direct method. With it each pair is solved by itself, and
    // without it pairs of one frequency may share their radiation, so the indirect results of both
    // runs must agree.
    const auto run = [&](int direct) {
        write_case({.hull = hull,
                    .periods = {4, 3, 2.4, 2},
                    .headings = {0, 60},
                    .options = {{motion, 1}, {indirect_force, 1}, {direct_force, direct}, {second_motion, 1}},
                    .gravity_centre = -0.3,
                    .gyration = 0.6});
        run_programs();
    };
    run(1);
    std::map<std::string, std::vector<Result>> alone;
    for (const std::string file : {"H.11s", "H.11d", "H.16s", "H.16d"}) alone[file] = results(file);
    run(0);
    for (const auto& [file, values] : alone) {
        const std::vector<Result> together = results(file);
        ASSERT_FALSE(values.empty()) << file;
        ASSERT_EQ(together.size(), values.size()) << file;
        for (std::size_t i = 0; i < values.size(); ++i) {
            EXPECT_EQ(together[i].place, values[i].place) << file;
            EXPECT_LT(std::abs(together[i].value - values[i].value), 1e-4) << file << ' ' << i;
        }
    }
    // This is the output of the run without the direct method, so the rerun on one core tests the
    // grouped solution.
    const std::string forces = file_text("H.11d");
    const OneCore only;
    run_programs();
    EXPECT_EQ(file_text("H.11d"), forces);
}

// The cap of a sphere whose centre lies 0.6 above the water and is the body's origin. Its sides slope at the waterline,
// and nothing in the water can tell whether it turns.
TEST(SecondOrder, OfASphereThatTurns) {
    const ScratchDirectory here;
    // At the waterline the point is (0.8, 0) and at the bottom (0, -0.4), both at distance 1 from
    // the centre at height 0.6.
    const auto cap = [](double down) {
        const double angle = std::acos(0.6) * (1 - down);
        return std::pair(std::sin(angle), 0.6 - std::cos(angle));
    };
    Numbers radii;
    // The free surface has to begin at the waterline radius of 0.8, so the default surface from
    // radius 1 cannot be used. It ends at 3 as well.
    for (int k = 0; k <= 16; ++k) radii.push_back(0.8 + 2.2 * (1 - std::cos(k * std::numbers::pi / 32)));
    write_surface(radii, 16, 3);
    write_case({.hull = quarter_of_revolution(16, 16, cap),
                .periods = {2.8},
                .headings = {0},
                .options = {{motion, 1},
                            {quadratic_force, 1},
                            {indirect_force, 1},
                            {direct_force, 1},
                            {second_field_pressure, 1},
                            {second_elevation, 1}},
                .points = {{{1.4, 0.5, -0.3}}, {{1.1, 1.3, 0}}},
                .origin = 0.6});
    const std::map<int, cplxd> straight{{1, {0.4, 0.2}}, {3, {0.3, -0.5}}};
    // Only roll, pitch and yaw are added; surge and heave stay as they were, so any change of the
    // results comes from the turns.
    std::map<int, cplxd> turning = straight;
    turning[4] = {0.2, 0.1}, turning[5] = {0.5, -0.3}, turning[6] = {0, 0.4};

    write_motions({2.8}, {0}, straight);
    run_programs("");
    std::map<std::string, std::vector<Result>> before;
    // These are kept in memory, because the second run writes files of the same names.
    for (const std::string file : {"H.10s", "H.10d", "H.11s", "H.12s", "H.14s", "H.15s"}) before[file] = results(file);
    for (const char* method : {"11", "12"})
        expect_forces(method, {{2.8, 2.8, 0, sum, 1, {-0.10, 0.47}}, {2.8, 2.8, 0, sum, 3, {-0.01, 0.46}}}, 0.025);

    write_motions({2.8}, {0}, turning);
    run_programs("");
    // A sphere turned about its own centre keeps its wetted surface. The terms of the turns are
    // not zero one by one, on sloping sides least of all, but they have to cancel in every force,
    // pressure and elevation.
    for (const auto& [file, values] : before) {
        EXPECT_FALSE(values.empty()) << file;
        for (const Result& result : values)
            EXPECT_LT(std::abs(at(results(file), result.place) - result.value), 0.01) << file;
    }
}

/// A hull, and the same as two bodies: its half, and this half turned round, which move alike. Both are turned by 45
/// degrees, and the waves with them.
TEST(SecondOrder, OfAHullInTwoParts) {
    const ScratchDirectory here;
    Numbers radii;
    for (int k = 0; k <= 8; ++k) radii.push_back(1 + 2 * (1 - std::cos(k * std::numbers::pi / 16)));
    Case c{.hull = quarter_of_revolution(8, 4, hemisphere),
           .periods = {2.8, 3.6},
           .headings = {20},
           .options = {{motion, 1},
                       {quadratic_force, 1},
                       {indirect_force, 1},
                       {direct_force, 1},
                       {second_field_pressure, 1},
                       {second_elevation, 1}},
           .points = {{{1.5, 0.5, 0}}}};
    // Yaw and roll are left out and read as zero. The same amplitudes are used for the first half
    // later, since motions are counted along the axes of the turned body.
    std::map<int, cplxd> motions{{1, {0.4, 0.2}}, {2, {0.1, -0.3}}, {3, {0.3, -0.5}}, {5, {0.5, -0.3}}};
    write_surface(radii, 8, 1);
    write_case(c);
    write_motions(c.periods, c.headings, motions);
    run_programs("");
    std::map<std::string, std::vector<Result>> whole;
    for (const std::string file : {"H.10s", "H.10d", "H.11s", "H.11d", "H.12s", "H.12d", "H.14s", "H.15s"})
        whole[file] = results(file);

    // Half a turn about the vertical reverses the horizontal axes, so surge, sway, roll and pitch
    // change sign while heave and yaw keep it.
    const auto turned_round = [](double mode) { return mode == 3 || mode == 6 ? 1. : -1.; };
    // The loop runs over a copy, because the map grows by the modes of the second body meanwhile.
    // A surge of 0.4 + 0.2i becomes mode 7 with -0.4 - 0.2i.
    for (const auto& [mode, moved] : std::map(motions)) motions[mode + 6] = turned_round(mode) * moved;
    c.headings = {65};
    // The point (1.5, 0.5) turned by 45 degrees: (1.5 - 0.5) / √2 = √0.5 and (1.5 + 0.5) / √2 =
    // √2. The heading goes from 20 to 65 likewise.
    c.points = {{{std::sqrt(0.5), std::sqrt(2.), 0}}};
    // The two turned halves no longer share the planes of symmetry of the whole hull, so the
    // surface is written for all four quarters.
    write_surface(radii, 8, 1, 4);
    write_case(c);
    // The same quarter is now mirrored in one plane only, which gives half a hull. The list, the
    // forces and the pairs replace what write_case has written for a single body.
    write_geometry("HALF.GDF", 0, 1, c.hull);
    write_list("H.GDF", {{.file = "HALF.GDF", .rotation = 45}, {.file = "HALF.GDF", .rotation = 225}});
    write_forces("H.FRC", c.options, {even_body(0, 1), even_body(0, 1)}, {as<real>(c.points[0])});
    write_file("H.PT2", "All pairs\n1 1\n6*1\n1 1\n6*1\n2 2\n");
    // Without symmetry the solutions follow the modes in plain order, six for each body.
    write_motions(c.periods, c.headings, motions, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12});
    run_programs("");
    for (const auto& [file, values] : whole) {
        const std::vector<Result> parts = results(file);
        EXPECT_FALSE(values.empty()) << file;
        for (const Result& one : values) {
            Numbers place = one.place;
            place[2] = place[3] = 65;
            cplxd both = at(parts, place);
            // The names compare as text: those from H.10 to H.12 hold forces, which are split
            // between the halves and have to be added. H.14 and H.15 hold values at a point, which
            // are compared as they are.
            if (file < "H.13") {  // forces
                place[4] += 6;
                both += turned_round(one.place[4]) * at(parts, place);
            }
            EXPECT_LT(std::abs(both - one.value), 1e-4) << file << ' ' << testing::PrintToString(place);
        }
    }
}

/// The pressure in the water goes over into that on the hull.
TEST(SecondOrder, PressureInTheWaterAndOnTheHull) {
    const ScratchDirectory here;
    const std::vector<Face> hull = quarter_of_revolution(16, 16, hemisphere);
    std::vector<Vec3d> points;
    // The panel is counted from 1 within the quarter, here as 16 times the full strips plus a
    // rest. `side` mirrors its centre into the quadrant; numbers are doubles because they become
    // part of a place.
    const struct {
        double quadrant, panel;
        Vec3d side;
    } places[] = {{4, 16 * 3 + 5, {{1, -1, 1}}},
                  {3, 16 * 8 + 8, {{-1, -1, 1}}},
                  {2, 16 * 13 + 13, {{-1, 1, 1}}},
                  {1, 16 * 6 + 1, {{1, 1, 1}}}};  // at the waterline
    for (const auto& [quadrant, panel, side] : places) {
        const Face& f = hull[std::size_t(panel) - 1];
        Vec3d centre = 0.25 * (f[0] + f[1] + f[2] + f[3]);
        for (int x = 0; x < 3; ++x) centre[x] *= side[x];
        // The factor lengthens the vector to the centre by exactly `distance`, so each panel gets
        // two points straight outwards on one ray from the origin.
        for (const double distance : {0.05, 0.1}) points.push_back((1 + distance / norm(centre)) * centre);
    }
    write_surface();
    // Without the motion option the hull stays at rest. With second_motion the pressure also
    // contains what the body does at second order, which has to match on both sides too.
    const OptionValues pressures{{second_body_pressure, 1}, {second_field_pressure, 1}},
        with_motions{{direct_force, 1}, {second_body_pressure, 1}, {second_field_pressure, 1}, {second_motion, 2}};
    const struct {
        double depth, second;
        OptionValues options;
    } cases[] = {{-1, 3.6, pressures},
                 {-1, 3.6, with_motions},
                 {2, 2.801, with_motions}};  // a difference longer than the Green function knows
    for (const auto& c : cases) {
        SCOPED_TRACE(c.second);
        write_case({.hull = hull,
                    .depth = c.depth,
                    .periods = {2.8, c.second},
                    .headings = {0, 60},
                    .options = c.options,
                    .gravity_centre = -0.3,
                    .gyration = 0.6,
                    .points = points,
                    .length = 3});
        run_programs();
        for (const std::string kind : {"s", "d"}) {
            const std::vector<Result> on_hull = results("H.13" + kind), in_water = results("H.14" + kind);
            // With two periods and two headings this makes 3 pairs of periods, 4 of headings and 8
            // points, 96 lines.
            ASSERT_EQ(in_water.size(), 3 * 4 * points.size());  // periods, headings
            for (std::size_t i = 0; i < in_water.size(); i += 2) {
                const Numbers& point = in_water[i].place;
                // Points are counted from 1 and come in twos. Lines at even i have the odd numbers
                // 1, 3, 5 and 7, which halve to the places 0 to 3.
                const auto& beside = places[std::size_t(point.back()) / 2];
                // The places of the two files differ only at their end, where the number of the
                // point gives way to quadrant and panel.
                Numbers place(point.begin(), point.end() - 1);
                place.insert(place.end(), {beside.quadrant, beside.panel});
                // A straight line through the values at 0.05 and 0.1 is carried on to distance 0:
                // twice the nearer less the farther one.
                const cplxd reached = 2. * in_water[i].value - in_water[i + 1].value;
                // Pressures grow with the length of 3 in the panel file, and the tolerance with
                // them.
                EXPECT_LT(std::abs(reached - at(on_hull, place)), 3 * 0.012) << testing::PrintToString(place);
            }
        }
    }
}

/// The panels of the free surface meet in the plane of symmetry, where the user looks first, and annuli and their rim
/// have points there. Nothing of it shows in the water, and on the rim there is no result.
TEST(SecondOrder, PressureInThePlaneOfSymmetry) {
    const ScratchDirectory here;
    Numbers radii;
    for (int k = 0; k <= 8; ++k) radii.push_back(1 + 2 * (1 - std::cos(k * std::numbers::pi / 16)));
    write_surface(radii, 8, 1);
    std::vector<Vec3d> points;
    // The first two distances lie on the panels, which end at 3, the next two in the annulus
    // beyond them and the last one on its rim. Each is taken in the plane and just beside it.
    for (const double x : {1.2, 1.8, 3.33, 3.99, 4.})
        for (const double y : {0., 0.05}) points.push_back({{x, y, 0}});
    write_case({.hull = quarter_of_revolution(8, 8, hemisphere),
                .periods = {2.8},
                .headings = {0},
                .options = {{second_field_pressure, 1}},
                .points = points,
                .length = 9});
    run_programs();
    const std::vector<Result> pressures = results("H.14s");
    // Ten points are asked for, but the two at the rim have no line, which leaves eight.
    ASSERT_EQ(pressures.size(), 8u);
    // The neighbours are only 0.05 apart, so a visible jump between them could come only from the
    // singular integrals in the plane. The factor 9 is the length in the panel file.
    for (std::size_t k = 0; k < pressures.size(); k += 2)
        EXPECT_LT(std::abs(pressures[k].value - pressures[k + 1].value), 9 * 0.01) << pressures[k].value;
}

/// Around a hull that is too small to matter there is the wave alone, with its crests of second order.
TEST(SecondOrder, ElevationOfTheWaveAlone) {
    const ScratchDirectory here;
    std::vector<Face> hull = quarter_of_revolution(8, 8, hemisphere);
    // The hull shrinks to a radius of 0.02, far below the wavelengths, so what it scatters stays
    // under the tolerance.
    for (Face& face : hull)
        for (Vec3d& vertex : face) vertex *= 0.02;
    std::vector<double> radii;
    // Every ring is wider than the last by the same factor of about 1.19. So 26 rings span 0.02 to
    // 2 and still start out as fine as the hull.
    for (int k = 0; k <= 26; ++k) radii.push_back(0.02 * std::pow(100, k / 26.));
    write_surface(radii, 8, 1);
    const std::vector<Vec3d> points{{{0.9, 0.35, 0}}, {{0.25, 1.3, 0}}};
    write_case({.hull = hull,
                .periods = {2, 2.5},
                .headings = {0},
                .options = {{second_elevation, 1}},
                .gyration = 0.01,
                .points = points});
    run_programs();
    EXPECT_EQ(read_lines("H.fsp").size(), points.size());
    const auto wave_number = [](double period) { return std::pow(2 * std::numbers::pi / period, 2) / 9.80665; };
    const std::vector<Result> elevations = results("H.15s");
    ASSERT_EQ(elevations.size(), 3 * points.size());
    for (const Result& elevation : elevations) {
        const Numbers& place = elevation.place;
        // In deep water the second-order crest of two waves along x has the amplitude (K1 + K2) /
        // 4. For a wave of period 2 with itself this is about 2.01 / 4 = 0.50, half its wave
        // number, as in the Stokes wave.
        const double K = wave_number(place[0]) + wave_number(place[1]), x = points[std::size_t(place[4]) - 1][0];
        EXPECT_LT(std::abs(elevation.value - K / 4 * std::polar(1., -K * x)), 0.02) << elevation.value;
    }
}

TEST(SecondOrder, LeavesNoResultsAfterAnError) {
    // Each case starts from valid input, and `damage` then spoils one thing in it. A function
    // pointer is enough, because none of the lambdas captures anything.
    const struct {
        const char* message;
        OptionValues options;
        void (*damage)();
        const char* arguments = "/KORVA=0";
    } cases[] = {
        {" I2ND in .POT is not consistent with IOPTN=12",
         {{motion, 1}, {direct_force, 1}},
         [] { change("H.POT", "waves\n 1", "waves\n 0"); }},
        {"Unable to read free-surface panel I=100",
         {{motion, 1}, {indirect_force, 1}},
         [] {
             std::string text = file_text("H.FDF");
             std::size_t end = 0;
             // Four lines of header and two for each of 99 panels are followed by one more, so the
             // file breaks off in the middle of panel 100.
             for (int line = 0; line < 4 + 2 * 99 + 1; ++line) end = text.find('\n', end) + 1;  // two lines a panel
             write_file("H.FDF", text.substr(0, end));
         }},
        {"Extra data at the end of f-s data file",
         {{motion, 1}, {indirect_force, 1}},
         [] { write_file("H.FDF", file_text("H.FDF") + "word\n"); }},
        {" IOPTN(16) is inconsistent with IOPTN(11)", {{motion, 1}, {second_motion, 1}}, [] {}},
        {"No more input while a file name was asked for",
         {{motion, 1}, {indirect_force, 1}},
         [] { write_file("fnames.zeb", "H.GDF\nH.POT\nH.FRC\n"); }},
        {"Results are not numbers, numeric output file UNIT=37",
         {{motion, 1}, {quadratic_force, 1}},
         [] {
             // The amplitude itself fits into a float, but its square of 1e50 is far beyond the
             // largest one of about 3e38. The file has effect only because this case passes no
             // /KORVA=0.
             write_motions({2.8, 3.6}, {0}, {{1, 1e25}});
         },
         ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        const ScratchDirectory here;
        write_surface();
        write_case({.hull = quarter_of_revolution(4, 4, hemisphere),
                    .periods = {2.8, 3.6},
                    .headings = {0},
                    .options = c.options});
        c.damage();
        // The first program has to succeed on the damaged input as well; the error belongs to the
        // second one, whose exit code and log are checked.
        EXPECT_EQ(std::system((programs + "/gadro </dev/null >/dev/null").c_str()), 0);
        EXPECT_EQ(exit_code(programs + "/vizuv </dev/null >/dev/null " + c.arguments), 1);
        const std::string log = file_text("vizuv.log");
        EXPECT_NE(log.find(c.message), log.npos) << log;
        EXPECT_EQ(log.find("Completion"), log.npos);
        // Result files are told by a digit after the dot: .11s gives 1, but .GDF gives G. Results
        // written before the error was met must be gone too.
        for (const auto& entry : std::filesystem::directory_iterator("."))
            EXPECT_FALSE(std::isdigit(entry.path().extension().string().substr(0, 2).back())) << entry.path();
    }
}

TEST(SecondOrder, OfNoModeOrHeadingIsNoForce) {
    const ScratchDirectory here;
    write_surface();
    write_case({.hull = quarter_of_revolution(4, 4, hemisphere),
                .periods = {2.8, 3.6},
                .headings = {0},
                .options = {{motion, 1},
                            {quadratic_force, 1},
                            {indirect_force, 1},
                            {direct_force, 1},
                            {second_body_pressure, 1},
                            {second_motion, 1}}});
    // Without radiation, diffraction and modes there are no forces to print, but the products of
    // first order still give a pressure on each of the 16 panels in 4 quadrants for 3 pairs of
    // periods.
    write_file("H.PT2", "Pressures of the products alone\n0 0\n6*0\n2 2\n");
    run_programs();
    EXPECT_EQ(results("H.11s").size(), 0u);
    EXPECT_EQ(results("H.13s").size(), 3u * 4 * 16);

    // Two sums are listed: periods 1 and 1 with no headings, then 1 and 2 with one. Only the
    // second yields lines, one for each of the six modes.
    write_file("H.PT2", "The second pair has a heading\n1 1\n6*1\n1 0\n2\n1 1 0\n1 2 1\n1 1\n");
    run_programs();
    EXPECT_EQ(results("H.16s").size(), 6u);
}

// The members are made before the constructor body runs, so the log is opened inside the scratch
// directory. The destructor body closes it before that directory goes away.
class Pairs : public testing::Test {
protected:
    Pairs() {
        core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
        model.bodies.resize(1);
        model.gravity = 9.81f;
        // The periods are not in order, so that a test can tell the index of a wave from its rank.
        for (const real period : {8.f, 10.f, 6.f}) model.waves.push_back({.period = period});
        model.headings = {core::Heading(0), core::Heading(90)};
    }
    ~Pairs() override { EXPECT_TRUE(records::unit(core::log_unit).close()); }

    Status read(const std::string& text, int level = 1) {
        write_file("H.PT2", text);
        return vizuv::RDPT2("H.PT2", model, level, wanted);
    }

    ScratchDirectory here;
    core::PotentialRun model;
    vizuv::SecondOrder wanted;
};

TEST_F(Pairs, AllOrTheListedOnes) {
    // All sums of three periods make 6 pairs, and two listed differences bring them to 8. The list
    // names period 2 before period 1, with headings 2 and 1, and then period 3 with itself.
    ASSERT_TRUE(read("title\n1 1\n6*0\n2 1\n2\n2 1 1\n2 1\n3 3 1\n1 1\n").done());
    ASSERT_EQ(wanted.pairs.size(), 8u);
    // With radiation asked for, six zeros for the modes still give all of them.
    EXPECT_EQ(wanted.mode_code, (std::vector<int>{1, 2, 3, 4, 5, 6}));
    const vizuv::WavePair& together = wanted.pairs[1];
    EXPECT_EQ(std::tuple(together.kind, together.first, together.second, together.headings.size()),
              std::tuple(PairKind::sum, 0, 1, 4u));
    // Frequencies add, so the periods 8 and 10 give 8 * 10 / (8 + 10).
    EXPECT_FLOAT_EQ(together.wave.period, 80 / 18.f);

    // The list had the wave of 10 seconds first. Exchanging the waves has to exchange the headings
    // as well, so (2, 1) becomes the indices (0, 1). The beat lasts 8 * 10 / (10 - 8) = 40.
    const vizuv::WavePair& apart = wanted.pairs[6];  // the shorter period comes first, with its heading
    EXPECT_EQ(std::tuple(apart.kind, apart.first, apart.second), std::tuple(PairKind::difference, 0, 1));
    EXPECT_EQ(std::tuple(apart.headings[0].first, apart.headings[0].second), std::tuple(0, 1));
    EXPECT_FLOAT_EQ(apart.wave.period, 40);
    // The difference of a wave with itself has no frequency and gets a kind of its own.
    EXPECT_EQ(wanted.pairs[7].kind, PairKind::mean);
}

TEST_F(Pairs, OfOneFrequencyAreOneGroup) {
    const auto groups = [&](double change, int reach, int most) {
        model.waves.clear();
        // Equal steps of the frequency let many pairs share a sum or a difference. `change` then
        // moves one wave slightly off its step.
        for (int i = 0; i < 20; ++i) model.waves.push_back({.period = real(2 * std::numbers::pi / (0.3 + 0.05 * i))});
        model.waves[7].period *= real(1 + change);
        EXPECT_TRUE(read("title\n1 1\n6*1\n2 2\n").done());
        return vizuv::by_frequency(model, wanted.pairs, reach, most);
    };
    // Sums of 0.6 to 2.5 rad/s, differences of 0.05 to 0.95, and none.
    const std::size_t frequencies = 39 + 19 - 8 + 1;
    EXPECT_EQ(groups(0, 1000, 1000).size(), frequencies);
    // A reach of 1 joins nothing, so every pair is a group by itself.
    EXPECT_EQ(groups(0, 1, 1000).size(), wanted.pairs.size());
    // A change of 1e-5 must be enough to keep a pair out of a group. The pairs of the shifted wave
    // then form groups of their own beside the old ones.
    EXPECT_GT(groups(1e-5, 1000, 1000).size(), frequencies + 30);  // a wave beside its step

    std::vector<real> periods(wanted.pairs.size());
    for (const vizuv::PairGroup& group : groups(0, 1000, 1000))
        for (const int i : group.pairs) periods[i] = group.wave.period;
    // Groups of at most four have to keep the period of the large ones they are cut from. Each
    // period is exchanged for zero when it is met, so a pair found twice would fail the
    // comparison, and one left out would spoil the count below.
    for (const vizuv::PairGroup& group : groups(0, 1000, 4)) {
        EXPECT_LE(group.pairs.size(), 4u);
        for (const int i : group.pairs) EXPECT_EQ(std::exchange(periods[i], 0), group.wave.period);
    }
    EXPECT_EQ(std::ranges::count(periods, 0), std::ssize(periods));
}

TEST_F(Pairs, TellWhatIsToBeSolved) {
    // The two indices of the file do not decide alone. At level 2 both files lead to radiation
    // only, and at level 3 the index -1 for radiation holds, while level 4 turns it back on.
    const struct {
        const char* indices;
        int level, radiation, diffraction;
    } cases[] = {{"1 0", 2, 1, -1}, {"1 0", 3, 1, 1}, {"-1 1", 2, 1, -1}, {"-1 1", 3, -1, 1}, {"-1 1", 4, 1, 1}};
    for (const auto& c : cases) {
        ASSERT_TRUE(read(std::string("title\n") + c.indices + "\n6*1\n0 0\n", c.level).done());
        EXPECT_EQ(std::pair(wanted.solved_radiation, wanted.solved_diffraction), std::pair(c.radiation, c.diffraction))
            << c.indices << ' ' << c.level;
    }
}

TEST_F(Pairs, ThatCantBeAreReported) {
    // The run has three periods and two headings, so period 4 and heading 3 do not exist. Of the
    // counts, 18 sums are still accepted and fail only for want of lines, while 19 exceed the
    // limit.
    const struct {
        const char *text, *message;
    } cases[] = {
        {"", "Unable to read the header of .PT2 file"},
        {"t\n1\n", "Unable to read IRAD2 and IDIF2 in .PT2"},
        {"t\n2 1\n", "Value of IRAD2 is illegal for body1"},
        {"t\n1 -1\n6*1\n0 0\n", "Value of IDIF2 is illegal"},
        {"t\n0 0\n5*1 2\n0 0\n", "Value of IMODE2 is illegal for mode 6"},
        {"t\n1 1\n6*1\n3 0\n", "Value of IXSUM or IXDIF is illegal"},
        {"t\n1 1\n6*1\n1 0\n-1\n", "Unable to read NSUMP in .PT2"},
        {"t\n1 1\n6*1\n1 0\n18\n", "Unable to read IFREQ, JFREQ, and NBETA2 in .PT2"},
        {"t\n1 1\n6*1\n1 0\n19\n", "Increase the parameter MXPER2 to 19"},
        {"t\n1 1\n6*1\n0 1\n1\n1 2 5\n", "Increase the parameter MXBTA2 to 5"},
        {"t\n1 1\n6*1\n1 0\n1\n1 4 1\n1 1\n", "Requested IPER or JPER is not provided in PER1"},
        {"t\n1 1\n6*1\n1 0\n1\n1 2 1\n1 3\n", "Requested IBETA or JBETA is not provided in BETA1"},
        {"t\n1 1\n6*1\n1 0\n1\n1 2 2\n1 2\n1", "Unable to read IBETA and JBETA of sum-frequency in .PT2"},
    };
    // The log grows from case to case. As the messages all differ, finding one still shows that
    // its own case has written it.
    for (const auto& c : cases) {
        EXPECT_TRUE(read(c.text).failed()) << c.message;
        EXPECT_NE(file_text("vizuv.log").find(c.message), std::string::npos) << c.message << file_text("vizuv.log");
    }
}

/// Two equal waves that run against each other make the pressure beat everywhere at once, at any depth.
TEST(SecondOrder, ForcedByOppositeWaves) {
    core::PotentialRun model;
    model.waves = {{.period = 2, .K = 1.5f, .k0 = 1.5f}};
    // Half the period means twice the frequency and so four times K: 4 * 1.5 = 6.
    const vizuv::WavePair pair{.wave = {.period = 1, .K = 6, .k0 = 6}};
    for (const real heading : {0.f, 45.f}) {  // at 45 degrees the two wave numbers cancel to the last digit
        model.headings = {core::Heading(heading), core::Heading(heading + 180)};
        const vizuv::ForcedWave forced = vizuv::forced_wave(model, pair, {0, 1});
        EXPECT_FLOAT_EQ(forced.amplitude, -1.5f) << heading;
        // The forced wave runs with the sum of the two wave vectors, which is zero for opposite
        // headings: there is no travelling crest, only a pressure that is the same everywhere.
        EXPECT_NEAR(forced.wave.k0, 0, 1e-6) << heading;
    }
}

TEST(SecondOrder, WaveNumberAtADepth) {
    // The values span both limits: for small V the root is close to √V, 0.01 for 1e-4, and for
    // large V it is close to V itself. The tolerance is relative and amounts to a few units in the
    // last digit of a float.
    for (const real V : {1e-4f, 0.3f, 1.f, 2.f, 4.f, 30.f}) {
        const double u = core::EXPFN2(V);
        EXPECT_NEAR(u * std::tanh(u), V, 3e-7 * V);
    }
}

}  // namespace
