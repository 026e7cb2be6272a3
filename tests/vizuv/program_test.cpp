// gadro and vizuv as a user starts them one after the other: on the box example, on the same box in other words, on
// bodies with known answers, and on what may go wrong.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <complex>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <numbers>
#include <sstream>
#include <vector>

#include "base/fixed.h"
#include "platform/resources.h"
#include "records/file.h"
#include "support/example.h"
#include "support/one_core.h"
#include "support/places.h"
#include "vizuv/both_programs.h"
#include "vizuv/cylinder.h"

namespace {

using std::numbers::pi;

/// A quarter of the example's box.
const std::vector<Face> quarter_box{
    {{{{1, 0, -1}}, {{1, 1, -1}}, {{1, 1, 0}}, {{1, 0, 0}}}},
    {{{{1, 1, -1}}, {{0, 1, -1}}, {{0, 1, 0}}, {{1, 1, 0}}}},
    {{{{0, 0, -1}}, {{0, 1, -1}}, {{1, 1, -1}}, {{1, 0, -1}}}},
};

/// What the first lines of a file say.
struct Figures {
    const char* file;
    Numbers values;            ///< modulus and phase in degrees, line by line
    double tolerance = 0.002;  ///< of the largest value of the same period
};

// Compares the first lines of a file with the figures as complex numbers, so the phase of a tiny
// value hardly counts. The allowed error is a share of the largest value of the same period, not
// of the value itself. A file may have more lines than there are figures; one with fewer ends this
// function, though not the test that called it.
void expect_figures(const Figures& figures) {
    SCOPED_TRACE(figures.file);
    const std::vector<Result> found = results(figures.file);
    ASSERT_GE(found.size(), figures.values.size() / 2);
    for (std::size_t i = 0; i < figures.values.size() / 2; ++i) {
        const cplxd expected = std::polar(figures.values[2 * i], figures.values[2 * i + 1] * pi / 180);
        EXPECT_LT(std::abs(found[i].value - expected), figures.tolerance * largest(found, found[i].place[0]))
            << "line " << i + 1 << ": " << found[i].value << ", not " << expected;
    }
}

}  // namespace

