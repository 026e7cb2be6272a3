// Whole analyses, as a user starts them: korva with gadro and vizuv on a case of its own.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <regex>
#include <set>

#include "interfacefile/records_of.h"
#include "support/numeric_results.h"
#include "support/whole_analysis.h"
#include "support/worst.h"
#include "tank_case.h"

namespace korva {
namespace {

using Row = std::vector<double>;

/// The rows of the table with this title in a wave. Each begins behind the component's name.
std::vector<Row> table(const std::string& report, const std::string& title, int wave) {
    const std::string heading = "\n    " + title + "\n    -";
    std::size_t at = 0;
    for (int i = 0; i < wave && at != report.npos; ++i) at = report.find(heading, at + 1);
    std::vector<Row> rows;
    if (at == report.npos) return rows;
    for (std::size_t line = report.find('\n', at + heading.size()); rows.size() < 6 && line != report.npos;
         line = report.find('\n', line + 1)) {
        const bool is_row = report[line + 5] >= '1' && report[line + 5] <= '6' && report[line + 6] == ' ';
        const bool is_vector = report.compare(line + 5, 1, "-") == 0 && report.compare(line + 8, 1, "-") == 0;
        if (!is_row && !is_vector) continue;
        const char* text = report.c_str() + line + 9;
        Row& row = rows.emplace_back();
        for (char* end; row.size() < 6; text = end) {
            const double value = std::strtod(text, &end);
            if (end == text) break;
            row.push_back(value);
        }
    }
    return rows;
}

struct Response {
    double modulus, phase;
};

void expect(const std::vector<Row>& rows, const std::vector<Response>& expected, double largest) {
    ASSERT_EQ(rows.size(), 6);
    for (std::size_t i = 0; i < 6; ++i) {
        EXPECT_NEAR(rows[i][2], expected[i].modulus, 0.002 * largest) << i;
        if (expected[i].modulus < 0.01 * largest) continue;
        EXPECT_NEAR(std::remainder(rows[i][3] - expected[i].phase, 360), 0, 0.3) << i;
    }
}

/// The text without the values of its results; what is left of them ends in the same column.
std::string masked(std::string text) {
    const std::pair<const char*, const char*> steps[] = {{R"([-\d](?=\d+\.\d\d))", " "},
                                                         {R"(\d\.\d{4}E[-+]\d\d)", "#.####E+##"},
                                                         {R"(\d\.\d{4})", "#.####"},
                                                         {R"(\d\.\d\d)", "#.##"}};
    for (const auto& [value, mask] : steps) text = std::regex_replace(text, std::regex(value), mask);
    return text;
}

/// The example with radii of gyration of 7 m: the motions that are known are those with these.
void take_floating_box() {
    take_example("floating-box");
    put_card("KORVA1.FEM", "korvaA3", {0, 0, -7, 7, 7, 7, 0, 0, 0, 4.1e6, 0, 0});
}

TEST_F(WholeAnalysis, FindsForcesAndMotionsOfAFloatingBox) {
    take_floating_box();
    const std::string text = report();
    EXPECT_NE(text.find("A N A L Y S I S    F I N I S H E D"), text.npos);

    const std::vector<Row> mass = table(text, "MASS INERTIA COEFFICIENT MATRIX", 1),
                           restoring = table(text, "HYDROSTATIC RESTORING COEFFICIENT MATRIX", 1);
    ASSERT_EQ(mass.size() + restoring.size(), 12);
    EXPECT_NEAR(mass[0][4], -0.7, 1e-5);
    EXPECT_NEAR(mass[3][3], 0.49, 1e-5);
    EXPECT_NEAR(restoring[2][2], 1, 1e-4);
    EXPECT_NEAR(restoring[4][4], 0.53333, 1e-4);

    const std::string force = "EXCITING FORCES AND MOMENTS FROM THE HASKIN RELATIONS";
    expect(table(text, force, 1),
           {{0.6880, 72.1}, {0.4424, 70.6}, {0.1458, 34.3}, {0.1933, 70.9}, {0.2958, -107.9}, {0.0098, 0}}, 0.688);
    expect(table(text, force, 2),
           {{0.3630, 88.6}, {0.2108, 88.6}, {0.6030, 4.6}, {0.0781, 88.6}, {0.1343, -91.4}, {0.0001, 0}}, 0.603);
    expect(table(text, "MOTION", 1),
           {{0.2081, -84.8}, {0.1386, -86.3}, {0.2032, -142.5}, {0.1838, -92.1}, {0.2984, 89.3}, {0.0140, 180}},
           0.2984);
    expect(table(text, "MOTION", 2),
           {{0.6572, -90}, {0.3818, -90}, {1.1089, -0.15}, {0.0896, -90.1}, {0.1548, 89.9}, {0.0003, 180}}, 1.1089);
    for (const auto& [wave, heave, pitch] : {std::tuple(1, 8.286, 3.084), {2, 8.561, 3.302}}) {
        EXPECT_NEAR(natural_period(text, wave, 4), heave, 0.005 * heave);
        EXPECT_NEAR(natural_period(text, wave, 6), pitch, 0.005 * pitch);
    }

    const std::size_t chapter = text.find("1\n 4. PRESENTATION OF RESULTS");
    ASSERT_NE(chapter, text.npos);
    EXPECT_EQ(masked(text.substr(chapter, text.find("1\n 5. ", chapter) - chapter)),
              file_text(rooms + "/korva/main/files/results_of_the_box.txt"));

    std::set<std::string> left;
    for (const auto& entry : std::filesystem::directory_iterator(".")) left.insert(entry.path().filename());
    for (const char* log : {"GADRO.MLG", "gadro.log", "vizuv.log", "terminal"}) left.erase(log);
    const std::set<std::string> expected{"BOX.GDF", "G1.KIF", "KORVA1.FEM", "KORVA1.LIS", "PanelT1.FEM"};
    EXPECT_EQ(left, expected);

    // Far off, the longer wave has its own pressure.
    constexpr double x = 3000, omega = 2 * std::numbers::pi / 12.649111, weight = 1025 * 9.80665;
    const double phase = -omega * omega / 9.80665 * x * std::cos(std::numbers::pi / 6);
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards("korvaD2", {x, 0, 0, 0})));
    report();
    const std::vector<std::vector<real>> points = records_of("WFLUIDKN", "G1.KIF");
    ASSERT_FALSE(points.empty());
    EXPECT_LT(std::abs(cplxd(points.back()[4], points.back()[5]) - std::polar(weight, phase)), 0.01 * weight);
}

