// What whole analyses put on the files for the structural analysis.
#include <complex>
#include <map>
#include <numbers>
#include <set>
#include <sstream>

#include "core/hull/symmetry.h"
#include "interfacefile/records_of.h"
#include "korva/morison/part_loads.h"
#include "numerics/rigid_body.h"
#include "support/whole_analysis.h"
#include "tank_case.h"

namespace korva {
namespace {

using LoadTransfer = WholeAnalysis;

/// Pressures on shells by load case and element, at the first node; that one is always wet.
std::map<std::pair<int, int>, cplx> pressures() {
    // Element and load case are the key, so a second record for the same pair would replace the
    // first. The real parts for the nodes begin at v[8] and the imaginary ones after them, at
    // v[12] for a shell of four nodes. They are there only if v[2] is 1.
    std::map<std::pair<int, int>, cplx> all;
    for (const std::vector<real>& v : records_of("BEUSLO", "L1.FEM"))
        all[{int(v[0]), int(v[4])}] = {v[8], v[2] == 1 ? v[8 + int(v[5])] : 0};
    return all;
}

/// Loads and inertia together, from the report of a wave.
std::array<std::complex<double>, 6> balance(const std::string& report, int wave) {
    std::size_t at = 0;
    // Searching from one character past the last find leads to the heading number `wave`, counted
    // from 1 in the order of the report.
    for (int i = 0; i < wave; ++i) at = report.find("Sum of loads on the structural", at + 1);
    EXPECT_NE(at, report.npos);
    std::array<std::complex<double>, 6> sum;
    std::istringstream re(report.substr(report.find("RE ", at) + 3)), im(report.substr(report.find("IM ", at) + 3));
    for (std::complex<double>& part : sum) {
        // Once a stream has ended or failed, reading leaves NAN in place. Every comparison with
        // NAN is false, so the checks of the callers then fail instead of passing on a zero.
        double x = NAN, y = NAN;
        re >> x;
        im >> y;
        part = {x, y};
    }
    return sum;
}

/// Finds the loads that the report of a wave begins with in the tables of sums, where the wave has to be the same one.
void expect_in_tables(const std::string& report, int wave, double length, double heading) {
    std::size_t at = 0;
    for (int i = 0; i < wave; ++i) at = report.find("WAVE LENGHT ", at + 1);
    // Names are searched from the start of this wave's report, and the number is what follows the
    // next equals sign. The name has to be spelled as the report spells it.
    const auto value = [&](const char* name) {
        return std::stod(report.substr(report.find('=', report.find(name, at)) + 1));
    };
    EXPECT_NEAR(value("WAVE LENGHT"), length, 0.01);
    EXPECT_NEAR(value("HEADING ANGLE"), heading, 0.01);
    for (const std::string loads : {"Pressure loads on panels           :  RE", "shell/solid      :  RE"}) {
        // The 73 characters of numbers serve as the key: the first line of the whole report that
        // has them must be a row of a table, which begins with heading and length. So the tables
        // have to come before the reports of the waves, and no two waves may have the same sums.
        const std::string sum = report.substr(report.find(loads, at) + loads.size(), 73);
        std::istringstream line(report.substr(report.rfind('\n', report.find(sum))));
        double found_heading = NAN, found_length = NAN;
        line >> found_heading >> found_length;
        EXPECT_NEAR(found_heading, heading, 0.01) << loads;
        EXPECT_NEAR(found_length, length, 0.01) << loads;
    }
}

TEST_F(LoadTransfer, PutsTheSeaOnAHull) {
    take_example("hull-loads");  // with radii of gyration of 11 m, and nothing that balances moments
    put_card("KORVA1.FEM", "korvaA3", {0, 0, -7, 11, 11, 11, 0, 0, 0, 4.1e6, 0, 0});
    put_field("KORVA1.FEM", "HYDLIF", 4, 0);
    const std::string text = report();
    const auto on_shells = pressures();
    // 12 shells in three load cases: 1 is the hull at rest, 2 and 3 are the waves.
    EXPECT_EQ(on_shells.size(), 36);
    // The pressure at rest equals -1025 * 9.80665 * 10, that of 10 m of water. Pressures on the
    // files are negative where they press on the shell.
    const std::tuple<int, int, cplx> expected[] = {
        {1, 4, -100518}, {1, 12, -100518}, {2, 4, {-1739, 1242}}, {2, 12, {-4443, -10198}}};
    for (const auto& [load_case, shell, pressure] : expected)
        EXPECT_LT(std::abs(on_shells.at({load_case, shell}) - pressure), load_case == 1 ? 10 : 5);

    const auto gravity = records_of("BGRAV", "L1.FEM");  // a hull at rest has its weight
    ASSERT_EQ(gravity.size(), 1);
    EXPECT_EQ(gravity[0][6], -9.80665f);
    const std::vector<std::vector<real>> accelerations = records_of("BRIGAC", "L1.FEM");
    ASSERT_EQ(accelerations.size(), 2);
    // Six real parts come first, then the six imaginary ones; each six are three accelerations
    // along the axes and three about them.
    const double acceleration[] = {-0.1465, -0.0840, 0.1504, 0.0030,  -0.0052, 0.0007,
                                   0.9573,  0.5949,  0.1156, -0.0210, 0.0342,  0};
    for (int i = 0; i < 12; ++i) EXPECT_NEAR(accelerations[0][8 + i], acceleration[i], 1e-4) << i;

    // One pressure for each shell misses the moment within it: that of the four in the bottom, by roll and pitch.
    const std::array<std::complex<double>, 6> rest = balance(text, 1);
    // Forces and the moment about z must vanish. Indices 3 and 4, roll and pitch, keep a remainder
    // that is checked against known figures below, so that a change in how pressures are spread
    // over shells shows here.
    for (int i : {0, 1, 2, 5}) EXPECT_LT(std::abs(rest[i]), 400) << i;
    EXPECT_LT(std::abs(rest[3] - std::complex(-1.020e5, 7.141e5)), 400);
    EXPECT_LT(std::abs(rest[4] - std::complex(1.777e5, -1.1610e6)), 400);

    // The heading is in degrees and FRLO holds frequencies in Hz: 1 / 6.3245553 s = 0.1581 and 1 /
    // 12.649111 s = 0.07906. LCOM names the load case at rest and those of both waves.
    EXPECT_NE(file_text("S1.FEM").find("     30.00     0.000     0.000    \n           1000.     0.000    "
                                       "\nFRLO    2. 0.000     1.000    0.1581    0.7906E-01"
                                       "\nLCOM    2. 0.000     1.000     2.000     3.000"),
              text.npos);
}

/// Gives the nodes of T1.FEM in the axes that `to_old` takes to those they had.
void move_nodes(const Mat4& to_old) {
    // The file is read as it stands and written back, so a second call would move the nodes a
    // second time. Callers first bring a fresh T1.FEM, and add whatever nodes are to move along
    // before they call.
    std::istringstream model(file_text("T1.FEM"));
    std::string moved;
    for (std::string line; std::getline(model, line);) {
        float node, x, y, z;
        // Only a line with all four numbers is taken for a node; others are copied unchanged.
        if (std::sscanf(line.c_str(), "GCOORD %f %f %f %f", &node, &x, &y, &z) == 4) {
            const Vec3 at = numerics::transform_back(to_old, {{x, y, z}});
            moved += cards("GCOORD", {node, at[0], at[1], at[2]});
        } else {
            moved += line + "\n";
        }
    }
    write_file("T1.FEM", moved);
}

/// The fields of HYDMODID for the panel file, 11, or for finite elements.
std::vector<double> placed(double kind, const Mat4& to_body, bool is_quarter = false) {
    const double quarter = is_quarter ? 1 : 0, name = kind == 11 ? 1 : 0;
    std::vector<double> place{24, 1, kind, 0, quarter, quarter, name};
    place.insert(place.end(), to_body.a.begin(), to_body.a.end());
    return place;
}

/// Gives the structural model, and what else stands in its axes, in others.
void move_input(const Mat4& to_body) {
    move_nodes(to_body);
    // The centre of gravity is given in the axes of the structure, so it has to go through the
    // same change as the nodes, or the mass would no longer be where the hull has it.
    const Vec3 gravity = numerics::transform_back(to_body, {{0, 0, -7}});
    put_card("KORVA1.FEM", "korvaA3", {gravity[0], gravity[1], gravity[2], 9.9, 9.9, 7, 0, 0, 0, 4.1e6, 0, 0});
    // The nodes of the panels stay as they are; this card tells how their axes lie to the new
    // ones.
    put_card("KORVA1.FEM", "HYDMODID", placed(11, to_body, true));
}

TEST_F(LoadTransfer, FindsTheSamePressuresWhereverTheHullStands) {
    take_example("hull-loads");
    // This example balances in all six components, unlike the one with changed radii of gyration
    // above, so its pressures can serve as the measure for the others.
    for (const std::complex<double>& left_over : balance(report(), 1)) EXPECT_LT(std::abs(left_over), 10);
    const auto expected = pressures();
    // With 0 the hull stays and the axes of its model change; with 30 the axes stay with the hull
    // and the whole is moved to (30, 60) in the sea.
    for (const double x : {0, 30}) {
        SCOPED_TRACE(x);
        take_example("hull-loads");
        put_field("KORVA1.FEM", "korvaA1", 8, 1);  // prints no pressures, which the files need all the same
        if (x == 0)
            move_input(numerics::TRFANG({{3, 2, 6}}, 0.5f, 0, 0));
        else
            put_card("KORVA1.FEM", "HYDSTRID",
                     {24, 1, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 2 * x, 0, 1});
        report();
        const auto found = pressures();
        ASSERT_EQ(found.size(), expected.size());
        for (const auto& [place, pressure] : expected) {
            const double period = place.first == 2 ? 6.3245553 : 12.649111, omega = 2 * std::numbers::pi / period;
            // This is the wave number, omega squared over g in deep water, times the way along the
            // heading of 30 degrees. For x = 30 that way is 55.98 m, which gives 5.634 rad for the
            // shorter wave and 1.409 rad for the longer one.
            const double later = omega * omega / 9.80665 * x * (std::cos(0.5235988) + 2 * std::sin(0.5235988));
            // Pressures at rest have no phase and must not turn. With x = 0 the factor is 1 for
            // the waves, too.
            const cplx turned = place.first == 1 ? 1 : std::polar(1.0f, real(-later));
            EXPECT_LT(std::abs(found.at(place) - turned * pressure), 0.5) << place.first << ' ' << place.second;
        }
    }
}

/// The tank case with loads on the shells of T1.FEM, from panels in a model of this number.
void take_tank_loads(int panel_model) {
    // The case has to be taken first, since the lines after it change fields of the KORVA1.FEM
    // that it brings.
    take_tank_case();
    put_field("KORVA1.FEM", "korvaA1", 1, 3);
    put_field("KORVA1.FEM", "korvaA1", 6, 9);  // load files of shells
    // With 1 the panels come from the model that also has the shells; with 2 they come from
    // T2.FEM, which the test then has to write.
    put_field("KORVA1.FEM", "korvaA8", 2, panel_model);
    put_field("KORVA1.FEM", "korvaA8", 3, 1);
    put_card("KORVA1.FEM", "HYDLIF", {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 1, 1, 0, 0, 0});
}

TEST_F(LoadTransfer, BalancesAHullWithATank) {
    take_tank_loads(1);
    // These are 60 and 135 degrees in radians. With the heading of 30 degrees that the case has,
    // and two lengths, there are six waves.
    write_file("KORVA1.FEM",
               with("KORVA1.FEM", cards("korvaA4", {1.0471976, 1, 0, 0}) + cards("korvaA4", {2.3561945, 1, 0, 0})));
    // `liquid` is the whole card HYDTDENS, and its first number counts the values on it. The floor
    // is 16 m2, so 2 m of a liquid of 800 kg/m3 weigh 25600 kg and 3 m weigh 38400 kg. `walls`
    // counts the shells that get pressure: a half full tank leaves its roof dry.
    const struct {
        const char* name;
        std::vector<double> liquid;
        double mass, depth;  // with panels the mass is that of the hull alone
        std::size_t walls;
    } tanks[] = {
        {"half full", {12, 2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0}, 1.025e6 - 25600, 2, 5},
        {"full", {12, 2, 1, 0, 2, 800, 1, 4, 1, -1, 0, 0}, 1.025e6 - 38400, 3, 6},
        {"without panels", {4, 0, 1, 800}, 1.025e6, 3, 6},
    };
    for (const auto& tank : tanks) {
        SCOPED_TRACE(tank.name);
        // The hull is put off to the other side just so far that hull and liquid balance. Half
        // full, that is 25600 / 999400 = 0.0256 of the liquid's arm, which puts the hull at x =
        // -0.102. Without panels the mass includes the liquid and nothing is moved.
        const double aside = (1.025e6 - tank.mass) / tank.mass;  // the liquid is at (4, 1), the whole above (0, 0)
        put_card("KORVA1.FEM", "HYDTDENS", tank.liquid);
        put_card("KORVA1.FEM", "korvaA3", {-4 * aside, -aside, -2, 3, 6, 6, 0, 0, 0, tank.mass, 0, 0});
        const std::string text = report();
        // The pressure is least at the top of the liquid above its middle. The floor is at z = -4,
        // so that is z = -2 for the half full tank and -1 for the full one.
        const std::string least_pressure = records::format("(3E12.4)", 4.0, 1.0, tank.depth - 4);
        EXPECT_NE(text.find(least_pressure, text.find("DATA FOR")), text.npos) << least_pressure;
        int wave = 0;
        for (const double heading : {30, 60, 135})
            for (const double length : {62.43, 249.72}) {
                // The loops have to run in the order of the report, lengths within headings,
                // because the wave is found by its number alone. The lengths are g T^2 / (2 pi): a
                // period of 6.3246 s gives 62.43 m.
                const auto rest = balance(text, ++wave);
                for (int i : {0, 1, 2, 5}) EXPECT_LT(std::abs(rest[i]), 100) << wave << ' ' << i;
                expect_in_tables(text, wave, length, heading);
            }
        const auto on_shells = pressures();
        // One load case at rest and six in waves, each with five shells in the sea and the wet
        // walls of the tank: 70 for the half full tank, 77 for the others.
        EXPECT_EQ(on_shells.size(), (1 + 6) * (5 + tank.walls));
        // On the floor of the tank: at rest, and at the crest of the second wave, where the hull falls with 0.247 m/s2;
        // there one panel for each wall takes up to a fifth off.
        EXPECT_NEAR(on_shells.at({1, 6}).real(), -800 * 9.80665 * tank.depth, 1);
        // Load case 1 is at rest, so the second wave is load case 3. Half full, the unit here is
        // 800 * 0.247 * 2 = 395 Pa.
        EXPECT_NEAR(on_shells.at({3, 6}).real() / (800 * 0.247 * tank.depth), 0.91, 0.1);
    }
}

struct Shell {
    // Load case 1 marks a shell as standing in the sea; from 2 on, the number tells to which tank
    // it belongs.
    int load_case;
    std::array<Vec3, 4> corners;  ///< anticlockwise, seen from the liquid
};
/// The side x > 0, y > 0 of a tank in the middle, and a closed one on that side.
const std::vector<Shell> middle_tank = {{2, {{{{0, 0, -4}}, {{4, 0, -4}}, {{4, 2, -4}}, {{0, 2, -4}}}}},
                                        {2, {{{{0, 2, -4}}, {{4, 2, -4}}, {{4, 2, -2}}, {{0, 2, -2}}}}},
                                        {2, {{{{4, 2, -4}}, {{4, 0, -4}}, {{4, 0, -2}}, {{4, 2, -2}}}}}};
// This tank is 4 by 3 by 2 m, so it holds 24 m3, and it has all six walls. The middle one has none
// on the planes x = 0 and y = 0, where its images join it.
const std::vector<Shell> side_tank = {{2, {{{{2, 0, -4}}, {{6, 0, -4}}, {{6, 3, -4}}, {{2, 3, -4}}}}},
                                      {2, {{{{2, 3, -4}}, {{6, 3, -4}}, {{6, 3, -2}}, {{2, 3, -2}}}}},
                                      {2, {{{{6, 3, -4}}, {{6, 0, -4}}, {{6, 0, -2}}, {{6, 3, -2}}}}},
                                      {2, {{{{6, 0, -4}}, {{2, 0, -4}}, {{2, 0, -2}}, {{6, 0, -2}}}}},
                                      {2, {{{{2, 0, -4}}, {{2, 3, -4}}, {{2, 3, -2}}, {{2, 0, -2}}}}},
                                      {2, {{{{2, 0, -2}}, {{2, 3, -2}}, {{6, 3, -2}}, {{6, 0, -2}}}}}};

/// A hull with a tank: the shells of the side x > 0, y > 0 in each of these images. With `own_cases` the tank of each
/// image is one by itself, with the next load case.
void put_hull_with_tank(int superelement, const std::vector<core::Mirror>& images, const std::vector<Shell>& tank,
                        bool own_cases = false) {
    // The quarter is 10 by 5 by 5 m. All four make a box of 1000 m3, hence the displaced mass of
    // 1.025e6 kg in the tests.
    std::vector<Shell> quarter = {{1, {{{{0, 0, -5}}, {{0, 5, -5}}, {{10, 5, -5}}, {{10, 0, -5}}}}},
                                  {1, {{{{10, 5, -5}}, {{0, 5, -5}}, {{0, 5, 0}}, {{10, 5, 0}}}}},
                                  {1, {{{{10, 0, -5}}, {{10, 5, -5}}, {{10, 5, 0}}, {{10, 0, 0}}}}}};
    // Tank shells come after the three of the hull within each image. Tests that name elements
    // rely on it: with four tank shells an image has seven elements, and the last ones are 7, 14,
    // 21 and 28.
    quarter.insert(quarter.end(), tank.begin(), tank.end());
    std::string text = cards("IDENT", {1, double(superelement), 3, 0});
    double node = 0, element = 0;
    for (const core::Mirror& image : images)
        for (Shell shell : quarter) {
            // A single mirror turns the sense of the corners round, which would make the shell
            // face away from the liquid. Two mirrors restore it, so the image behind both planes
            // keeps its order.
            if (image.x * image.y < 0) std::ranges::reverse(shell.corners);
            // The place of the image in the vector is added: four images of load case 2 get 2, 3,
            // 4 and 5. `image` must stay a reference into `images`, or the difference of addresses
            // would mean nothing.
            if (own_cases && shell.load_case > 1) shell.load_case += int(&image - images.data());
            // Values in braces are evaluated from left to right, so the second one already sees
            // the raised number.
            std::vector<double> list{500 + ++element, element, 24, 0};
            // No node is shared between shells, even where corners coincide. Nodes and elements
            // count on through the images.
            for (const Vec3& corner : shell.corners) {
                const Vec3 at = image(corner);
                list.push_back(++node);
                text += node_cards(node, at[0], at[1], at[2]);
            }
            // BEUSLO marks the shell as wet by a pressure of -1, and its load case tells in what
            // it stands.
            text += cards("GELMNT1", list) + cards("GELREF1", {element, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}) +
                    cards("BEUSLO", {double(shell.load_case), 3, 0, 0, element, 4, 0, 1, -1, 0, 0, 0});
        }
    write_file("T" + std::to_string(superelement) + ".FEM", text + cards("IEND", {0, 0, 0, 0}));
}

TEST_F(LoadTransfer, NeedsPanelsOnOneSideOfAPlaneOfSymmetry) {
    take_tank_loads(2);
    const core::Mirror given(1), behind_x(2), behind_both(3), behind_y(4);
    std::vector<Shell> tank = middle_tank;
    // Both additions go to the structure only; the panels below are made from `middle_tank`
    // without them.
    tank.push_back({2, {{{{0, 0, -3}}, {{0, 2, -3}}, {{4, 2, -3}}, {{4, 0, -3}}}}});  // a shelf that has no panel
    tank.push_back({2, {{{{4, 2, -2}}, {{4, 0, -2}}, {{4, 0, -1}}, {{4, 2, -1}}}}});  // a wall above the liquid
    put_hull_with_tank(1, {given, behind_x, behind_both, behind_y}, tank);
    put_field("KORVA1.FEM", "HYDLIF", 13, 0);  // shells are wholly wet or dry
    // The tank is 8 by 4 m and filled to 2 m, which is 64 m3 or 51200 kg. The hull alone has the
    // rest of the displaced mass.
    put_card("KORVA1.FEM", "korvaA3", {0, 0, -2, 3, 6, 6, 0, 0, 0, 1.025e6 - 51200, 0, 0});
    // A model with panels on one side of a plane says so twice: by its code of symmetry and by a
    // half that is 1 for the direction in which the tank is cut.
    const struct {
        int code;
        std::vector<core::Mirror> panels;
        double half_x, half_y;
    } models[] = {{1, {given, behind_x, behind_both, behind_y}, 0, 0},
                  {2, {given, behind_x}, 0, 1},
                  {3, {given}, 1, 1},
                  {4, {given, behind_y}, 1, 0}};
    std::map<std::pair<int, int>, cplx> of_whole;
    for (const auto& model : models) {
        SCOPED_TRACE(model.code);
        put_hull_with_tank(2, model.panels, middle_tank);
        put_field("KORVA1.FEM", "korvaA1", 5, model.code);
        put_card("KORVA1.FEM", "HYDTDENS", {12, 2, 1, 0, 2, 800, 0, 0, 0, -2, model.half_x, model.half_y});
        const std::string text = report();
        // The waterplane gives, the centre of gravity above that of buoyancy takes, and so does the liquid's surface.
        EXPECT_NEAR(labelled(text, "GM4"), 1.6667 - 0.45 - 0.0333, 1e-3);
        EXPECT_NEAR(labelled(text, "GM5"), 6.6667 - 0.45 - 0.1332, 1e-3);
        // The four are the shelf in each of the four images. The dry wall isn't counted, although
        // it has no panel either.
        EXPECT_NE(text.find("TOTAL OF        4 LEGAL ELEMENTS DID NOT MATCH"), text.npos);
        const auto found = pressures();
        // Three load cases with the 24 shells that have a panel make 72, and four more pressures
        // come on top.
        ASSERT_EQ(found.size(), 76);
        // The first model has panels on all sides and becomes the measure for the others, so it
        // has to stay first in the list.
        if (of_whole.empty()) of_whole = found;
        for (const auto& [place, pressure] : of_whole)
            EXPECT_LT(std::abs(found.at(place) - pressure), 0.5) << place.first << ' ' << place.second;
    }
}

// The pressure of a full tank counts from the middle of its roof, between these four shells.
TEST_F(LoadTransfer, CountsThePressureOfAFullTankFromTheMiddle) {
    take_tank_loads(2);
    put_field("KORVA1.FEM", "korvaA2", 1, 27.9);  // rounds the height of the roof down; the given point is below
    const std::vector<core::Mirror> images{core::Mirror(1), core::Mirror(2), core::Mirror(3), core::Mirror(4)};
    std::vector<Shell> tank = middle_tank;
    // The roof is the fourth shell of the tank in each image. Here the panels have it as well as
    // the structure.
    tank.push_back({2, {{{{0, 0, -2}}, {{0, 2, -2}}, {{4, 2, -2}}, {{4, 0, -2}}}}});
    put_hull_with_tank(1, images, tank);
    put_card("KORVA1.FEM", "korvaA3", {0, 0, -2, 3, 6, 6, 0, 0, 0, 1.025e6 - 51200, 0, 0});
    const struct {
        double symmetry, half_x, half_y;
        std::vector<core::Mirror> panels;
    } models[] = {{1, 0, 0, images}, {2, 0, 1, {images[0], images[1]}}, {3, 1, 1, {images[0]}}};
    for (const auto& model : models) {
        SCOPED_TRACE(model.symmetry);
        put_hull_with_tank(2, model.panels, tank);
        put_field("KORVA1.FEM", "korvaA1", 5, model.symmetry);
        put_card("KORVA1.FEM", "HYDTDENS", {12, 2, 1, 0, 2, 800, 1, 0, 0, -3, model.half_x, model.half_y});
        report();
        const auto on_shells = pressures();
        for (const int wave : {2, 3}) {
            cplx sum = 0;
            // In a tank filled to the roof, pressures counted from the middle are opposite on
            // opposite sides, so the four add up to nothing. An offset in the reference would come
            // out fourfold.
            for (const int roof : {7, 14, 21, 28}) sum += on_shells.at({wave, roof});
            // Without this, four pressures of zero would pass the check of the sum.
            EXPECT_GT(std::abs(on_shells.at({wave, 7})), 50) << wave;
            EXPECT_LT(std::abs(sum), 0.5) << wave;
        }
    }
}

/// Four tanks, told one by one and as images of one. Full ones fill to their roof wherever the given point is.
TEST_F(LoadTransfer, TellsTheSameOfTanksToldByHalves) {
    take_tank_loads(2);
    const std::vector<core::Mirror> images{core::Mirror(1), core::Mirror(2), core::Mirror(3), core::Mirror(4)};
    // `volume` is that of one tank: 4 * 3 * 1 = 12 m3 up to z = -3, and 24 m3 up to the roof at
    // -2. The four together take 38400 or 76800 kg off the mass of the hull.
    const struct { double full, volume, point; } fillings[] = {{0, 12, -3}, {1, 24, -2}};
    for (const auto& [full, volume, point] : fillings) {
        SCOPED_TRACE(full);
        put_card("KORVA1.FEM", "korvaA3", {0, 0, -2, 3, 6, 6, 0, 0, 0, 1.025e6 - 4 * volume * 800, 0, 0});

        put_hull_with_tank(1, images, side_tank, true);
        put_hull_with_tank(2, images, side_tank, true);
        // Four values for the head and eight for each tank make 36, the first number. The third
        // one is the number of tanks.
        std::vector<double> each{36, 2, 4, 0};
        for (const double load_case : {2, 3, 4, 5})
            for (const double value : {load_case, 800., full, 0., 0., point, 0., 0.}) each.push_back(value);
        put_field("KORVA1.FEM", "korvaA1", 5, 1);
        put_card("KORVA1.FEM", "HYDTDENS", each);
        const std::string of_each = report();
        const auto one_by_one = pressures();

        // The structure is written again, too, because all its tank shells now belong to load case
        // 2. Its elements keep their numbers, which makes the two sets of pressures comparable one
        // by one.
        put_hull_with_tank(1, images, side_tank);
        put_hull_with_tank(2, {images[0]}, side_tank);
        put_field("KORVA1.FEM", "korvaA1", 5, 3);
        // The point is at -3 for both fillings. For the full tank that is halfway up, and the
        // results must still be those of a tank filled to -2.
        put_card("KORVA1.FEM", "HYDTDENS", {12, 2, 1, 0, 2, 800, full, 0, 0, -3, 1, 1});
        const std::string of_quarter = report();
        const auto by_quarter = pressures();
        // Without this check, two empty results would be equal and the last loop would test
        // nothing.
        ASSERT_FALSE(one_by_one.empty());
        ASSERT_EQ(by_quarter.size(), one_by_one.size());
        for (const char* height : {"GM4", "GM5"})
            EXPECT_NEAR(labelled(of_quarter, height), labelled(of_each, height), 1e-5);
        for (int wave : {1, 2})
            for (int motion : {4, 5, 6}) {
                const double period = natural_period(of_each, wave, motion);
                EXPECT_NEAR(natural_period(of_quarter, wave, motion), period, 0.01 * period) << wave << motion;
            }
        for (const auto& [place, pressure] : one_by_one)
            EXPECT_LT(std::abs(by_quarter.at(place) - pressure), 1) << place.first << ' ' << place.second << pressure;
    }
}

/// Force and moment about the zero of the input that a structure with one beam gets in each load case.
std::map<int, Vec6c> loads_on_a_beam() {
    std::vector<Vec3> nodes;
    for (const std::vector<real>& v : records_of("GCOORD", "T1.FEM")) nodes.push_back({{v[1], v[2], v[3]}});
    std::map<int, Vec6c> sums;
    // Adds one load to the sum of its load case. `scale` is the length for a load per metre and 1
    // for a load at a node; only the latter brings moments of its own. So the beam mustn't be
    // exactly 1 m long.
    const auto add = [&](const std::vector<real>& v, int re, int im, real scale, const Vec3& at) {
        const auto value = [&](int i) { return scale * cplx(v[re + i], v[2] == 1 ? v[im + i] : 0); };
        sums[int(v[0])] += at_arm(Vec3c{{value(0), value(1), value(2)}}, at, 1);
        if (scale == 1)
            for (int i = 3; i < 6; ++i) sums[int(v[0])][i] += value(i);
    };
    // The load at the first end is taken for the whole length and put at the middle, which holds
    // for an even load.
    for (const std::vector<real>& v : records_of("BELOAD1", "L1.FEM"))
        add(v, 9, 15, norm(nodes[1] - nodes[0]), 0.5f * (nodes[0] + nodes[1]));
    // Nodes count from 1, and `nodes` has them in the order of the file, so they have to be
    // numbered in that order.
    for (const std::vector<real>& v : records_of("BNLOAD", "L1.FEM")) add(v, 6, 12, 1, nodes.at(std::size_t(v[4]) - 1));
    return sums;
}

// One tube beside the middle of the hull carries the loads of all panels, and point masses have weight and inertia.
TEST_F(LoadTransfer, BalancesADualModel) {
    // The second round copies over the files that the first one changed; without overwriting, the
    // copy would fail there.
    const auto replace = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    const double length = std::sqrt(6 * 6 + 4 * 4 + 10 * 10);
    for (const Mat4& place : {Mat4::identity(), numerics::TRFANG({{0, 0, 3}}, 0.5f, 0.3f, 0)}) {
        std::filesystem::copy(rooms + "/korva/files/dual-box", ".", replace);
        // This comes before the nodes are moved, so that the new end is turned with the rest of
        // the model.
        put_card("T1.FEM", "GCOORD", {1, 6, -4, -10});  // the tube's lower end; the upper one is at 0, 0, 0
        move_nodes(place);
        put_card("KORVA1.FEM", "HYDMODID", placed(11, place));
        put_field("KORVA1.FEM", "korvaA1", 1, 3);
        put_field("KORVA1.FEM", "korvaA1", 6, 1);      // load files of beams
        put_field("KORVA1.FEM", "korvaA1", 11, 1000);  // no wave is too long for the panels
        put_field("KORVA1.FEM", "korvaA8", 3, 1);
        write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDLIF", {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1})));
        const std::string text = report();
        std::istringstream sum_at_rest(text.substr(text.find("  ST ") + 5));
        for (int i = 0; i < 6; ++i) {
            double sum = NAN;
            sum_at_rest >> sum;
            EXPECT_LT(std::abs(sum), 1000) << "of the report, " << i;
        }
        const std::vector<real> at_rest = records_of("BELOAD1", "L1.FEM").at(0);
        // The buoyancy of 4000 m3 is spread over the 12.33 m of the tube, about 3.26e6 N/m. The
        // norm is taken because the direction depends on the axes.
        EXPECT_NEAR(norm(Vec3{{at_rest[9], at_rest[10], at_rest[11]}}), 1025 * 9.80665 * 4000 / length, 100);
        const std::map<int, Vec6c> sums = loads_on_a_beam();
        ASSERT_EQ(sums.size(), 3);
        for (const auto& [number, sum] : sums)
            for (int i = 0; i < 6; ++i) EXPECT_LT(std::abs(sum[i]), i < 3 ? 100 : 1000) << number << ' ' << i;
    }
}

/// T7.FEM: a structure of T2, which has a node, and of T1 in one place or more.
void put_structure(const Mat4& first_place, int places) {
    write_file("T2.FEM", cards("IDENT", {1, 2, 3, 0}) + node_cards(1, 0, 0, 0) + cards("IEND", {0, 0, 0, 0}));
    std::string parts =
        cards("IDENT", {2, 7, 3, 0}) + cards("GELMNT2", {1, 0, 2, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0});
    for (int i = 0; i < places; ++i) {
        std::vector<double> part{double(2 + i), 0, 1, 0};
        // The card gets the directions of T7 and then its zero as they read in the axes of T1,
        // which are those that `move_nodes` gave it. The first place thus puts the nodes back
        // where they were, and each further one is 50 m along x in T7.
        for (const Vec3& unit : {Vec3{{1, 0, 0}}, Vec3{{0, 1, 0}}, Vec3{{0, 0, 1}}})
            for (const real x : numerics::turn_back(first_place, unit).a) part.push_back(x);
        for (const real x : numerics::transform_back(first_place, {{real(50 * i), 0, 0}}).a) part.push_back(x);
        parts += cards("GELMNT2", part);
    }
    write_file("T7.FEM", parts + cards("IEND", {0, 0, 0, 0}));
}

// Shells and a tube below them, in one model: the structure, or a part of it that is turned.
TEST_F(LoadTransfer, KeepsAWaveInOneLoadCase) {
    // Kept from the first structure for the comparison with the turned part, so "all" has to run
    // before "a part".
    std::map<std::pair<int, int>, cplx> on_shells;
    const struct {
        const char* name;
        bool with_shells;
        int places;
    } structures[] = {{"all", true, 0}, {"beams alone", false, 0}, {"a part", true, 1}, {"two parts", true, 2}};
    for (const auto& [name, with_shells, places] : structures) {
        SCOPED_TRACE(name);
        const real first = with_shells ? 2 : 1;  // there is no static case
        const std::set<real> waves{first, first + 1};
        take_example("hull-loads");
        // The shells have nodes 1 to 48 and elements 1 to 12, so the tube goes on with 49, 50 and
        // 13.
        write_file("T1.FEM",
                   with("T1.FEM", node_cards(49, 0, 0, -12) + node_cards(50, 0, 0, -20) +
                                      cards("MISOSEL", {1, 2.1e11, 0.3, 0}) + cards("GPIPE", {1, 2.9, 3, 0.05}) +
                                      cards("GELMNT1", {513, 13, 15, 0, 49, 50}) +
                                      cards("GELREF1", {13, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0})));
        put_field("KORVA1.FEM", "korvaA1", 6, with_shells ? 2 : 1);
        put_field("KORVA1.FEM", "korvaA2", 9, 1.2);
        put_card("KORVA1.FEM", "korvaA3", {0, 0, -7, 9, 9, 9, 0, 0, 0, 4.157963e6, 0, 0});
        put_card("KORVA1.FEM", "korvaA8", {1, 0, places > 0 ? 7. : 1, 0});
        put_card("KORVA1.FEM", "HYDLIF", {0, 0, 0, 0, 1, -1, 0, 0, 0, 0, 0, 1});
        put_card("KORVA1.FEM", "korvaB3", {1, 1, 5, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0.8, 0, 0.8, 1, 0, 1, 0, 0, 0, 2, 0});
        put_card("KORVA1.FEM", "WMORCON", {1, 0, 0, 0});  // the tube is in the diffracted wave
        const Mat4 place = numerics::TRFANG({{3, 2, 6}}, 0.5f, 0.3f, 0);
        if (places > 0) {
            // The nodes are moved after the tube has been added, so that it turns along. The card
            // for finite elements then carries the same matrix.
            move_nodes(place);
            put_structure(place, places);
            write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDMODID", placed(2, place))));
        }
        const std::string text = report();
        // Shells get pressures only while T1 stands in one place. In two places, BEUSLO is
        // expected to be empty while the beam loads keep both waves.
        const bool shared = with_shells && places < 2;
        if (shared) {
            for (int i : {0, 1, 2, 5}) EXPECT_LT(std::abs(balance(text, 1)[i]), 10) << i;
        }
        for (const std::string record : {"BRIGAC", "BELOAD1", "BEUSLO"}) {
            std::set<real> cases;
            for (const std::vector<real>& values : records_of(record, "L1.FEM")) cases.insert(values[0]);
            EXPECT_EQ(cases, record != "BEUSLO" || shared ? waves : std::set<real>{}) << record;
        }
        EXPECT_EQ(text.find("OF THE MORISON MODEL STANDS IN   2 PLACES") != text.npos, places == 2);
        EXPECT_EQ(text.find("IS MARKED AS BEING IN THE SEA"), text.npos) << "a warning that there is none";
        if (places == 0 && with_shells) on_shells = pressures();
        if (places == 1) {
            const auto found = pressures();
            // 12 shells in two waves. Numbers of load cases and elements are the same as without
            // the part, so the places can be compared directly.
            ASSERT_EQ(found.size(), 24);
            for (const auto& [at, pressure] : on_shells) EXPECT_LT(std::abs(found.at(at) - pressure), 0.5) << at.second;
            // Of one point, the zero of the structure.
            const auto of_part = records_of("BRIGAC", "L1.FEM"), of_other = records_of("BRIGAC", "L2.FEM");
            for (std::size_t w = 0; w < 2; ++w)
                for (int i = 8; i < 20; i += 3) {
                    const real *a = &of_part.at(w).at(i), *b = &of_other.at(w).at(i);
                    const Vec3 turned = numerics::turn_back(place, {{b[0], b[1], b[2]}});
                    for (int k = 0; k < 3; ++k) EXPECT_NEAR(a[k], turned[k], 1e-6) << i + k;
                }
        }
        // Loads on shells and on beams share the file, which may still have only one end.
        EXPECT_EQ(records_of("IEND", "L1.FEM").size(), 1);
        const std::string combined = "LCOM    1. 0.000     1.000" + records::format("(2F10.3)", first, first + 1);
        EXPECT_NE(file_text(places > 0 ? "S7.FEM" : "S1.FEM").find(combined), std::string::npos);
    }
}

void take_static_loads() {
    take_example("hull-loads");
    put_field("KORVA1.FEM", "korvaA1", 1, 1);
    put_card("KORVA1.FEM", "HYDLIF", {0, 0, 0, 0, 1, 0, 0, -1, -1, 0, 0, 1});
}

TEST_F(LoadTransfer, NeedsNoWaveForStaticLoads) {
    take_static_loads();
    report();
    // This log would show that the waves had been computed, which loads at rest don't need.
    EXPECT_FALSE(std::filesystem::exists("gadro.log"));
    const auto on_shells = pressures();
    EXPECT_EQ(on_shells.size(), 12);
    for (const auto& [place, pressure] : on_shells) {
        EXPECT_EQ(place.first, 1);
        EXPECT_NEAR(pressure.real(), -100518, 10);
    }
    EXPECT_TRUE(records_of("BRIGAC", "L1.FEM").empty());
}

TEST_F(LoadTransfer, TellsOfWetShellsThatStandTooHighInTheHierarchy) {
    take_static_loads();
    put_field("KORVA1.FEM", "korvaA8", 3, 10);
    std::string top =
        cards("IDENT", {2, 10, 3, 0}) + cards("GELMNT2", {1, 0, 1, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0});
    double node = 0, shell = 0;
    // Both shells are marked, but only the one at z = -3 is in the sea, so the message has to
    // count 1 and not 2.
    for (const double z : {-3, 5}) {  // a deck may be marked, too
        for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
            ++node;
            top += node_cards(node, x, y, z);
        }
        ++shell;
        top += cards("GELMNT1", {500 + shell, shell, 24, 0, node - 3, node - 2, node - 1, node}) +
               cards("BEUSLO", {1, 3, 0, 0, shell, 4, 0, 1, -1, 0, 0, 0});
    }
    write_file("T10.FEM", top + "IEND\n");
    EXPECT_NE(report().find("BEUSLO MARKS     1 WET ELEMENTS IN SUPERELEMENTS ABOVE LEVEL 1."), std::string::npos);
}

TEST_F(LoadTransfer, EndsWithAModelThatCannotBeRead) {
    const std::string run = programs + "/korva </dev/null >terminal 2>&1";
    take_example("hull-loads");
    std::filesystem::remove("T1.FEM");
    // Loads left by an earlier run must not pass for results of the failed one, so the file has to
    // be gone afterwards.
    write_file("L1.FEM", "of the last run");
    EXPECT_EQ(exit_code(run), 1);
    const std::string report = file_text("KORVA1.LIS");
    EXPECT_NE(report.find("Cannot read T1.FEM"), std::string::npos);
    EXPECT_LT(report.find("CALLED FROM SUBROUTINE"), report.find("OLD LOAD FILES")) << "told as part of the error";
    EXPECT_FALSE(std::filesystem::exists("gadro.log")) << "it has computed before it looks for the model";
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));

    take_example("hull-loads");
    put_field("KORVA1.FEM", "korvaA8", 3, 0);  // without the structure
    write_file("L1.FEM", "of the last run");
    EXPECT_EQ(exit_code(run), 1);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));

    // No fresh example is taken here, so the structure is still missing from korvaA8 as well.
    put_field("KORVA1.FEM", "korvaA1", 6, 7);  // load files of an unknown kind
    write_file("L1.FEM", "of the last run");
    EXPECT_EQ(exit_code(run), 1);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));

    take_example("hull-loads");
    // Field 11 asks for loads from tanks, but this example marks shells in the sea only. The run
    // has to end before any wave is computed.
    put_field("KORVA1.FEM", "HYDLIF", 11, 1);
    EXPECT_EQ(exit_code(run), 1);
    EXPECT_NE(file_text("KORVA1.LIS").find("HYDLIF WANTS TANKS, BUT NO SHELL IS MARKED"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("gadro.log"));

    take_example("hull-loads");  // the last shell has a node that isn't there
    write_file("T1.FEM", with("T1.FEM", cards("GELMNT1", {513, 13, 24, 0, 1, 2, 3, 99}) +
                                            cards("BEUSLO", {1, 3, 0, 0, 13, 4, 0, 1, -1, 0, 0, 0})));
    EXPECT_EQ(exit_code(run), 1);
    EXPECT_NE(file_text("KORVA1.LIS").find("SYSTEM ERROR IN ROUTINE: GEONOD"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("gadro.log"));

    take_example("hull-loads");  // its mass is that of a node that isn't there
    // An empty card leaves the mass to be found in the model that the last field of korvaA8 names,
    // T4.FEM. That has node 1 without coordinates.
    put_card("KORVA1.FEM", "korvaA3", {});
    put_card("KORVA1.FEM", "korvaA8", {0, 0, 1, 4});
    write_file("T4.FEM", cards("IDENT", {1, 4, 3, 0}) + cards("GNODE", {1, 1, 6, 123456}) +
                             cards("BNMASS", {1, 6, 1, 1, 1, 0, 0, 0}) + cards("IEND", {0, 0, 0, 0}));
    write_file("L1.FEM", "of the last run");
    EXPECT_EQ(exit_code(run), 1);
    EXPECT_NE(file_text("KORVA1.LIS").find("SYSTEM ERROR IN ROUTINE: GEONOD"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));
}

}  // namespace
}  // namespace korva