/// Figures are those of three panels, not of the box: with 32 x 32 a face the first added mass is 2.26, not 2.82.
TEST_F(Vizuv, GivesAllOfTheFirstOrderForTheBox) {
    solve();
    // Two periods, one heading, twelve panels and two field points make the counts: 2 * 10 pairs
    // of modes in BOX.1, 2 * 6 modes in BOX.2, 2 * 12 panels in BOX.5p and 2 * 6 * 12 in BOX.5pr.
    // A map keeps its names sorted, and the comparison with numeric_files() below relies on that
    // order.
    const std::map<std::string, std::size_t> lines{
        {"BOX.1", 20},    {"BOX.2", 12},   {"BOX.3", 12},   {"BOX.4", 12},   {"BOX.5p", 24}, {"BOX.5pd", 24},
        {"BOX.5pr", 144}, {"BOX.5vx", 24}, {"BOX.5vy", 24}, {"BOX.5vz", 24}, {"BOX.6", 4},   {"BOX.7x", 4},
        {"BOX.7y", 4},    {"BOX.7z", 4},   {"BOX.8", 6},    {"BOX.9", 18},   {"BOX.fpt", 2}, {"BOXBOX.pnl", 12}};
    std::vector<std::string> names;
    for (const auto& [name, count] : lines) {
        names.push_back(name);
        EXPECT_EQ(read_lines(name).size(), count) << name;
    }
    EXPECT_EQ(numeric_files(), names);
    EXPECT_EQ(read_lines("BOX.fpt")[1], (Numbers{2, 2, -1, -0.5}));

    // Only the ten pairs that two planes of symmetry leave are in the file, in this order. Pairs
    // such as 1,5 and 5,1 have figures of their own that differ by about one percent, so neither
    // can stand for the other.
    const struct {
        int i, j;
        cplxd at_2, at_4;  ///< added mass and damping
    } radiation[] = {{3, 3, {2.8216, 0.1618}, {3.2818, 0.7121}},     {1, 1, {2.5239, 2.8267}, {3.7280, 0.1897}},
                     {1, 5, {-1.2250, -1.2158}, {-1.6568, -0.0702}}, {5, 1, {-1.2410, -1.2939}, {-1.7031, -0.0740}},
                     {5, 5, {1.0274, 0.5565}, {1.1879, 0.0274}},     {6, 6, {0.8424, 0.0005}, {0.8018, 0.0000}},
                     {2, 2, {2.5239, 2.8267}, {3.7280, 0.1897}},     {2, 4, {1.2250, 1.2158}, {1.6568, 0.0702}},
                     {4, 2, {1.2410, 1.2939}, {1.7031, 0.0740}},     {4, 4, {1.0274, 0.5565}, {1.1879, 0.0274}}};
    const std::vector<Result> added = results("BOX.1");
    for (std::size_t k = 0; k < 10; ++k) {
        const auto& r = radiation[k];
        EXPECT_EQ(added[k].place, (Numbers{2, double(r.i), double(r.j)}));
        EXPECT_LT(std::abs(added[k].value - r.at_2), 0.002 * largest(added, 2)) << r.i << r.j;
        // The ten lines of period 4 follow the ten of period 2.
        EXPECT_LT(std::abs(added[k + 10].value - r.at_4), 0.002 * largest(added, 4)) << r.i << r.j;
    }

    expect_figures({"BOX.2", {2.7520, 72.1, 1.7695, 70.6, 0.5833, 34.3, 0.7732, 70.9, 1.1834, -107.9, 0.0394, 0,
                              1.4519, 88.6, 0.8430, 88.6, 2.4122, 4.6,  0.3125, 88.6, 0.5371, -91.4,  0.0002, 0}});
    expect_figures({"BOX.3", {3.0602, 72.1, 1.9239, 71.4, 0.5516, 34.3, 0.8868, 71.5, 1.4005, -107.9, 0.0406, 0,
                              1.5579, 88.6, 0.9034, 88.6, 2.3465, 4.6,  0.3527, 88.6, 0.6074, -91.4,  0.0002, 0}});
    expect_figures({"BOX.4", {0.2611, -87.1, 0.1666, -87.8, 0.1922, -142.4, 0.1737, -87.7, 0.2828, 92.9, 0.0144, 180,
                              0.7142, -90,   0.4143, -90,   1.0787, -0.2,   0.0870, -90,   0.1506, 90,   0.0003, 180}});
    // Twelve figures cover the first period only; the file goes on with the second.
    expect_figures(
        {"BOX.5p", {0.1725, -89.7, 0.4407, -33.0, 0.1844, -92.2, 0.8091, 64.1,  0.7870, 10.1, 0.0496, 72.6,
                    0.8380, 94.0,  0.8074, 66.3,  0.1892, 97.5,  0.4029, -15.7, 0.8363, 22.3, 0.0520, -66.3}});
    expect_figures({"BOX.6", {0.6137, -135.3, 0.5442, -51.7}});
    expect_figures({"BOX.7x", {0.5109, 148.8, 0.5023, -142.8}});
    expect_figures({"BOX.7y", {0.2778, 149.3, 0.3735, 176.1}});
    expect_figures({"BOX.7z", {0.6176, -135.3, 0.5446, -51.2}});
    // Drift forces are real, so their phase is 0 or 180 degrees and gives just the sign.
    expect_figures({"BOX.8", {0.3131, 0, 0.1744, 0, 0.2226, 0}, 0.005});
    expect_figures(
        {"BOX.9",
         {0.0521, 0, 0.0268, 0, 0.0693, 180, 0.0182, 180, 0.0413, 0, 0.1487, 0, 0.0453, 180, 0.0848, 0, 0.1463, 0},
         0.005});

    // The potentials of the first run serve again, since only vizuv is started. The other choice
    // for the field points changes the first pressure from 0.6137 to 0.5533, so these figures
    // can't be shared with those above.
    options({{motion, 2}, {field_pressure, 2}, {field_velocity, 2}});
    run_vizuv();
    expect_figures({"BOX.6", {0.5533, -131.4, 0.5482, -47.8}});
    expect_figures({"BOX.7x", {0.4912, 154.4, 0.5146, -139.0}});
    expect_figures({"BOX.7y", {0.2741, 155.7, 0.3668, 174.3}});
    expect_figures({"BOX.7z", {0.5568, -131.7, 0.5520, -46.0}});
}

TEST_F(Vizuv, HeadsItsListing) {
    write_control({.headings = {0}});
    options({{added_mass, 1}, {pressure_drift, 1}});
    solve();
    const std::string listing = file_text("BOX.out");
    for (const char* text :
         {" Input from Geometric Data File:         BOX.GDF ", " Water depth:        infinite",
          "\n Total panels:    12    Waterline panels:    8    Symmetries:  X=0,Y=0",
          "4.00000      4.00000      4.00000", "(Xb,Yb,Zb):     0.000000     0.000000    -0.500000\n",
          "C(3,3),C(3,4),C(3,5):   4.00000 ", "C(4,4),C(4,5),C(4,6):                 2.13333 ",
          "C(5,5),C(5,6):                               2.13333 ",
          "(Xg,Yg,Zg):                              -0.700000\n Radii of gyration:     0.700000     0.000000",
          " I/O Filenames:  BOX.FRC             BOX.p2f             BOX.out", "ADDED-MASS AND DAMPING COEFFICIENTS",
          "\n     2    0.00000E+00"})  // the drift force across the waves
        EXPECT_NE(listing.find(text), listing.npos) << text << '\n' << listing;
}

