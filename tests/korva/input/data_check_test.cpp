// The data check of the floating box, run as a user runs it.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "korva/main/tank_case.h"
#include "support/box_models.h"

namespace {

class DataCheck : public testing::Test {
protected:
    void SetUp() override { take_box(); }

    /// Runs korva and gives its report. The exit code must tell of errors.
    static std::string report() {
        const int code = exit_code(programs + "/korva </dev/null >terminal 2>&1");
        const std::string text = file_text("KORVA1.LIS");
        EXPECT_EQ(code, text.find("E R R O R") == text.npos ? 0 : 1) << text;
        return text;
    }

private:
    ScratchDirectory directory_;
};

/// The value behind a symbol, "GM4       = 5.33333E+00"; NaN when the report doesn't have it.
double value(const std::string& report, std::string symbol) {
    symbol.resize(10, ' ');
    const std::size_t at = report.find(symbol + "=");
    return at == report.npos ? NAN : std::atof(report.c_str() + at + 11);
}

void expect_the_box(const std::string& report) {
    const std::pair<const char*, double> values[] = {
        {"VOL 1", 4000},  {"VOL 2", 4000},  {"VOL 3", 4000},    {"WPLA", 400},      {"ZCB", -5},
        {"GM4", 5.33333}, {"GM5", 5.33333}, {"C33", 4.02073e6}, {"C44", 2.14439e8}, {"C55", 2.14439e8},
        {"C34", 0},       {"C35", 0},       {"C45", 0},         {"C46", 0},         {"C56", 0}};
    for (const auto& [symbol, expected] : values)
        EXPECT_NEAR(value(report, symbol), expected, 1e-5 * std::abs(expected) + 1e-3) << symbol;
    EXPECT_LT(std::abs(value(report, "DZ")), 1e-4);
    for (const char* end : {"DATACHECK SUCCESFULLY COMPLETED.", "D A T A C H E C K   F I N I S H E D",
                            "P R O G R A M   N O R M A L  E N D"})
        EXPECT_NE(report.find(end), report.npos) << end;
}

TEST_F(DataCheck, FindsTheSameBoxInEachDescription) {
    for (const BoxModel& model :
         {BoxModel{}, BoxModel{false, true}, BoxModel{true, false}, BoxModel{false, false, 20}}) {
        SCOPED_TRACE(testing::Message() << model.symmetric_x << model.symmetric_y);
        take_box(model);
        expect_the_box(report());
    }
    take_box(BoxModel{});
    change("BOX.GDF", "\n3\n", "\n4\n0 0 0 0 10 0 10 10 0 10 0 0\n");  // with a lid
    expect_the_box(report());
}

TEST_F(DataCheck, KnowsTheBoxByALengthFarAboveIt) {
    take_box(BoxModel{true, true, 3000});
    const std::string printed = report();
    EXPECT_NE(printed.find("THE CHARACTERISTIC LENGTH IS ABOVE TEN TIMES"), printed.npos);
    EXPECT_NEAR(value(printed, "ZCB"), -5, 1e-3);
    EXPECT_NEAR(value(printed, "GM4"), 5.33333, 1e-3);
}

// Turned by a quarter, the first panel is the wall at y = -10 of the input. The end of a tube looks up along it.
TEST_F(DataCheck, TellsNormalsAlongTheAxesOfTheirModel) {
    const auto turned = [](std::vector<double> model) {
        model.insert(model.end(), {0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
        return model;
    };
    put_card("KORVA1.FEM", "HYDMODID", turned({24, 1, 11, 0, 1, 1, 1}));
    EXPECT_NE(report().find("0.000    -10.000    -10.000   0.0000  1.0000  0.0000"), std::string::npos);
    take_example("raft");
    put_card("KORVA1.FEM", "HYDMODID", turned({24, 1, 2, 1, 0, 0, 0}));
    EXPECT_NE(report().find("1.000E+01  8.000E+00 -1.500E+01  7.069E+00 -1.937E-01 -1.550E-01"), std::string::npos);
}

/// Without planes of symmetry.
constexpr BoxModel whole_model{false, false};

/// The box with its centre of gravity 5 mm beside its middle, little stability, and 100 kg too much.
void take_heeling_box(double units_in_metre, bool whole, double x, double y) {
    const BoxModel model{!whole, !whole};
    take_box(model);
    const double u = units_in_metre, side = 5e-3;
    std::vector<BoxPanel> panels = box_panels(model);
    for (BoxPanel& panel : panels)
        for (auto& v : panel) v = {(v[0] + x) * u, (v[1] + y) * u, v[2] * u};
    write_panels({!whole, !whole, 20 * u}, panels, 9.80665 * u);
    put_card("KORVA1.FEM", "korvaA2", {20 * u, 0, 0, 0, 1025 / (u * u * u), 1000 * u, 0, 0, 0, 9.80665 * u});
    const double far = 50 * u;
    put_card("KORVA1.FEM", "korvaA3",
             {x * u, (y + side) * u, -2 * u, far, far, far, u * u, 2 * u * u, 3 * u * u, 4.1001e6});
}

TEST_F(DataCheck, FindsTheSameStabilityInAnyUnitAndAxes) {
    const struct {
        double units_in_metre;
        bool whole;
        double x, y;
    } cases[] = {{1, false, 0, 0}, {1000, false, 0, 0}, {1, true, 30, -20}};
    for (const auto& [units, whole, x, y] : cases) {
        SCOPED_TRACE(testing::Message() << units << whole);
        take_heeling_box(units, whole, x, y);
        const std::string printed = report();
        EXPECT_NEAR(value(printed, "GM4") / units, 1. / 3, 1e-4);
        EXPECT_NEAR(value(printed, "GM5") / units, 1. / 3, 1e-4);
        EXPECT_NEAR(value(printed, "ALFAX"), -0.8594, 1e-3);
        for (const auto& [symbol, product] : {std::pair("XYRAD", 1), {"XZRAD", 2}, {"YZRAD", 3}})
            EXPECT_NEAR(value(printed, symbol) / (units * units), product, 1e-4) << symbol;
        // The moment of the weight about the origin less that of the buoyancy.
        const double gravity = units * units * 9.80665;
        EXPECT_NEAR(value(printed, "C46") / gravity, 100 * x, 30);
        EXPECT_NEAR(value(printed, "C56") / gravity, 100 * y + 4.1001e6 * 5e-3, 30);
        EXPECT_EQ(printed.find("TOLCG IS EXCEEDED."), printed.npos);
        EXPECT_EQ(printed.find("YG, XYRAD AND YZRAD SHOULD BE ZERO") == printed.npos, whole);
    }
}

TEST_F(DataCheck, CountsTheLiquidOfATankInTheStability) {
    std::filesystem::remove("KORVA1.FEM");
    korva::take_tank_case(3);
    put_field("KORVA1.FEM", "korvaA1", 1, 1);
    const std::string printed = report();
    // Water: 20 x 10 x 5 m; liquid: 3 x 4 x 2 m in a corner, 3 m below the surface.
    const double hull = 999400 / 1025. * 2 - 1000 * 2.5, density = 800 / 1025.;
    EXPECT_NEAR(value(printed, "GM4"), (20 * 1e3 / 12 + hull + density * (24 * 3 - 3 * 64 / 12.)) / 1000, 1e-4);
    EXPECT_NEAR(value(printed, "GM5"), (10 * 8e3 / 12 + hull + density * (24 * 3 - 4 * 27 / 12.)) / 1000, 1e-4);
    EXPECT_NE(printed.find("RHO*VOL   = 1.92000E+04"), printed.npos) << "24 m3 of 800 kg";
}

// The cut lies midway in the hull's panels, which count half on each side, but beside the middle of the tank's.
TEST_F(DataCheck, FindsACutThroughPanelsOfATank) {
    std::filesystem::remove("KORVA1.FEM");
    korva::take_tank_case();
    put_field("KORVA1.FEM", "korvaA1", 1, 1);
    change("KORVA1.FEM", "IEND", cards("korvaA6", {1, 3, 0, 0}) + "IEND");
    EXPECT_NE(report().find("PANELS REACH OVER THIS CUT"), std::string::npos);
}

// What counts too much on one side of the hull counts too little on the other.
TEST_F(DataCheck, FindsACutAskewThroughPanels) {
    take_heeling_box(1, true, 0, 0);
    std::vector<BoxPanel> panels = box_panels(whole_model);
    for (BoxPanel& panel : panels)
        for (auto& v : panel) v = {0.8 * v[0] - 0.6 * v[1], 0.6 * v[0] + 0.8 * v[1], v[2]};
    write_panels({false, false, 20}, panels);
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    change("KORVA1.FEM", "IEND", cards("korvaA6", {1, 2, 0, 0}) + "IEND");
    EXPECT_NE(report().find("PANELS REACH OVER THIS CUT"), std::string::npos);
}

TEST_F(DataCheck, TellsAHullOnTheSeaBedFromOneWithAHole) {
    put_field("KORVA1.FEM", "korvaA2", 6, 10.1);
    EXPECT_NE(report().find("PANELS LIE TOO CLOSE ABOVE THE SEA BED"), std::string::npos);
    put_field("KORVA1.FEM", "korvaA2", 6, 10);
    EXPECT_EQ(report().find("PANELS LIE TOO CLOSE ABOVE THE SEA BED"), std::string::npos);
    change("BOX.GDF", "\n3\n", "\n2\n");  // without its bottom
    const std::string on_bed = report();
    EXPECT_EQ(on_bed.find("THE THREE VOLUMES DIFFER."), std::string::npos);
    EXPECT_NE(on_bed.find("NOTHING CARRIES IT THERE."), std::string::npos);
    change("BOX.GDF", "10. 0. -10.  10. 10. -10.  10. 10. 0.  10. 0. 0.",
           "10. 0. 0.  10. 10. 0.  10. 10. -10.  10. 0. -10.");
    change("BOX.GDF", "10. 10. -10.  0. 10. -10.  0. 10. 0.  10. 10. 0.",
           "10. 10. 0.  0. 10. 0.  0. 10. -10.  10. 10. -10.");
    EXPECT_NE(report().find("ERROR IN INPUT ***\n     THE NORMALS OF THE PANELS POINT INTO THE FLUID."),
              std::string::npos);
}

// Their longest sides are 10 m long, the last ones 5 m.
TEST_F(DataCheck, FindsPanelsInTheSurfaceThatAreTooLargeForAWave) {
    const struct {
        std::string wave;
        double lowered;
        bool warned;
    } cases[] = {{"30.1", 0, false}, {"28.0", 0, true}, {"28.0", 1, false}};
    for (const auto& [wave, lowered, warned] : cases) {
        take_box(BoxModel{});
        change("KORVA1.FEM", " 1.       12.649111", " 0.            " + wave);
        std::vector<BoxPanel> panels = box_panels(BoxModel{});
        for (BoxPanel& panel : panels)
            for (auto& corner : panel) corner[0] /= 2, corner[2] -= lowered;
        write_panels(BoxModel{}, panels);
        const std::string printed = report();
        EXPECT_EQ(printed.find("PANELS ARE TOO LARGE FOR THE SHORTEST WAVES") != printed.npos, warned) << wave;
        EXPECT_EQ(printed.find("IS    10.000. THE SHORTEST WAVE NEEDS     3.500 OR LESS.") != printed.npos, warned);
    }
}

// Laid flat, its panels leave gaps of 1 percent.
TEST_F(DataCheck, FindsOneWrongPanelInABentHull) {
    using Point = std::array<double, 3>;
    const auto corner = [](int i, int k, int side) -> Point {
        const double x = i / 4. - 1, z = k / 8. - 1;
        return {5 * x + 5, side * (1 - x * x) * (1 - z * z), 0.6 * z};
    };
    std::vector<BoxPanel> hull;
    for (int i = 0; i < 8; ++i)
        for (int k = 0; k < 8; ++k) {
            hull.push_back({corner(i, k, -1), corner(i + 1, k, -1), corner(i + 1, k + 1, -1), corner(i, k + 1, -1)});
            hull.push_back({corner(i, k, 1), corner(i, k + 1, 1), corner(i + 1, k + 1, 1), corner(i + 1, k, 1)});
        }
    take_box(whole_model);
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    const auto warned = [](const std::vector<BoxPanel>& panels) {
        write_panels(whole_model, panels);
        return report().find("THE THREE VOLUMES DIFFER.") != std::string::npos;
    };
    EXPECT_FALSE(warned(hull));
    constexpr int wrong = 60;
    std::vector<BoxPanel> missing = hull, turned = hull, twice = hull;
    missing.erase(missing.begin() + wrong);
    std::ranges::reverse(turned[wrong]);
    twice.push_back(hull[wrong]);
    for (const std::vector<BoxPanel>& panels : {missing, turned, twice}) EXPECT_TRUE(warned(panels));
    std::erase_if(hull, [](const BoxPanel& panel) { return panel[0][1] + panel[2][1] < 0; });
    EXPECT_TRUE(warned(hull)) << "half of it, told as the whole";
}

// 12 sides stand under 24: between them 3 percent of the section are open.
TEST_F(DataCheck, TakesNoSliversForAHole) {
    std::vector<BoxPanel> column;
    const auto stack = [&column](int sides, double low) {
        for (int i = 0; i < sides; ++i) {
            const double a = 2 * M_PI * i / sides, b = 2 * M_PI * (i + 1) / sides;
            const std::array<double, 3> middle{0, 0, low}, from{5 * std::cos(a), 5 * std::sin(a), low},
                to{5 * std::cos(b), 5 * std::sin(b), low};
            if (low == -8) column.push_back({middle, to, from, from});
            for (int k = 0; k < 4; ++k) {
                BoxPanel& panel = column.emplace_back(BoxPanel{from, to, to, from});
                for (int j = 0; j < 4; ++j) panel[j][2] += j < 2 ? k : k + 1;
            }
        }
    };
    stack(12, -8);
    stack(24, -4);
    take_box(whole_model);
    put_field("KORVA1.FEM", "korvaA1", 3, 2);  // fixed
    write_panels(whole_model, column);
    EXPECT_EQ(report().find("THE THREE VOLUMES DIFFER."), std::string::npos);
    column.erase(column.begin(), column.begin() + 5);
    write_panels(whole_model, column);
    EXPECT_NE(report().find("THE THREE VOLUMES DIFFER."), std::string::npos);
}

// The second is half as large. Both have their origin 5 m down.
TEST_F(DataCheck, TellsHullsThatTouchFromThoseThatStandInEachOther) {
    std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", "T1.FEM");
    const std::string run = cards("korvaA1", {1, 0, 2, 2, 1, 0, 0, 1, 1, 1, 0, 0}) +
                            cards("korvaA2", {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665, 0, 0}) +
                            cards("korvaA4", {0, 1, 0, 0}) + cards("korvaA8", {0, 1, 0, 0}) +
                            cards("korvaA9", {0, 0, 0, 0}) + cards("HYDWAVE", {0, 1, 8, 1, 0, 0, 0, 0});
    for (const auto& [apart, warned] : {std::pair(16., false), {15., false}, {14., true}, {0., true}}) {
        std::string bodies;
        for (const double body : {1, 2}) {
            const double x = body == 1 ? -5 : apart - 5, s = 1 / body;
            bodies +=
                cards("HYDSTRID", {24, body, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 3, -5, 1, 0}) +
                cards("HYDMODID", {24, body, 1, 1, 0, 0, 0, s, 0, 0, 0, 0, s, 0, 0, 0, 0, s, 0, 0, 0, 5, 1, 0});
        }
        write_file("KORVA1.FEM", run + bodies + cards("IEND", {0, 0, 0, 0}));
        EXPECT_EQ(report().find("BODIES 1 AND 2 STAND IN EACH OTHER.") != std::string::npos, warned) << apart;
    }
}

TEST_F(DataCheck, FindsWaterThatIsMissingAroundTheHull) {
    const auto placed = [](double cosine, double sine, double x = 1e-14) {
        return cards("HYDSTRID",
                     {24, 1, 100, 0, 0, 0, 0, cosine, sine, 0, 0, -sine, cosine, 0, 0, 0, 0, 1, 0, x, 0, 0, 1, 0});
    };
    const struct {
        const char* file;
        std::string from, to;
        const char* warning;
    } cases[] = {{"KORVA1.FEM", "IEND", placed(1, -3e-7) + "IEND", ""},  // a whole turn
                 {"KORVA1.FEM", "IEND", placed(0.8, 0.6) + "IEND",
                  "FILL  28 PERCENT OF THE PARTITION CIRCLE OF RADIUS 125.\n"
                  "     CORRECT THE RADIUS, OR GIVE THE WATER PANELS ON ALL SIDES."},
                 {"KORVA1.FEM", "IEND", placed(1, 0, 20) + "IEND", "GIVE THE WATER PANELS AT Y > 0 ALONE."},
                 {"WATER.FDF", "160 16", "0 16", ""},
                 {"WATER.FDF", "\n125\n", "\n200.5\n", "FILL  39 PERCENT OF THE PARTITION CIRCLE OF RADIUS 200.5."},
                 {"WATER.FDF", "\n125\n", "\n100\n", "FILL 156 PERCENT OF THE PARTITION CIRCLE OF RADIUS 100."},
                 {"KORVA1.FEM", "11.              0.\n                      2.              0.",
                  "1.              2.\n                      0.            125.", "NO FREE SURFACE PANELS WITHIN"}};
    for (const auto& [file, from, to, warning] : cases) {
        take_example("slow-drift");
        write_file("T2.FEM", cards("IDENT", {1, 2, 3, 0}) + cards("IEND", {0, 0, 0, 0}));
        put_field("KORVA1.FEM", "korvaA1", 1, 1);
        change(file, from, to);
        const std::string printed = report();
        EXPECT_EQ(printed.find("* WARNING *") != printed.npos, *warning != 0) << to;
        EXPECT_NE(printed.find(warning), printed.npos) << to;
    }
}

TEST_F(DataCheck, KnowsAWrongWeightThoughASpringHidesIt) {
    std::vector<double> spring(40);
    spring[0] = 40, spring[4 + 14] = 1e9;  // in heave
    put_card("KORVA1.FEM", "HYDREST", spring);
    EXPECT_EQ(report().find("* WARNING *"), std::string::npos);
    put_field("KORVA1.FEM", "korvaA3", 10, 4.15e6);
    EXPECT_NE(report().find("F3 IS ABOVE 1 PERCENT OF THE BUOYANCY."), std::string::npos);
    std::vector<double> foundation = spring;
    for (int i = 0; i < 6; ++i) foundation[4 + 7 * i] = i < 3 ? 1e9 : 1e12;
    put_card("KORVA1.FEM", "HYDREST", foundation);
    EXPECT_EQ(report().find("* WARNING *"), std::string::npos);
    // A hinge at its bottom.
    foundation[4 + 7 * 4] = 1e11, foundation[4 + 4] = foundation[4 + 6 * 4] = -1e10;
    put_card("KORVA1.FEM", "HYDREST", foundation);
    EXPECT_NE(report().find("F3 IS ABOVE 1 PERCENT OF THE BUOYANCY."), std::string::npos);

    // Under water 40 percent of the buoyancy pull at a line.
    std::vector<BoxPanel> buoy = box_panels(whole_model);
    for (BoxPanel& panel : buoy)
        for (auto& corner : panel) corner[2] -= 2;
    buoy.push_back({{{-10, -10, -2}, {10, -10, -2}, {10, 10, -2}, {-10, 10, -2}}});
    take_box(whole_model);
    write_panels(whole_model, buoy);
    put_card("KORVA1.FEM", "korvaA3", {0, 0, -9, 11, 11, 11, 0, 0, 0, 2.46e6});
    for (const double held : {1e9, 0.}) {
        spring[4 + 14] = held;
        put_card("KORVA1.FEM", "HYDREST", spring);
        for (const auto& [percent, warned] : {std::pair(30., true), {50., false}}) {
            put_field("KORVA1.FEM", "korvaA1", 9, percent);
            EXPECT_EQ(report().find("F3 IS ABOVE 1 PERCENT") != std::string::npos, warned) << held << ' ' << percent;
        }
    }
}

// Of two barges one is held as a quay.
TEST_F(DataCheck, FindsAFloatingHullThatIsCutAtTheSeaBed) {
    std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", "T1.FEM");
    const auto diagonal = [](std::vector<double> record, double translations, double rotations) {
        record.resize(42);
        for (int i = 0; i < 6; ++i) record[6 + 7 * i] = i < 3 ? translations : rotations;
        return cards("W1MATRIX", record);
    };
    std::string bodies = diagonal({42, 3, 1, 1, 0, 34}, 1e14, 1e18);
    for (const double body : {1, 2})
        bodies +=
            diagonal({42, body, body, body, 0, 11}, 6.15e5, 2e7) +
            cards("HYDSTRID", {24, body, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 30 * body, 0, 0, 1}) +
            cards("HYDMODID", {24, body, 1, 1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
    write_file("KORVA1.FEM", cards("korvaA1", {1, 0, 1, 2, 1, 0, 0, 1, 0, 0, 0, 0}) +
                                 cards("korvaA2", {10, 0, 0, 0, 1025, 3, 0, 0, 0, 9.80665, 0, 0}) +
                                 cards("korvaA4", {0, 1, 0, 0}) + cards("korvaA8", {0, 1, 0, 0}) +
                                 cards("korvaA9", {0, 0, 0, 0}) + cards("HYDWAVE", {0, 1, 8, 1, 0, 0, 0, 0}) + bodies +
                                 cards("IEND", {0, 0, 0, 0}));
    const std::string printed = report();
    const std::size_t warning = printed.find("THE HULL ENDS AT THE SEA BED");
    EXPECT_EQ(warning, printed.rfind("THE HULL ENDS AT THE SEA BED"));
    EXPECT_GT(warning, printed.find("FOR STRUCTURE NUMBER     ***  2"));
    EXPECT_NE(warning, printed.npos);
    // Without its bottom it has no stability either, but for what holds it.
    EXPECT_GT(printed.find("IS NOT STABLE."), warning);
    EXPECT_NE(printed.find("IS NOT STABLE."), printed.npos);
}

// The model of the first counts heights from 1 m above the water.
TEST_F(DataCheck, GivesPointsOfABodyAsTheInputCountsThem) {
    take_example("two-barges");
    put_field("KORVA1.FEM", "korvaA1", 1, 1);
    put_card("KORVA1.FEM", "HYDMODID", {24, 1, 1, 1, 1, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 1, 1});
    for (const auto& [field, moment] : {std::pair(11, 2.05e7), {16, -2.05e7}, {26, -2.05e7}, {31, 2.05e7}})
        put_field("KORVA1.FEM", "W1MATRIX", field, moment);  // 2 m above the water
    const std::string printed = report(), second = printed.substr(printed.find("FOR STRUCTURE NUMBER     ***  2"));
    EXPECT_NEAR(value(printed, "-ZLOC"), -1, 1e-5);
    EXPECT_NEAR(value(printed, "ZG"), 1, 1e-5);
    EXPECT_NEAR(value(printed, "ZCB"), -3, 1e-5);
    EXPECT_NEAR(value(second, "ZG"), 1, 1e-5);
}

// Two barges that can't roll against each other carry loads that hang high above them.
TEST_F(DataCheck, TellsBodiesThatFallOverTogether) {
    for (const auto& [pull, stable] : {std::pair(3e8, true), {3.3e8, false}}) {
        take_example("two-barges");
        put_field("KORVA1.FEM", "korvaA1", 1, 1);
        std::string joint;
        for (const double moves : {1, 2})
            for (const double feels : {1, 2}) {
                std::vector<double> record{42, 20 + 2 * moves + feels, moves, feels, 0, 34};
                record.resize(42);
                record[6 + 21] = moves == feels ? 1e10 - pull : -1e10;
                joint += cards("W1MATRIX", record);
            }
        change("KORVA1.FEM", "IEND", joint + "IEND");
        EXPECT_EQ(report().find("IS NOT STABLE.") == std::string::npos, stable) << pull;
    }
}

// Its lines are made fast at the bow, and their pull takes 0.651 m of a centre of gravity astern.
TEST_F(DataCheck, CountsThePullOfLinesInTheBalance) {
    for (const auto& [x, refused] : {std::pair(-0.651, false), {0.651, true}}) {
        take_example("semisubmersible");
        put_field("KORVA1.FEM", "korvaA1", 1, 1);
        put_field("KORVA1.FEM", "korvaA3", 1, x);
        change("KORVA1.FEM", "102.              0.            102.", "101.              0.            101.");
        change("KORVA1.FEM", "103.              0.            103.", "104.              0.            104.");
        EXPECT_EQ(report().find("TOLCG IS EXCEEDED.") != std::string::npos, refused) << x;
    }
}

TEST_F(DataCheck, TakesOffTheStiffnessOfLinesAndLegsAlone) {
    take_example("semisubmersible");
    put_field("KORVA1.FEM", "korvaA1", 1, 1);
    const auto without_lines = [](const std::string& printed) {
        return value(printed.substr(printed.find("MOORING ELEMENTS NOT INCLUDED")), "GM4");
    };
    const double alone = without_lines(report());
    std::vector<double> spring{42, 1, 1, 1, 0, 34};
    spring.resize(42);
    spring[6 + 21] = 5e8;  // against roll
    change("KORVA1.FEM", "IEND",
           cards("W1MATRIX", spring) + cards("korvaB2", {7, 9, 0, 0, 101, 0, 0, 0, 31}) +
               cards("korvaB3", {31, 0, 0, 270, 0, 2e6, 4e7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7}) + "IEND");
    const std::string printed = report();
    EXPECT_NEAR(without_lines(printed), alone + 5e8 / (9.80665 * value(printed, "RHO*VOL")), 1e-4);
    // Four lines with 1.5 MN at 45 degrees, and the leg.
    const std::string label = "VERTICAL PRETENSION OF MOORING AND TLP ELEMENTS ";
    EXPECT_NEAR(std::atof(printed.c_str() + printed.find('=', printed.find(label)) + 1), 6.24264e6, 10);
}

TEST_F(DataCheck, SaysWhatDoesNotFit) {
    constexpr const char* program_error = "P R O G R A M    E R R O R    D E T E C T E D";
    constexpr const char* input_errors = "I N P U T    E R R O R S    D E T E C T E D";
    const struct {
        const char *file, *from, *to;
        std::vector<const char*> seen;
    } cases[] = {
        {"KORVA1.FEM", "1000.", "0.", {"THE DEPTH MUST ALWAYS BE GIVEN IN THIS VERSION.", input_errors}},
        {"KORVA1.FEM", " 4.1E6", "4.15E6", {"-1.2195", "TOLWL IS EXCEEDED.", "A TOTAL OF   1 ERRORS", input_errors}},
        {"KORVA1.FEM", " 7.              0.", "20.              0.", {"NO BODY HAS THESE RADII OF GYRATION."}},
        {"KORVA1.FEM", "-7. ", "-9. ", {"A RADIUS OF GYRATION IS TOO SMALL FOR THIS CENTRE OF GRAVITY."}},
        {"KORVA1.FEM",
         "IEND",
         "korvaD2              -3.              9.              0.\n"
         "korvaD2             -10.              9.              0.\n"
         "korvaD2             10.3              9.              0.\n"
         "korvaD2              11.              9.              0.\nIEND",
         {"THAT LIE IN THE HULL OR ON IT.\n     POINT     1     2\n",
          "5 PERCENT OF A PANEL'S SIZE.\n     POINT     3\n"}},
        {"KORVA1.FEM",
         "IEND",
         "HYDSTRID             24.              1.             10.              0.\n"
         "                      0.              0.              0.              1.\n"
         "                      0.              0.              0.              0.\n"
         "                      1.              0.              0.              0.\n"
         "                      0.              1.              0.              0.\n"
         "                  21000.              0.              1.              0.\n"
         "korvaD2               3.          21003.             -5.              0.\nIEND",
         {"ABOVE 1000 TIMES ITS LARGEST EXTENT FROM THE ORIGIN", "THAT LIE IN THE HULL OR ON IT."}},
        {"BOX.GDF", "10. 9.8", "9. 9.8", {"Characteristic length from GDF is", "9.000", program_error}},
        {"BOX.GDF", "1 1", "0 1", {"The symmetry options on the GDF file", program_error}},
        {"BOX.GDF",
         "\n0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "",
         {"ERROR READING GDF FILE, PANEL", " 3\n", program_error}},
        {"BOX.GDF",
         "10. 10. 0.  10. 0. 0.",
         "10. 10. 1.  10. 0. 0.",
         {"PANEL NO.     1 OF THE PANEL FILE RISES", input_errors}},
        {"BOX.GDF", "\n3\n", "\n0\n", {"NO PANEL ELEMENT IS FOUND FOR BODY NO.   1", input_errors}},
        {"BOX.GDF",
         "0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "10. 0. -10.  10. 10. -10.  0. 10. -10.  0. 0. -10.",
         {"THE THREE VOLUMES DIFFER. THE HULL HAS A HOLE"}},
        {"BOX.GDF", "\n3\n", "\n15001\n", {"MAXIMUM NUMBER OF BASIC PANELS EXCEEDED. MAXIMUM IS 15000", input_errors}},
        {"BOX.GDF",
         "0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "0. 0. -10.  0. 0. -10.  0. 0. -10.  0. 0. -10.",
         {"GERATED PANEL HAS ZERO AREA.", "panel I=3", "geometric quantities for body N=1", input_errors}},
    };
    for (const auto& c : cases) {
        for (const char* file : {"KORVA1.FEM", "BOX.GDF"}) std::filesystem::remove(file);
        take_box();
        change(c.file, c.from, c.to);
        const std::string printed = report();
        for (const char* text : c.seen) EXPECT_NE(printed.find(text), printed.npos) << text;
    }
}

}  // namespace