/// gadro makes the surface panels; the numbers are those that it and vizuv give for the box by themselves.
TEST_F(WholeAnalysis, FindsTheDriftDampingOfAFloatingBox) {
    take_floating_box();
    put_field("KORVA1.FEM", "korvaA1", 18, 1);
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDENVID", {4, 1, 0, 0})));
    const std::vector<Row> damping = table(report(), "WAVE DRIFT DAMPING MATRIX", 1);
    ASSERT_GE(damping.size(), 3);
    constexpr double expected[][3] = {{0.754, -0.031, 0.001}, {-0.220, 1.277, -0.868}, {0.333, -0.113, 1.688}};
    for (std::size_t velocity = 0; velocity < 3; ++velocity)
        for (std::size_t force = 0; force < 3; ++force)
            EXPECT_NEAR(damping[velocity][force], expected[velocity][force], 0.002) << velocity << force;
}

/// Gauss points of the annuli lie half their width apart. The shorter wave, 6.3 s, and its sum with itself take 3.3 m.
/// That wave alone takes 25 m on the outermost circle, of which the quarter hull has 42 m. The listed pair is the
/// longer wave with it.
TEST_F(WholeAnalysis, WarnsOfAFreeSurfaceTooCoarseForASum) {
    constexpr double listed = 1, all = 2;
    enum Doubt { none, annuli, circle };
    const struct {
        double width, halvings, sums, differences, quadratic, whole;
        Doubt doubt;
    } cases[] = {{7, 3, all, 0, 0, 1, annuli},
                 {6, 1, all, 0, 0, 1, none},
                 {6, 0, listed, 0, 0, 1, circle},
                 {7, 0, 0, all, 0, 1, none},
                 {7, 0, all, 0, 1, 0, none}};
    for (const auto& c : cases) {
        take_floating_box();
        write_file("WATER.FDF", "annuli alone\n15\n0 12\n2 " + std::to_string(c.width) + ' ' +
                                    std::to_string(int(c.halvings)) + " 2\n");
        change("KORVA1.FEM", "IEND",
               cards("HYD2POTT",
                     {20, 1, 0, 1, 1, 0, 0, 0, 0, 0, 0, c.sums, c.differences, c.quadratic, c.whole, 0, 0, 0, 0, 0}) +
                   cards("HYD2WSUM", {6, 1, 2, 1, 1, 1}) + cards("HYDENVID", {7, 1, 11, 0, 2, 0, 0, 0}) +
                   cards("TDKIFNAM", {4, 2, 0, 105}) + "        WATER\nIEND");
        std::string text = report();
        text += file_text("vizuv.log");
        for (const auto& [doubt, warning] : {std::pair(annuli, "WITH WAVE   1. ITS POINTS MAY LIE    3.31 APART"),
                                             {annuli, "worst pair: period I=1"},
                                             {circle, "THEY MAY LIE   24.84 APART, BUT LIE   42.41."},
                                             {circle, "too few points on the outermost circle"}})
            EXPECT_EQ(text.find(warning) != text.npos, c.doubt == doubt) << c.width << c.sums << c.quadratic << text;
    }
}

constexpr double degree = std::numbers::pi / 180;

/// Cards of a drifting box or tank case, whose results stay. `computed_damping` 0 puts given damping in place of it.
void let_drift(int computed_damping, const std::vector<double>& headings, const std::string& more) {
    put_field("KORVA1.FEM", "korvaA1", 12, 1 - computed_damping);
    put_field("KORVA1.FEM", "korvaA1", 18, 1);
    put_field("KORVA1.FEM", "korvaA4", 1, headings[0] * degree);
    std::string cards_behind =
        cards("HYDENVID", {4, 1, 0, 0}) + cards("WZEBOPT", {12, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    for (std::size_t h = 1; h < headings.size(); ++h) cards_behind += cards("korvaA4", {headings[h] * degree, 1, 0, 0});
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards_behind + more));
}

/// A card with a matrix of the whole run, or of one wave.
std::string matrix_card(const std::string& name, int wave, const std::map<std::pair<int, int>, double>& entries) {
    std::vector<double> values(40);
    values[0] = 40, values[1] = wave;
    for (const auto& [at, value] : entries) values[4 + at.first - 1 + 6 * (at.second - 1)] = value;
    return cards(name, values);
}

double largest(const std::vector<Result>& list) {
    double most = 0;
    for (const Result& line : list) most = std::max(most, std::abs(line.value));
    return most;
}