TEST_F(Vizuv, FollowsItsSettings) {
    options({{added_mass, 1}, {haskind_force, 1}, {body_flow, 3}});
    // `14*1` stands for fourteen ones. The 0 in second place keeps the second option, the Haskind
    // forces, out of the listing, while the screen still shows them.
    write_file("config.zeb", "NUMHDR=1\nNUMNAM=1\nMONITR=1\nNOOUT=1 0 14*1\n");
    // The shell sends what vizuv prints to the file `screen`, which is compared with the listing
    // below.
    solve("/KORVA=0 >screen");
    for (const char* name : {"optn.1", "optn.2", "optn.5p", "optnbody.pnl"}) {
        const std::string text = file_text(name);
        const std::string title = std::string(" HOLTA Numeric Output -- Filename  ") + name + ' ';
        EXPECT_TRUE(text.starts_with(title)) << text.substr(0, text.find('\n'));
    }
    EXPECT_EQ(file_text("BOX.out").find("HASKIND"), std::string::npos);
    EXPECT_NE(file_text("screen").find("HASKIND"), std::string::npos);
    // Only the listing parts the headings of the velocities by empty lines.
    EXPECT_NE(file_text("BOX.out").find("\n\n\n\n ***"), std::string::npos);
    EXPECT_EQ(file_text("screen").find("\n\n\n\n ***"), std::string::npos);

    // This replaces the earlier settings as a whole, so the files have their usual names and no
    // title line again.
    write_file("config.zeb", "MODLST=1\n");
    run_vizuv();
    std::vector<double> modes;
    for (const Result& r : results("BOX.2")) modes.push_back(r.place[2]);
    // Modes come in the order of the solutions instead of 1 to 6, once for each of the two
    // periods.
    EXPECT_EQ(modes, (Numbers{3, 1, 5, 6, 2, 4, 3, 1, 5, 6, 2, 4}));
}

// Period 0 stands for zero and -1 for infinite period, as the listing names them. At both limits a
// line of added mass has four numbers and no damping, and the other files get nothing: six lines
// in BOX.2 and twelve in BOX.5p are those of period 4 alone.
TEST_F(Vizuv, GivesOnlyAddedMassAtTheLimitsOfFrequency) {
    write_control({.idiff = -1, .periods = {0, -1, 4}});
    options({{added_mass, 1}, {haskind_force, 1}, {motion, 1}, {body_flow, 1}});
    solve();
    const std::vector<Numbers> added = read_lines("BOX.1");
    ASSERT_EQ(added.size(), 30u);
    EXPECT_EQ(added[9].size(), 4u);
    EXPECT_EQ(added[19].size(), 4u);
    EXPECT_EQ(added[20].size(), 5u);
    EXPECT_NEAR(added[0][3], 3.1137, 0.002);
    EXPECT_NEAR(added[10][3], 3.7268, 0.002);
    EXPECT_EQ(read_lines("BOX.2").size(), 6u);
    EXPECT_EQ(read_lines("BOX.5p").size(), 12u);
    const std::string listing = file_text("BOX.out");
    EXPECT_LT(listing.find(" Wave period = zero"), listing.find(" Wave period = infinite"));
}

namespace {

/// All results of the example by file, period and place, with the centroid of a panel for its quadrant and number.
std::map<std::string, cplxd> results_by_place(const std::vector<std::string>& files) {
    // Quadrants and panel numbers depend on how much of the box the model holds, but centroids
    // don't. They are rounded to hundredths so that they can be part of a key.
    const std::vector<Numbers> panels = read_lines("BOXBOX.pnl");
    std::map<std::string, cplxd> all;
    for (const std::string& file : files) {
        const std::vector<Result> list = results(file);
        std::size_t in_quadrant = 0;
        // The highest panel number in the file is the number of panels in a quadrant. It stays 0
        // for the other files, whose places are used as they are.
        if (file.starts_with("BOX.5"))
            for (const Result& r : list) in_quadrant = std::max(in_quadrant, std::size_t(r.place.back()));
        for (const Result& r : list) {
            Numbers place = r.place;
            if (in_quadrant > 0) {
                const auto panel = std::size_t(place.back()), quadrant = std::size_t(place.end()[-2]);
                // With three panels in a quadrant, panel 1 of quadrant 2 is row (2 - 1) * 3 + 1 -
                // 1 = 3 of the panel file.
                const Numbers& centroid = panels[(quadrant - 1) * in_quadrant + panel - 1];
                place.resize(place.size() - 2);
                for (std::size_t c = 0; c < 3; ++c) place.push_back(double(std::lround(100 * centroid[c])));
            }
            // Values are taken relative to the largest of their period, so one tolerance serves
            // for all files.
            all[file + testing::PrintToString(place)] = r.value / largest(list, r.place[0]);
        }
    }
    return all;
}

}  // namespace

// Takes the model of a quarter as the reference and solves the same box again from two different
// halves and from the whole. Each place of the reference must turn up with the same value. Those
// that match are erased, so what is left over are results the reference doesn't have, and these
// must vanish.
TEST_F(Vizuv, GivesTheSameForHalfAndWholeModels) {
    const std::vector<std::string> files{"BOX.1",   "BOX.2",   "BOX.3",   "BOX.4",   "BOX.5p", "BOX.5pd",
                                         "BOX.5pr", "BOX.5vx", "BOX.5vy", "BOX.5vz", "BOX.6",  "BOX.7x",
                                         "BOX.7y",  "BOX.7z",  "BOX.8",   "BOX.9"};
    const struct {
        int isx, isy;
        std::vector<Face> faces;
    } models[] = {{0, 1, with_images(quarter_box, 0)},
                  {1, 0, with_images(quarter_box, 1)},
                  {0, 0, with_images(with_images(quarter_box, 0), 1)}};
    // Free in heave alone, a box still scatters waves in all ways.
    const BoxControl controls[] = {{}, {.iquad = 1}, {.irad = 0, .modes = {0, 0, 1}}};
    for (const BoxControl& control : controls) {
        restore();
        write_control(control);
        solve();
        const std::map<std::string, cplxd> quarter = results_by_place(files);
        for (const auto& model : models) {
            write_geometry("BOX.GDF", model.isx, model.isy, model.faces);
            solve();
            std::map<std::string, cplxd> same = results_by_place(files);
            for (const auto& [place, value] : quarter) {
                EXPECT_TRUE(same.contains(place)) << place;
                // A missing place is entered here as zero by operator[], and erased again below,
                // so it can't disturb the check of what is left.
                EXPECT_LT(std::abs(same[place] - value), 1e-4)
                    << control.iquad << control.irad << model.isx << model.isy << ' ' << place << ' ' << value
                    << same[place];
                same.erase(place);
            }
            // A whole model has also the pairs of modes that have nothing in common.
            for (const auto& [place, value] : same) EXPECT_LT(std::abs(value), 1e-4) << place;
        }
    }
}

/// The water goes with the hull, and the pressure is made of its parts.
TEST_F(Vizuv, MovesTheWaterWithTheHull) {
    for (const real depth : {-1.f, 1.5f}) {
        SCOPED_TRACE(depth);
        restore();
        write_control({.depth = depth});
        solve();
        const std::vector<Numbers> panels = read_lines("BOXBOX.pnl");
        const std::vector<Result> motions = results("BOX.4"), pressure = results("BOX.5p"), parts = results("BOX.5pr"),
                                  diffraction = results("BOX.5pd");
        const std::array velocity{results("BOX.5vx"), results("BOX.5vy"), results("BOX.5vz")};
        ASSERT_EQ(pressure.size(), 24u);
        for (std::size_t line = 0; line < pressure.size(); ++line) {
            const Numbers& place = pressure[line].place;
            // Wave number in deep water, the square of the frequency over gravity: about 1.0064
            // for a period of 2 s. It is right for the finite depth too, as it stands here for the
            // frequency and not for the length of the wave.
            const double period = place[0], K = 4 * pi * pi / (9.80665 * period * period);
            // The panel file lists twelve panels once, while the results repeat them for each
            // period.
            const Numbers& panel = panels[line % 12];
            cplxd flow, displacement, sum = diffraction[line].value;
            // Columns 4 to 6 of the panel file are the normal, so this is the velocity of the
            // water through the panel.
            for (std::size_t c = 0; c < 3; ++c) flow += panel[4 + c] * velocity[c][line].value;
            for (int mode = 1; mode <= 6; ++mode) {
                const cplxd moved = at(motions, {period, 30, double(mode)});
                // Columns 4 to 9 are the normals of the six modes; weighted with the motions they
                // give the displacement of the panel along its normal.
                displacement += panel[3 + mode] * moved;
                // The pressure of a mode is given for unit motion and has the mode where the
                // others have the heading. Scaled by K and the motion it adds to the diffraction
                // pressure.
                sum += K * moved * at(parts, {period, double(mode), place[2], place[3]});
            }
            // No water passes through the hull: its normal velocity must be that of the panel.
            EXPECT_LT(std::abs(flow - K * displacement), 1e-4) << testing::PrintToString(place);
            EXPECT_LT(std::abs(pressure[line].value - sum), 1e-5) << testing::PrintToString(place);
        }
    }
}