/// vizuv solves how motions change with the heading, korva the motions themselves: by one and the same equations.
TEST_F(WholeAnalysis, KnowsHowMotionsChangeWithTheHeading) {
    std::vector<double> strips{0, -1, 10, 0}, keels{0, 10, 0, 20, 1};
    for (const auto& [count, value] : {std::pair{10, 2.}, {10, 0.}, {10, 2.}, {10, 1.}})
        strips.resize(strips.size() + count, value);
    for (int i = 0; i < 10; ++i) strips[14 + i] = 2 * i - 9;
    for (double value : {9.7, -9.7, 45.}) keels.resize(keels.size() + 10, value);
    const std::map<std::pair<int, int>, double> some{{{1, 1}, 4e5}, {{2, 2}, 5e5}, {{3, 3}, 3e5}, {{1, 5}, 4e5},
                                                     {{5, 1}, 4e5}, {{4, 4}, 3e7}, {{5, 5}, 2e7}, {{6, 6}, 2e7}};
    std::map<std::pair<int, int>, double> tenth;
    for (int i = 1; i <= 6; ++i) tenth[{i, i}] = 0.1;
    const struct {
        const char* what;
        bool tank;
        int computed_damping;
        std::string more;
    } cases[] = {
        {"nothing given", false, 1, ""},
        {"critical damping", false, 1, matrix_card("HYDCRDM", 0, tenth)},
        {"matrices of a wave", false, 1, matrix_card("HYDDMP", 1, some) + matrix_card("HYDREST", 2, some)},
        {"roll damping", false, 1,
         cards("HYDCROLL", {0, 2, 1e-6, 1, 3, 0, 10, 10, 10}) + cards("HYDSROLL", strips) + cards("HYDBROLL", keels)},
        {"damping in place of the computed one", false, 0, matrix_card("HYDDMP", 0, some)},
        {"a tank", true, 1, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        take_floating_box();
        if (c.tank) take_tank_case();
        let_drift(c.computed_damping, {29.5, 30, 30.5}, c.more);
        report();
        const std::vector<Result> motions = results("HOLTA_5S.4"), slopes = results("HOLTA_5S.4B");
        const double most = largest(slopes);
        EXPECT_GT(most, 0.1);
        for (const Result& slope : slopes) {
            if (slope.place[1] != 30) continue;
            const auto motion = [&](double heading) { return at(motions, {slope.place[0], heading, slope.place[2]}); };
            EXPECT_LE(std::abs((motion(30.5) - motion(29.5)) / degree - slope.value), 0.001 * most) << slope.place[2];
        }
    }
}

/// What the water does to a drifting hull stays when its damping is given once more in place of itself.
TEST_F(WholeAnalysis, DriftsAlikeWithTheDampingOfItsPanelsGiven) {
    const char* const changes[] = {"HOLTA_5S.4U", "HOLTA_5S.4V", "HOLTA_5S.4O", "HOLTA_5S.8BD"};
    std::vector<std::vector<Result>> computed;
    std::map<double, std::map<std::pair<int, int>, double>, std::less<>> damping;
    take_floating_box();
    let_drift(1, {30}, "");
    report();
    for (const char* file : changes) computed.push_back(results(file));
    constexpr double length = 10, density = 1025;
    for (const Result& line : results("HOLTA_5S.1")) {
        const int row = int(line.place[1]), column = int(line.place[2]);
        damping[line.place[0]][{row, column}] = line.value.imag() * density * 2 * std::numbers::pi / line.place[0] *
                                                std::pow(length, 3 + (row > 3) + (column > 3));
    }
    std::string given;
    for (int wave = 0; const auto& [period, matrix] : damping) given += matrix_card("HYDDMP", ++wave, matrix);
    take_floating_box();
    let_drift(0, {30}, given);
    report();
    for (std::size_t f = 0; f < computed.size(); ++f) {
        const std::vector<Result> same = results(changes[f]);
        EXPECT_FALSE(same.empty()) << changes[f];
        for (const Result& line : same)
            EXPECT_LE(std::abs(line.value - at(computed[f], line.place)), 1e-4 * largest(computed[f])) << changes[f];
    }
}

/// Values of all records of a group on the result file.
std::vector<std::vector<real>> result_records(const std::string& group) {
    std::vector<std::vector<real>> all = records_of(group, "G1.KIF");
    std::erase_if(all, [](const std::vector<real>& values) { return values[0] <= 0; });
    return all;
}

/// The drift damping brings the share of a current, which moves to another point with the rest.
TEST_F(WholeAnalysis, TellsMotionsInACurrent) {
    const struct {
        double drift_damping, reference_x;
        cplx heave;
    } cases[] = {{0, 0, {-0.161f, -0.124f}}, {1, 0, {-0.219f, -0.181f}}, {1, 10, {-0.195f, -0.428f}}};
    for (const auto& c : cases) {
        take_floating_box();
        put_field("KORVA1.FEM", "korvaA1", 18, c.drift_damping);
        constexpr double speed = 0.8;
        put_field("KORVA1.FEM", "korvaA2", 19, speed);
        put_field("KORVA1.FEM", "korvaA2", 20, c.reference_x > 0);
        put_field("KORVA1.FEM", "korvaA2", 21, c.reference_x);
        write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDENVID", {4, 1, 0, 0})));
        const bool told = report().find("MOTIONS ON THE FILE HAVE THE SHARE OF THE CURRENT.") != std::string::npos;
        EXPECT_EQ(told, c.drift_damping == 1);
        const auto motions = result_records("W1MOTION");
        ASSERT_EQ(motions.size(), 2);
        EXPECT_LT(std::abs(cplx(motions[0][8], motions[0][9]) - c.heave), 0.001f) << c.reference_x;
    }
}

void expect_balance(const std::string& report) {
    for (int wave : {1, 2}) {
        const std::vector<Row> sum = table(report, "SUM OF DISTRIBUTED LOADS", wave);
        ASSERT_EQ(sum.size(), 6);
        for (const Row& row : sum) EXPECT_LT(row[2], 1e-4);
    }
}

TEST_F(WholeAnalysis, LeavesNoLoadOverOnAFloatingBody) {
    take_floating_box();
    put_field("KORVA1.FEM", "korvaA1", 8, 2);  // pressures are printed
    const std::string text = report();
    expect_balance(text);
    const std::vector<Row> motion = table(text, "MOTION", 1);
    ASSERT_EQ(motion.size(), 6);
    constexpr double expected[] = {0.2611, 0.1666, 0.1922, 0.1737, 0.2828, 0.0144};
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(motion[i][2], expected[i], 0.0005);
}

void expect_equal(std::span<const real> values, std::span<const real> expected, real tolerance) {
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_NEAR(values[i], expected[i], tolerance) << i;
}

/// Adds a mass matrix to the head of its card; the radii of gyration are about the origin.
std::vector<double> with_mass(std::vector<double> card, double mass, const Vec3d& centre, const Vec3d& radii) {
    const std::size_t head = card.size();
    card.resize(head + 36);
    const auto at = [&](int row, int column) -> double& { return card[head + row + 6 * column]; };
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        at(i, i) = mass, at(3 + i, 3 + i) = mass * radii[i] * radii[i];
        at(j, 3 + i) = at(3 + i, j) = -mass * centre[k];
        at(k, 3 + i) = at(3 + i, k) = mass * centre[j];
    }
    return card;
}