/// Forces and motions stand in body axes; only drift by momentum knows where the box is.
TEST_F(Vizuv, FollowsABodyThatIsMovedAndTurned) {
    constexpr double x = 2, y = -1.5, turn = 35 * pi / 180, heading = 65 * pi / 180;
    options({{haskind_force, 1}, {diffraction_force, 1}, {motion, 2}, {momentum_drift, 1}, {pressure_drift, 1}});
    solve();
    const std::array at_home{results("BOX.2"), results("BOX.3"), results("BOX.4"), results("BOX.9")};
    const std::vector<Result> drift = results("BOX.8");

    // Heading 65 meets a box turned by 35 degrees at 30 degrees, the heading of the first run.
    write_control({.position = {{x, y, 0}}, .rotation = 35, .headings = {65}});
    solve();
    const std::array away{results("BOX.2"), results("BOX.3"), results("BOX.4"), results("BOX.9")};
    for (std::size_t f = 0; f < away.size(); ++f) {
        ASSERT_EQ(away[f].size(), at_home[f].size());
        for (std::size_t i = 0; i < away[f].size(); ++i) {
            const double period = away[f][i].place[0], K = 4 * pi * pi / (9.80665 * period * period);
            // The wave reaches the moved box with another phase, which is turned back before the
            // comparison. Drift, the last of the four files, is quadratic in the wave, so the
            // phase cancels and nothing is turned.
            const double late = f < 3 ? K * (x * std::cos(heading) + y * std::sin(heading)) : 0;
            EXPECT_LT(std::abs(away[f][i].value * std::polar(1., late) - at_home[f][i].value), 1e-4) << f << ' ' << i;
        }
    }
    const std::vector<Result> moved = results("BOX.8");
    ASSERT_EQ(moved.size(), 6u);
    // Three lines belong to one period: two forces and the yaw moment.
    for (std::size_t i = 0; i < 6; i += 3) {
        // Drift by momentum is given in the fixed axes, so the force at home is turned by 35
        // degrees, and the moment about the fixed origin gains x * Fy - y * Fx.
        const cplxd force = std::polar(1., turn) * cplxd(drift[i].value.real(), drift[i + 1].value.real());
        const double moment = drift[i + 2].value.real() + x * force.imag() - y * force.real();
        EXPECT_NEAR(moved[i].value.real(), force.real(), 1e-4);
        EXPECT_NEAR(moved[i + 1].value.real(), force.imag(), 1e-4);
        EXPECT_NEAR(moved[i + 2].value.real(), moment, 1e-4);
    }
}

/// A wall is what a second box behind it and a second wave would do.
TEST_F(Vizuv, ReflectsWavesAtAWall) {
    const core::ForceControl::Body box = even_body(-0.7f, 0.7f);
    write_forces("BOX.FRC", {{added_mass, 1}, {haskind_force, 1}, {diffraction_force, 1}}, {box, box});
    write_list("TWO.GDF",
               {{.file = "BOX.GDF", .position = {{3, 0, 0}}}, {.file = "BOX.GDF", .position = {{-3, 0, 0}}}});
    write_file("fnames.zeb", "TWO.GDF\nBOX.POT\nBOX.FRC\n");
    // 150 degrees is the mirror image of 30 at the plane x = 0, midway between the two boxes.
    write_control({.iquad = 1, .headings = {30, 150}});
    solve();
    const std::vector<Result> two = results("BOX.1"), two_haskind = results("BOX.2"), two_direct = results("BOX.3");

    restore();
    // -1 makes x = 0 a wall instead of a plane of symmetry of the box. The box itself must
    // therefore be whole in x, and only y still halves it.
    write_geometry("BOX.GDF", -1, 1, with_images(quarter_box, 0));
    write_control({.position = {{3, 0, 0}}, .iquad = 1});
    options({{added_mass, 1}, {haskind_force, 1}, {diffraction_force, 1}});
    solve();
    const std::vector<Result> added = results("BOX.1");
    // With one plane of symmetry the modes fall into two groups of three, 1 3 5 and 2 4 6, which
    // leaves 2 * 9 pairs for each period.
    ASSERT_EQ(added.size(), 2u * 18);
    for (const Result& r : added) {
        // In the mirror surge, pitch and yaw run the other way, the other three modes the same
        // way.
        const double i = r.place[1], j = r.place[2], sign = j == 1 || j >= 5 ? -1 : 1;
        // Modes 7 to 12 are those of the second box. Its motion adds to the force on the first, as
        // the image in the wall does.
        const cplxd expected = at(two, r.place) + sign * at(two, {r.place[0], i, j + 6});
        EXPECT_LT(std::abs(r.value - expected), 1e-4 * largest(added, r.place[0])) << testing::PrintToString(r.place);
    }
    for (const auto& [file, boxes] : {std::pair{"BOX.2", two_haskind}, {"BOX.3", two_direct}}) {
        const std::vector<Result> forces = results(file);
        ASSERT_EQ(forces.size(), 12u);
        for (const Result& r : forces) {
            // The force at the wall is the sum of those from the wave and from its mirror image,
            // both on the first box.
            const cplxd expected = at(boxes, r.place) + at(boxes, {r.place[0], 150, r.place[2]});
            EXPECT_LT(std::abs(r.value - expected), 1e-4 * largest(forces, r.place[0]))
                << file << testing::PrintToString(r.place);
        }
    }
}