/// A cut in the waterplane, which keeps the whole body, with the mass and radii of gyration of that.
std::string section_of_all(double mass, const Vec3d& centre, const Vec3d& radii) {
    return cards("korvaA6", {7, -1, 0, 0, 0, 0, 0, 0}) +
           cards("W1SMATRX", with_mass({43, 1, 0, 0, 7, 0, 0}, mass, centre, radii));
}

/// A spring swings the hull as slowly as two waves pull it, so that damping alone holds it: with the share z of the
/// critical one, 2 z times as stiffly as the spring.
TEST_F(WholeAnalysis, DampsASlowSurgeAtItsOwnPeriod) {
    take_floating_box();
    put_field("KORVA1.FEM", "korvaA4", 1, 0);
    change("KORVA1.FEM", "6.3245553", "       8.");
    change("KORVA1.FEM", "12.649111", "      10.");
    put_field("KORVA1.FEM", "korvaA2", 20, 1);  // results about a point 1 m up
    put_field("KORVA1.FEM", "korvaA2", 23, 1);
    constexpr double spring = 1.81e5, share = 0.1;
    write_file("KORVA1.FEM",
               with("KORVA1.FEM", matrix_card("HYDREST", 0, {{{1, 1}, spring}}) +
                                      matrix_card("HYDCRDM", 0, {{{1, 1}, share}}) +
                                      cards("HYDWAVE", {0, 1, 40, 1, 0, 0, 0, 0}) +
                                      cards("HYD2POTT", {20, 1, 0, 1, 1, 0, 0, 0, 0, 0, 0, 0, 2, 1, 1, 0, 1, 0, 0, 0}) +
                                      cards("HYDENVID", {7, 1, 0, 0, 0, 0, 0})));
    report();
    const auto motions = result_records("W2MOTDIF"), forces = result_records("W2EXFDIF");
    ASSERT_EQ(std::tuple(motions.size(), forces.size()), std::tuple(9, 9)) << "each wave with each";
    const double expected = std::hypot(forces[0][4], forces[0][5]) / (2 * share * spring);
    EXPECT_GT(expected, 0.1);
    EXPECT_NEAR(std::hypot(motions[0][4], motions[0][5]), expected, 0.01 * expected);
    EXPECT_NEAR(forces[6][12], result_records("W2MDRIFT").at(0)[7], 1) << "pitch, by the first wave with itself";
}

TEST_F(WholeAnalysis, MovesABoxAsPrescribedWithoutAWave) {
    take_floating_box();
    const std::string blanks(14, ' ');
    put_field("KORVA1.FEM", "korvaA1", 3, 0);  // prescribed motions
    put_field("KORVA1.FEM", "korvaA1", 8, 2);  // pressures are printed
    change("KORVA1.FEM", "korvaA4        0.5235988" + blanks + "1." + blanks + "0." + blanks + "0.\n", "");
    put_field("KORVA1.FEM", "korvaA9", 4, 0);  // no natural periods
    std::string motions;
    for (double wave : {1, 2}) motions += cards("HYDMOTI", {0, wave, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, wave / 2});
    write_file("KORVA1.FEM", with("KORVA1.FEM", motions));
    const std::string text = report();
    const std::vector<Row> motion = table(text, "MOTION", 2), left_over = table(text, "SUM OF DISTRIBUTED LOADS", 2),
                           added_mass = table(text, "ADDED MASS MATRIX", 2), damping = table(text, "DAMPING MATRIX", 2);
    ASSERT_EQ(motion.size() + left_over.size() + added_mass.size() + damping.size(), 24);
    EXPECT_NEAR(motion[2][2], 1, 1e-5);
    // Inertia, stiffness and the water don't balance. Mass and stiffness of the box are 1.
    const double omega = 2 * std::numbers::pi / 12.649111 * std::sqrt(10 / 9.80665);
    EXPECT_NEAR(left_over[2][0], omega * omega * (1 + added_mass[2][2]) - 1, 1e-4);
    EXPECT_NEAR(left_over[2][1], -omega * damping[2][2], 1e-4);
}

TEST_F(WholeAnalysis, LeavesNoLoadOverWithATank) {
    take_tank_case();
    write_file("KORVA1.FEM", with("KORVA1.FEM", section_of_all(999400, {{-0.102461, -0.0256154, -2}}, {{3, 6, 6}})));
    const std::string text = report();
    expect_balance(text);
    const auto all_loads = result_records("W1SFORCE");
    ASSERT_EQ(all_loads.size(), 2);
    for (const std::vector<real>& load : all_loads)
        expect_equal(std::span(load).subspan(5), std::vector<real>(12), 1e3);
    // One panel a wall comes close to what ever finer walls give.
    constexpr double expected[] = {0.763, 0.468, 2.916, 0.298, 0.123, 0.001};
    const std::vector<Row> motion = table(text, "MOTION", 1);
    ASSERT_EQ(motion.size(), 6);
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(motion[i][2], expected[i], 0.005) << i;
}

// Nothing computes pressures of a liquid at rest, so no file has them.
TEST_F(WholeAnalysis, RunsAFixedHullWithATank) {
    take_tank_case();
    put_field("KORVA1.FEM", "korvaA1", 1, 3);
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    put_field("KORVA1.FEM", "korvaA1", 6, 9);  // load files of shells
    put_field("KORVA1.FEM", "korvaA8", 3, 1);
    put_field("KORVA1.FEM", "korvaA9", 4, 0);
    report();
}

TEST_F(WholeAnalysis, HoldsAHullThatHasRollDamping) {
    take_floating_box();
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    put_field("KORVA1.FEM", "korvaA9", 4, 0);  // no natural periods
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDCROLL", {0, 2, 1.19e-6, 0, 1, 0, 5}) +
                                                    cards("HYDSROLL", {0, -1, 1, 0, 0, 0, 20, 0.5})));
    EXPECT_EQ(table(report(), "EXCITING FORCES AND MOMENTS FROM INTEGRATION OF PRESSURE", 2).size(), 6);
}

TEST_F(WholeAnalysis, SplitsTheLoadsInASection) {
    take_floating_box();
    put_field("KORVA1.FEM", "korvaA1", 19, 1);  // matrices of the section, too
    write_file("KORVA1.FEM", with("KORVA1.FEM", section_of_all(4.1e6, {{0, 0, -7}}, {{7, 7, 7}})));
    const std::string text = report();
    EXPECT_EQ(text.find("WARNING"), text.npos);

    const auto forces = result_records("W1EXFORC"), parts = result_records("W1SEXFRC"),
               sums = result_records("W1SFORCE");
    ASSERT_EQ(std::tuple(forces.size(), parts.size(), sums.size()), std::tuple(2, 2, 2));
    for (int wave : {0, 1}) {
        expect_equal(std::span(parts[wave]).subspan(5), std::span(forces[wave]).subspan(4, 12), 1e3);
        expect_equal(std::span(sums[wave]).subspan(5), std::vector<real>(12), 1e3);
    }
    const auto matrices = result_records("W1MATRIX"), of_section = result_records("W1SMATRX");
    ASSERT_EQ(of_section.size(), 5);
    int found = 0;
    for (const std::vector<real>& part : of_section)
        for (const std::vector<real>& whole : matrices)
            if (whole[4] == part[5] && whole[5] == part[6]) {
                expect_equal(std::span(part).subspan(7), std::span(whole).subspan(6, 36), 1e3);
                ++found;
            }
    EXPECT_EQ(found, 5);

    put_field("KORVA1.FEM", "korvaA6", 5, -3);
    EXPECT_NE(report().find("PANELS REACH OVER THIS CUT"), text.npos);
}

TEST_F(WholeAnalysis, LetsTwoRunsInOneDirectoryTakeTurns) {
    take_floating_box();
    std::filesystem::copy("KORVA1.FEM", "KORVA2.FEM");
    EXPECT_EQ(
        std::system((programs + "/korva /DATASET=1 2>one & " + programs + "/korva /DATASET=2 2>two; wait").c_str()), 0);
    for (const char* print : {"KORVA1.LIS", "KORVA2.LIS"})
        EXPECT_NE(file_text(print).find("A N A L Y S I S    F I N I S H E D"), std::string::npos) << print;
}

TEST_F(WholeAnalysis, KeepsTheInputOfGadroAlone) {
    take_example("floating-box");
    for (const char* file : {"fnames.zeb", "config.zeb"}) std::filesystem::copy(examples + "/box/" + file, file);
    report();
    write_file("fnames.zeb", " HOLTA_5S.GDF\n");  // a run that was killed has left its own
    report();
    EXPECT_FALSE(std::filesystem::exists("fnames.zeb"));
    for (const std::string file : {"fnames.zeb", "config.zeb"})
        EXPECT_EQ(file_text(file + ".bak"), file_text(examples + "/box/" + file));
}

TEST_F(WholeAnalysis, PutsOldLoadFilesAsideBeforeItFails) {
    take_example("hull-loads");
    for (const char* file : {"L1.FEM", "S1.FEM"}) write_file(file, "old");
    // korva starts the other programs from its own folder.
    std::filesystem::create_directory("bin");
    for (const char* program : {"/korva", "/vizuv"}) std::filesystem::copy(program_folder + program, "bin");
    write_file("bin/gadro", "#!/bin/sh\nexit 1\n");
    std::filesystem::permissions("bin/gadro", std::filesystem::perms::owner_all);
    EXPECT_EQ(exit_code("bin/korva </dev/null >terminal 2>&1"), 1);
    EXPECT_NE(file_text("terminal").find("ERROR RETURN FROM HOLTA GADRO"), std::string::npos);
    for (const std::string file : {"L1.FEM", "S1.FEM"}) {
        EXPECT_FALSE(std::filesystem::exists(file));
        EXPECT_EQ(file_text(file + ".bak"), "old");
    }
}