TEST_F(Vizuv, KnowsTheCylinderOnTheBottom) {
    // Radius 1 all the way from the waterline to the bottom at depth 1; the bottom itself needs no
    // panels.
    const auto cylinder = [](double share) { return std::pair(1., -share); };
    write_geometry("BOX.GDF", 1, 1, quarter_of_revolution(8, 12, cylinder));
    // These periods belong to wave numbers 0.5, 1 and 2 in water of depth 1. For k = 1 the squared
    // frequency is 9.80665 * tanh(1) = 7.469, hence 2.2991 s. The waves table below must be kept
    // in step with them.
    write_control({.depth = 1, .irad = -1, .periods = {4.17406f, 2.29910f, 1.44497f}, .headings = {0}});
    options({{diffraction_force, 1}, {momentum_drift, 1}, {pressure_drift, 1}});
    solve();
    // The tolerance is for the drift by pressure, which is less exact with these panels; drift by
    // momentum must be right to half a percent for all three waves.
    const struct {
        double period, k, tolerance;
    } waves[] = {{4.17406, 0.5, 0.01}, {2.29910, 1, 0.01}, {1.44497, 2, 0.05}};
    for (const auto& [period, k, tolerance] : waves) {
        SCOPED_TRACE(period);
        const double force = vizuv::cylinder_force(k, 1), drift = vizuv::cylinder_drift(k, 1);
        EXPECT_NEAR(std::abs(at(results("BOX.3"), {period, 0, 1})), force, 0.005 * force);
        EXPECT_NEAR(at(results("BOX.8"), {period, 0, 0, 1}).real(), drift, 0.005 * drift);
        EXPECT_NEAR(at(results("BOX.9"), {period, 0, 0, 1}).real(), drift, tolerance * drift);
    }
}

/// Exact values, by multipoles. With these panels the motions are 0.8, 1.4 and 1.8 % larger, and finer ones come
/// closer.
TEST_F(Vizuv, KnowsTheFloatingHemisphere) {
    // Runs along a quarter circle from radius 1 at the water to the lowest point: halfway down the
    // arc both radius and depth are 0.707.
    const auto sphere = [](double share) { return std::pair(std::cos(share * pi / 2), -std::sin(share * pi / 2)); };
    write_geometry("BOX.GDF", 1, 1, quarter_of_revolution(12, 12, sphere));
    write_file("config.zeb", "ISOLVE=1\nMAXSCR=200\n");
    write_control({.periods = {1.6f}, .headings = {0}});
    write_forces("BOX.FRC", {{motion, 2}, {momentum_drift, 1}, {pressure_drift, 1}}, {even_body(-0.3f, 0.6f)});
    solve();
    const std::vector<Result> motions = results("BOX.4");
    // The period is taken as the file has it, because at() looks results up by it.
    const double period = motions[0].place[0];
    for (const auto& [mode, exact] : {std::pair{1, 0.487}, {3, 0.419}, {5, 0.864}})
        EXPECT_NEAR(std::abs(at(motions, {period, 0, double(mode)})), exact, 0.02 * exact) << mode;
    // Both methods for the drift must meet the same exact value, within one percent.
    for (const char* file : {"BOX.8", "BOX.9"})
        EXPECT_NEAR(at(results(file), {period, 0, 0, 1}).real(), 0.656, 0.01 * 0.656) << file;
}

// With the same heading given twice, the pairs 1-1, 1-2 and 2-2 are all the same wave with itself,
// so each must repeat what the run with a single heading found.
TEST_F(Vizuv, PairsHeadingsForDrift) {
    options({{motion, 2}, {momentum_drift, 1}, {pressure_drift, 1}});
    solve();
    const std::array single{results("BOX.8"), results("BOX.9")};
    write_control({.headings = {30, 30}});
    options({{motion, 2}, {momentum_drift, 2}, {pressure_drift, 2}});
    solve();
    const std::array pairs{results("BOX.8"), results("BOX.9")};
    for (std::size_t f = 0; f < 2; ++f) {
        // Three rows for drift by momentum and nine for drift by pressure.
        const std::size_t rows = single[f].size() / 2;  // of a pair
        ASSERT_EQ(pairs[f].size(), 6 * rows);
        for (std::size_t i = 0; i < pairs[f].size(); ++i) {
            const Result& one = single[f][i / (3 * rows) * rows + i % rows];
            EXPECT_EQ(pairs[f][i].place, one.place);
            EXPECT_LT(std::abs(pairs[f][i].value - one.value), 1e-5) << f << ' ' << i;
        }
    }
}

TEST_F(Vizuv, TakesTheMotionsOfKorva) {
    // Each motion tells its period and mode: mode 3 at period 2 is (5, -3).
    const auto motion_of = [](double period, int mode) { return cplxd(period + mode, -mode); };
    const auto lines_of = [&](double period) {
        std::ostringstream text;
        int place = 0;
        // The third number in a line is the place among the solutions, not the mode, so heave
        // comes as 1 and surge as 2.
        for (int mode : {3, 1, 5, 6, 2, 4}) {
            const cplxd x = motion_of(period, mode);
            text << period << " 30. " << ++place << " 0. 0. " << x.real() << ' ' << x.imag() << '\n';
        }
        return text.str();
    };
    write_file("HOLTA_5S.RAO", "4 1 6\n" + lines_of(6) + lines_of(4) + lines_of(3) + lines_of(2));
    options({{motion, 2}});
    // Without /KORVA=0 the motions are read from the file and not solved for. The file also has
    // periods 6 and 3, which this run doesn't ask for.
    solve("");
    const std::vector<Result> motions = results("BOX.4");
    ASSERT_EQ(motions.size(), 12u);
    for (const Result& r : motions) EXPECT_EQ(r.value, motion_of(r.place[0], int(r.place[2])));

    // Period 4 is now missing. Period 2 could still be done, yet the run must end without leaving
    // any numeric files.
    write_file("HOLTA_5S.RAO", "4 1 6\n" + lines_of(6) + lines_of(3) + lines_of(2));
    run_vizuv("");
    EXPECT_TRUE(told("Inconsistent HOLTA_5S.RAO"));
    EXPECT_FALSE(completed());
    EXPECT_EQ(numeric_files(), std::vector<std::string>());
}

// The example describes its mass by the centre of gravity and radii of gyration. The same body is
// then given by matrices, and last by a file that names another one. All three must lead to equal
// motions: 1025 * 4 = 4100 is the mass, 4100 * 0.7 = 2870 couples surge with pitch and sway with
// roll, and 4100 * 0.49 = 2009 is the moment of inertia.
TEST_F(Vizuv, FindsTheSameMotionsForTheThreeFormsOfMass) {
    options({{motion, 2}});
    solve();
    const std::vector<Result> first = results("BOX.4");
    // 1025 kg/m3 times a displacement of 4 m3, the centre of gravity 0.7 m down, radii of gyration 0.7 m.
    const std::string body =
        "0 0 0 2 12*0\n1025.\n0. 0. -0.7\n1\n"
        "4100. 0. 0. 0. -2870. 0.\n 0. 4100. 0. 2870. 0. 0.\n 0. 0. 4100. 0. 0. 0.\n"
        "0. 2870. 0. 2009. 0. 0.\n -2870. 0. 0. 0. 2009. 0.\n 0. 0. 0. 0. 0. 2009.\n0\n0\n";
    write_file("BODY.FRC", "Body\n2\n" + body);
    for (const std::string& text :
         {"Form 2\n2\n" + body + "0\n0\n", std::string("Form 3\n3\n0 0 0 2 12*0\n1025.\nBODY.FRC\n0\n0\n")}) {
        SCOPED_TRACE(text);
        write_file("BOX.FRC", text);
        run_vizuv();
        ASSERT_TRUE(completed()) << file_text("vizuv.log");
        const std::vector<Result> same = results("BOX.4");
        ASSERT_EQ(same.size(), first.size());
        for (std::size_t i = 0; i < same.size(); ++i) EXPECT_LT(std::abs(same[i].value - first[i].value), 1e-5) << i;
        // The listing must also show the mass in kilograms as it was given.
        EXPECT_NE(file_text("BOX.out").find("  4.1000E+03"), std::string::npos);
    }
}