TEST_F(WholeAnalysis, MovesTwoHullsAsMirrorImagesInWavesFromTheSide) {
    std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", "T1.FEM");
    std::string input = cards("korvaA1", {2, 0, 1, 2, 1, 0, 4, 1, 1, 1, 0, 0}) +
                        cards("korvaA2", {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665, 0, 0}) +
                        cards("korvaA4", {1.5707963, 1, 0, 0}) + cards("korvaA8", {0, 1, 0, 0}) +
                        cards("korvaA9", {0, 0, 0, 0}) + cards("HYDWAVE", {0, 1, 6.3245553, 1, 0, 0, 0, 0});
    for (const double body : {1, 2})
        input +=
            cards("W1MATRIX", with_mass({42, body, body, body, 0, 11}, 1.025e6, {{0, 0, -2}}, {{4, 6, 6}})) +
            cards("HYDSTRID", {24, body, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 30 * body, 0, 0, 1, 0}) +
            cards("HYDMODID", {24, body, 1, 1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    write_file("KORVA1.FEM", input + cards("IEND", {0, 0, 0, 0}));
    const std::string text = report();
    const std::vector<Row> left = table(text, "MOTION FOR BODY  1", 1), right = table(text, "MOTION FOR BODY  2", 1);
    ASSERT_EQ(left.size() + right.size(), 12);
    EXPECT_GT(left[0][2], 0.1) << "each throws waves on the other";
    const int mirrored[] = {-1, 1, 1, 1, -1, -1};
    for (std::size_t i = 0; i < 6; ++i)
        for (std::size_t part : {0, 1}) EXPECT_NEAR(left[i][part], mirrored[i] * right[i][part], 1e-4) << i;
    const auto bodies = result_records("WBODY");
    ASSERT_EQ(bodies.size(), 2);
    for (const std::vector<real>& body : bodies) EXPECT_NEAR(body[4], 500, 0.1) << "wetted area";
}

/// Walls that go straight on up to the surface give a hull the heave stiffness L / draught.
TEST_F(WholeAnalysis, FindsTheStiffnessInStillWaterWhateverElseIsAskedFor) {
    const struct {
        const char* asked;
        double draught;
        std::function<std::string()> take;  ///< gives cards to add
    } cases[] = {
        {"second order", 10,
         [] {
             take_floating_box();
             return cards("HYD2POTT", {20, 1, 0, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 1, 0, 0, 0, 0, 0}) +
                    cards("HYDENVID", {7, 1, 0, 0, 0, 0, 0});
         }},
        {"a pair of waves, and damping in one of them", 10,
         [] {
             take_floating_box();
             return cards("HYD2POTT", {20, 1, 0, 1, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0}) +
                    cards("HYD2WDIF", {6, 1, 1, 2, 1, 1}) + cards("HYDENVID", {7, 1, 0, 0, 0, 0, 0}) +
                    matrix_card("HYDDMP", 2, {{{4, 4}, 1e6}});
         }},
        {"drift damping with roll damping", 10,
         [] {
             take_floating_box();
             put_field("KORVA1.FEM", "korvaA1", 18, 1);
             return cards("HYDENVID", {4, 1, 0, 0}) + cards("HYDCROLL", {0, 2, 1.19e-6, 0, 1, 0, 5}) +
                    cards("HYDSROLL", {0, -1, 1, 0, 2, 0, 20, 0.5});
         }},
        {"potentials on file", 10,
         [] {
             take_floating_box();
             put_field("KORVA1.FEM", "korvaA1", 2, 300);
             report();
             return std::string();
         }},
        {"pressures that fade out as high as a wave", 10,
         [] {
             take_example("hull-loads");
             put_field("KORVA1.FEM", "HYDLIF", 13, 2);
             return std::string();
         }},
        {"motions of a tank", 5,
         [] {
             take_floating_box();
             take_tank_case();
             return std::string();
         }},
        {"natural periods and damping of members", 15,
         [] {
             take_example("raft");
             put_field("KORVA1.FEM", "korvaA9", 4, 1);
             return matrix_card("HYDCRDM", 0, {{{4, 4}, 0.05}});
         }},
        {"drag in a sea", 15,
         [] {
             take_example("raft");
             for (const auto& [field, value] : {std::pair{13, 2}, {14, 1}, {15, 1}, {16, 20}})
                 put_field("KORVA1.FEM", "korvaA1", field, value);
             std::vector<double> sea{46, 1, 0, 1, 2, 3, -8};
             sea.resize(46);
             return cards("HYDDIR", sea);
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.asked);
        const std::string more = c.take(), saved = file_text("KORVA.RSQ");
        write_file("KORVA1.FEM", std::regex_replace(with("KORVA1.FEM", more), std::regex("HYDWAVE.*\n( .*\n)*"), ""));
        const std::vector<Row> stiffness = table(report(), "HYDROSTATIC RESTORING COEFFICIENT MATRIX", 1);
        EXPECT_TRUE(stiffness.size() == 6 && std::abs(stiffness[2][2] - 10 / c.draught) < 1e-4);
        EXPECT_EQ(file_text("KORVA.RSQ"), saved);
    }
}

/// Four leaning tubes with a pressure area below each, and all mass in a point between them.
void take_raft() { std::filesystem::copy(rooms + "/korva/files/raft", "."); }

// There are no panels, so no other program runs. The motions are found by hand: Morison's equation at five points of
// each tube, with drag linearised by 8/(3 pi) times 1.2 m/s, pressure on the lower ends and waterplanes, then the
// equations of motion.
TEST_F(WholeAnalysis, MovesARaftOfMorisonMembers) {
    take_raft();
    const std::string text = report();
    EXPECT_FALSE(std::filesystem::exists("gadro.log"));
    expect(table(text, "MOTION", 1),
           {{0.0907, 61.0}, {0.1401, 72.7}, {1.0634, -178.6}, {0.3677, -97.4}, {0.4827, 84.0}, {0.0886, -174.6}},
           1.0634);
    expect(table(text, "MOTION", 2),
           {{0.3580, -88.1}, {0.1845, -86.8}, {1.5489, -1.7}, {0.1993, -94.5}, {0.3051, 86.3}, {0.0634, -172.4}},
           1.5489);
    const std::string astray = "FORCES ALONG WET TUBES ARE WRONG, MOST AT NODE   109.";
    EXPECT_EQ(text.find(astray), text.npos);
    change("KORVA1.FEM", "                    101.", "                    109.");
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards("HYDRESLT", {8, 1, 1, 40, 0, 0, 0, 1})));  // needs panels
    EXPECT_NE(report().find(astray), text.npos);
}

// A spring in heave that is there in the first wave alone.
TEST_F(WholeAnalysis, ShowsPeriodsAndDampingOfEachWaveWhereTheyDiffer) {
    take_raft();
    put_field("KORVA1.FEM", "korvaA9", 4, 1);
    std::vector<double> heave(40);
    heave[1] = 1;
    heave[18] = 2000;
    for (const char* added : {"HYDREST", "HYDDMP"}) {
        write_file("KORVA1.FEM", with("KORVA1.FEM", cards(added, heave)));
        const std::string text = report();
        EXPECT_NEAR(natural_period(text, 1, 6), 2.864, 1e-3);
        EXPECT_NEAR(natural_period(text, 2, 4), 8.005, 1e-3);
        EXPECT_EQ(text.find("TOTAL FREQUENCY INDEPENDENT DAMPING MATRIX"), text.npos);
    }
}

// The weight that hangs in the raft is told as numbers, so it stands in none of its members.
TEST_F(WholeAnalysis, LeavesNoLoadOverInASectionOfARaft) {
    take_raft();
    change("KORVA1.FEM", "448.75", "    0.");
    const Vec3d centre{{0, 0, -12}}, radii{{12.5, 12.5, 3}};
    write_file("KORVA1.FEM", with("KORVA1.FEM", cards("korvaA3", {0, 0, -12, 12.5, 12.5, 3, 0, 0, 0, 448.75}) +
                                                    section_of_all(448.75, centre, radii)));
    const std::string text = report();
    EXPECT_NE(text.find("    -F3-        1.0000E+01     -1.0000E+01"), text.npos) << "buoyancy and weight";
    const auto loads = result_records("W1SFORCE");
    ASSERT_EQ(loads.size(), 2);
    for (const std::vector<real>& load : loads)
        expect_equal(std::span(load).subspan(5), std::vector<real>(12), 0.02f);  // kN and kNm
}

// Panels have the columns, members the braces between them, and lines hold both. Without drag all are in balance.
TEST_F(WholeAnalysis, LeavesNoLoadOverInASectionOfASemisubmersible) {
    take_example("semisubmersible");
    put_field("KORVA1.FEM", "korvaA1", 13, 0);
    put_field("KORVA1.FEM", "korvaA1", 20, 1);  // forces of lines on file
    write_file("KORVA1.FEM", with("KORVA1.FEM", section_of_all(2.52393e7, {}, {{32, 32, 38}})));
    report();
    const auto loads = result_records("W1SFORCE"), exciting = result_records("W1EXFORC");
    ASSERT_EQ(std::tuple(loads.size(), exciting.size()), std::tuple(48, 48));
    constexpr std::size_t sway = 2;
    real left_over = 0, most = 0;
    for (std::size_t i = 0; i < loads.size(); ++i) {
        keep_worst(left_over, std::hypot(loads[i][5 + sway], loads[i][6 + sway]));
        most = std::max(most, std::hypot(exciting[i][4 + sway], exciting[i][5 + sway]));
    }
    EXPECT_LT(left_over, 1e-4 * most);

    // All lines together pull by minus their stiffness times the motion. Along x and y the pull at rest has a share, as
    // these axes turn with the hull.
    constexpr int stiffness_of_lines = 32;
    const auto matrices = result_records("W1MATRIX"), motions = result_records("W1MOTION");
    const auto stiffness = std::ranges::find(matrices, stiffness_of_lines, [](const auto& v) { return int(v[5]); });
    ASSERT_TRUE(stiffness != matrices.end() && motions.size() == 48);
    std::map<real, std::map<int, cplx>> pull;  // forces are the components 1 to 3, moments 10 to 12
    for (const std::vector<real>& v : result_records("WGRESPON")) pull[v[3]][int(v[7])] += cplx(v[9], v[10]);
    ASSERT_EQ(pull.size(), 48);
    for (const std::vector<real>& v : motions)
        for (int i = 2; i < 6; ++i) {
            cplx sum = pull[v[2]][i < 3 ? i + 1 : i + 7];
            for (int j = 0; j < 6; ++j) sum += (*stiffness)[6 + i + 6 * j] * cplx(v[4 + 2 * j], v[5 + 2 * j]);
            EXPECT_LT(std::abs(sum), 100) << v[2] << ' ' << i;
        }
}

// The hull of the box is also one upright tube with a pressure area below it, and point masses carry its mass. Panels
// load the tube in the first wave, Morison's equation in the second, which is too long for them.
TEST_F(WholeAnalysis, LeavesNoForceOverOnADualModel) {
    std::filesystem::copy(rooms + "/korva/files/dual-box", ".");
    const std::string text = report();
    const auto forces = result_records("W1SFORCE"), exciting = result_records("W1EXFORC");
    ASSERT_EQ(std::tuple(forces.size(), exciting.size()), std::tuple(2, 2));
    for (int wave : {0, 1}) {
        EXPECT_GT(std::abs(exciting[wave][4 + 1]), 1e6) << "surge";
        expect_equal(std::span(forces[wave]).subspan(5), std::vector<real>(6), 100);  // N
        expect_equal(std::span(forces[wave]).last(2), std::vector<real>(2), 1000);    // Nm of yaw
    }
    // Morison's equation knows no moment of a tube's own waterplane, but the hull has it.
    expect_equal(std::span(forces[0]).subspan(5), std::vector<real>(12), 100);
    EXPECT_NE(text.find("DYNAMIC SECTIONAL LOADS ON THE MORISON MODEL:"), text.npos);
    EXPECT_NE(text.find("-4.8-  WAVE LENGTH NO.:  2"), text.npos) << "also without panels";
    EXPECT_EQ(text.find("SECTIONAL LOADS ON THE COMPOSITE MODEL:"), text.npos) << "has the pressures twice";

    // The second wave is the same when the first is too long as well.
    put_field("KORVA1.FEM", "korvaA1", 11, 50);
    report();
    const auto in_long_waves = result_records("W1SFORCE");
    ASSERT_EQ(in_long_waves.size(), 2);
    expect_equal(in_long_waves[1], forces[1], 1);
}

// One member stands for the whole hull, so it has all of the force. Stiff springs leave the hull its heave, which the
// water climbs at the waterline. Two walls lean, both outwards: the heave of second order, whose waves load the member
// but don't count as exciting force, pushes it neither way.
TEST_F(WholeAnalysis, LoadsADualMemberAtTheSumFrequency) {
    std::filesystem::copy(rooms + "/korva/files/dual-box", ".");
    write_file("BOX.GDF",
               "Two walls lean, half of it\n10. 9.80665\n0 1\n4\n"
               " 9   0 -10   9  10 -10  11  10   0  11   0   0\n"
               " 9  10 -10  -9  10 -10 -11  10   0  11  10   0\n"
               "-9  10 -10  -9   0 -10 -11   0   0 -11  10   0\n"
               "-9   0 -10  -9  10 -10   9  10 -10   9   0 -10\n");
    put_field("KORVA1.FEM", "korvaA1", 5, 2);
    put_field("KORVA1.FEM", "HYDMODID", 6, 1);
    put_field("KORVA1.FEM", "korvaC2", 5, 4);  // panels of the member
    put_field("KORVA1.FEM", "korvaA1", 1, 3);
    put_field("KORVA1.FEM", "korvaA1", 6, 1);      // load files of beams
    put_field("KORVA1.FEM", "korvaA1", 11, 1000);  // no wave is too long for the panels
    put_field("KORVA1.FEM", "korvaA8", 3, 1);
    std::vector<double> springs(40);
    for (int mode : {0, 1, 3, 4, 5}) springs[4 + 7 * mode] = 1e13;
    write_file("KORVA1.FEM",
               with("KORVA1.FEM", cards("HYDREST", springs) + cards("HYDENVID", {4, 1, 0, 0}) +
                                      cards("HYD2POTT", {20, 1, 0, 1, 1, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 2}) +
                                      cards("HYDLIF", {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1})));
    EXPECT_EQ(report().find("LINEARISE IT IN A SEA"), std::string::npos) << "it has no drag";
    const auto forces = result_records("W2EXFSUM");
    std::map<int, std::vector<real>> loads;
    for (const std::vector<real>& load : records_of("BNLOAD", "L1.FEM")) loads[int(load[0])] = load;
    ASSERT_EQ(forces.size(), 4) << "each wave with each";
    EXPECT_GT(std::abs(forces[0][4]), 5e4) << "surge";
    for (int pair = 0; pair < 4; ++pair)
        for (int i : {0, 1, 5}) {
            const std::vector<real>& load = loads.at(4 + pair);  // behind still water and two waves
            EXPECT_NEAR(load[6 + i], forces[pair][4 + 2 * i], 100) << pair << i;
            EXPECT_NEAR(load[12 + i], forces[pair][5 + 2 * i], 100) << pair << i;
        }
}

// The same raft held fast in a wave with current. The forces are those of Morison's equation, summed by hand over the
// parts that the wave reaches at each phase.
TEST_F(WholeAnalysis, LoadsARaftInTimeSteps) {
    take_raft();
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    put_field("KORVA1.FEM", "korvaA1", 1, 3);
    put_field("KORVA1.FEM", "korvaA1", 6, 1);  // load files of beams
    put_field("KORVA1.FEM", "korvaA8", 3, 1);
    constexpr double up_to_the_surface = 11, quadratic_drag = 1, quarter = 0.7853981;
    write_file("KORVA1.FEM",
               with("KORVA1.FEM", cards("korvaD1", {up_to_the_surface, quadratic_drag, 4, 0, quarter}) +
                                      cards("korvaD3", {0, 1.5, 0.3, 1}) + cards("korvaD3", {-20, 0.5, 0.3, 1}) +
                                      cards("korvaA6", {1, 2, 1, 0, -5})));
    const std::string text = report();
    EXPECT_NE(text.find("SECTIONAL LOADS ON THE MORISON MODEL ARE NOT IMPLEMENTED"), text.npos);
    for (const char* row : {"   1    0.0       3.2408E-02  2.9166E-02  8.6269E-03  1.8929E-02 -2.2851E-02  8.8230E-03",
                            "   4  135.0      -2.9995E-02 -1.2234E-02 -3.0275E-03 -1.0707E-02  2.7355E-02 -1.3970E-03"})
        EXPECT_NE(text.find(row), text.npos) << row;
}

}  // namespace
}  // namespace korva