/// korva's runs in one directory ask for different results, and it reads them when all have ended.
TEST_F(Vizuv, LeavesTheSameFilesOnAllCoresAsOnOne) {
    write_control({.periods = {1, 2, 3, 4, 5}});
    solve();
    std::vector<std::string> names = numeric_files();
    names.push_back("BOX.out");
    std::map<std::string, std::string> all;
    // Times differ from run to run, so they are taken out before the texts are kept.
    for (const std::string& name : names) all[name] = without_times(file_text(name));
    // Holds until the end of the test, so the second vizuv run has one core and its files replace
    // those of the first.
    const OneCore only;
    run_vizuv();
    // On a difference only the name of the file is printed, not the two texts.
    for (const std::string& name : names) EXPECT_TRUE(without_times(file_text(name)) == all[name]) << name;
}

TEST_F(Vizuv, RemovesOnlyOldResultsOfItsOwnOptions) {
    options({{added_mass, 1}, {haskind_force, 1}, {motion, 2}, {field_pressure, 1}});
    solve();
    // The second run asks for motions again and for drift, but no longer for added mass, Haskind
    // forces or field pressure.
    options({{motion, 2}, {momentum_drift, 1}});
    // Without the potentials the run fails after it has started. The old BOX.4 must be gone, since
    // motions were asked for anew, and no BOX.8 may be left. Files of options that it wasn't asked
    // for stay as they were.
    fs::remove("BOX.p2f");
    run_vizuv();
    EXPECT_TRUE(told("Unable to open .P2F input file"));
    EXPECT_EQ(numeric_files(), (std::vector<std::string>{"BOX.1", "BOX.2", "BOX.6", "BOX.fpt"}));
}

TEST_F(Vizuv, LeavesNoResultsAfterAnError) {
    // Each case spoils one thing between the two programs and names the message that must follow.
    // `before` is put in front of the command in the shell, where ulimit bounds the size of a
    // file. A link to /dev/full makes the opening succeed and the writing fail, while a directory
    // in the place of a file makes the opening itself fail.
    const struct {
        const char* message;
        void (*damage)();
        const char *arguments = "/KORVA=0", *before = "";
    } cases[] = {
        {"Unable to read potentials in .P2F file", [] { fs::resize_file("BOX.p2f", fs::file_size("BOX.p2f") - 9); }},
        {"Error reading header from P2F file ", [] { change("BOX.p2f", "*   ", "-   "); }},
        {"No more input while a file name was asked for", [] { fs::remove("fnames.zeb"); }},
        {"Error writing numeric output file UNIT=21", [] { fs::create_symlink("/dev/full", "BOX.1"); }},
        {platform::usable_cores() > 1 ? "Error writing scratch file of results" : "Error writing .OUT file", [] {},
         "/KORVA=0", "ulimit -f 4; "},  // of 512 bytes; a single process needs no scratch file
        {"Error opening numeric output file UNIT=22", [] { fs::create_directories("BOX.2/full"); }},
        {"Value of argument KORVA is illegal", [] {}, "/KORVA=2"},
        {"Value of argument KORVA is illegal", [] {}, "/KORVA=no"},
        {"Inconsistent HOLTA_5S.RAO", [] {}, ""},
        {" Illegal option index IOPTN(I), I=5",
         [] {
             // The first four options are valid, so the message must name the fifth.
             options({{added_mass, 1}, {haskind_force, 1}, {diffraction_force, 1}, {motion, 2}, {body_flow, 12}});
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        // Every case starts from the example's own input and fresh potentials, as the one before
        // may have damaged either.
        restore();
        run_gadro();
        c.damage();
        run_vizuv(c.arguments, c.before);
        EXPECT_TRUE(told(c.message)) << file_text("vizuv.log");
        EXPECT_FALSE(completed());
        // The directory was made by the test and not by vizuv, so it has to go before the numeric
        // files are counted.
        if (fs::is_directory("BOX.2")) fs::remove_all("BOX.2");
        EXPECT_EQ(numeric_files(), std::vector<std::string>());
    }
    restore();
    run_gadro();
    // Comes after gadro has run, so only vizuv is held to one core. With that the failure of the
    // listing is met on machines with several cores too, where the table above meets the scratch
    // file instead.
    const OneCore only;  // a single process writes the listing from the first period on
    run_vizuv("/KORVA=0", "ulimit -f 4; ");
    EXPECT_TRUE(told("Error writing .OUT file")) << file_text("vizuv.log");
    EXPECT_EQ(numeric_files(), std::vector<std::string>());
}
