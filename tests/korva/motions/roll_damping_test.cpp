// The viscous roll damping of a barge, 100 x 20 x 8 m, with bilge keels over half its length.
#include "korva/motions/roll_damping.h"

#include <cmath>
#include <numbers>

#include "floating_bodies.h"
#include "korva/motions/roll_history.h"
#include "support/run_store.h"

namespace korva {
namespace {

// The displacement is 100 x 20 x 8 = 16000, which is also the mass at the density of 1 that
// put_barge stores.
constexpr real length = 100, beam = 20, draught = 8, displacement = length * beam * draught;

/// How the barge is told.
struct Description {
    // With quarter_x only the panels at x > 0 are kept, and with quarter_y only those at y >= 0.
    // The same flags go into the placement record as its planes of symmetry, so geometry and flags
    // have to change together.
    bool quarter_x = true, quarter_y = true;  ///< one side of x = 0, of y = 0 alone
    // Types 1, 2 and 3 are bow, midship and stern sections. Type 0 leaves the kind of each strip
    // to the code under test.
    int strips = 10, type = 2;
    bool triangles = false;  ///< with corners on the planes of the strips
    bool second_barge = false;
    // keel_z counts downwards from the water. For a bilge radius of 1 the arc has its centre at y
    // = 9 and depth 7, so its point at 45 degrees is (9.707, 7.707) and the default root stands on
    // the arc.
    real keel_y = 9.7f, keel_z = 7.7f;  ///< root of the bilge keel
    real bilge_radius = 1, centre = 1;  ///< centre of gravity above the water
};

using Quad = std::array<Vec3, 4>;

/// One side, y >= 0: two rows of panels on the bottom, two on the side.
std::vector<Quad> half_barge() {
    // Ten bays of 10 m with four panels each give 40 panels. Corners run aft, fore, then fore and
    // aft again one step further along the section, which goes from the keel line out to the side
    // and up to the water. halved and panels_of rely on this order.
    std::vector<Quad> panels;
    const Vec3 section[] = {{{0, 0, -draught}}, {{0, 5, -draught}}, {{0, 10, -draught}}, {{0, 10, -4}}, {{0, 10, 0}}};
    for (int i = 0; i < 10; ++i) {
        const Vec3 aft{{real(-50 + 10 * i), 0, 0}}, fore{{real(-40 + 10 * i), 0, 0}};
        for (int k = 0; k < 4; ++k)
            panels.push_back({aft + section[k], fore + section[k], fore + section[k + 1], aft + section[k + 1]});
    }
    return panels;
}

/// Triangles with corners in the middle of each panel, where the strips are cut.
std::vector<Quad> halved(const std::vector<Quad>& panels) {
    // A triangle is a quad whose last corner is repeated. The cut runs from the middle of the
    // lower edge to the middle of the upper one, so in the first bay it lies at x = -45, just
    // where put_barge puts the first of ten strips.
    std::vector<Quad> triangles;
    for (const Quad& p : panels) {
        const Vec3 low = 0.5f * (p[0] + p[1]), high = 0.5f * (p[3] + p[2]);
        triangles.push_back({p[0], low, p[3], p[3]});
        triangles.push_back({low, high, p[3], p[3]});
        triangles.push_back({low, p[1], high, high});
        triangles.push_back({p[1], p[2], high, high});
    }
    return triangles;
}

std::vector<Quad> panels_of(const Description& barge) {
    std::vector<Quad> panels = half_barge();
    if (barge.triangles) panels = halved(panels);
    // The first two corners of a panel or triangle never lie on opposite sides of x = 0, because
    // bays meet there. The sum of their x thus tells the side: -10 + 0 is dropped, 0 + 10 stays.
    if (barge.quarter_x) std::erase_if(panels, [](const Quad& p) { return p[0][0] + p[1][0] < 0; });
    if (!barge.quarter_y) {
        // The count is taken before the loop because the vector grows in it, and each image is a
        // copy because push_back may move the panels. Going on to the new size would mirror the
        // images again without end.
        const std::size_t half = panels.size();
        for (std::size_t i = 0; i < half; ++i) {
            Quad image = panels[i];
            for (Vec3& corner : image) corner[1] = -corner[1];
            panels.push_back(image);
        }
    }
    return panels;
}

void append(std::vector<real>& values, int count, real value) { values.insert(values.end(), count, value); }

// Stores a complete set of input for ROLL, with one heading for each amplitude in degrees. The
// curve holds its angles first and then as many arms, hence size / 2 points. The ASSERT macros
// return from the function they stand in, so this one has to return void.
void put_barge(const Description& barge, const std::vector<real>& amplitudes, const std::vector<real>& curve = {}) {
    for (const auto& [which, value] : {std::pair{Real::length, length}, std::pair{Real::gravity, real(9.81)},
                                       std::pair{Real::density, 1.0f}, std::pair{Real::displacement, displacement}})
        ASSERT_TRUE(INREAC(which, value).done());
    ASSERT_TRUE(INARRC(RealRow::frequencies, std::vector<real>{0.6f}).done());
    ASSERT_TRUE(INARRC(RealRow::headings, std::vector<real>(amplitudes.size())).done());
    ASSERT_TRUE(ININTC(Integer::headings, int(amplitudes.size())).done());

    std::vector<Quad> panels = panels_of(barge);
    ASSERT_TRUE(INIARC(IntegerRow::body_panels, std::vector<int>(1 + barge.second_barge, int(panels.size()))).done());
    if (barge.second_barge) panels.insert(panels.end(), panels.begin(), panels.begin() + std::ptrdiff_t(panels.size()));
    // Each panel takes twelve numbers, the four x, then the four y, then the four z of its
    // corners, as fractions of the length.
    std::vector<real> corners;
    for (const Quad& panel : panels)
        for (int c = 0; c < 3; ++c)
            for (const Vec3& corner : panel) corners.push_back(corner[c] / length);
    put_record(Record::panel_vertices, {1}, corners);
    std::vector<real> model(placement::words);
    model[placement::symmetry_x] = barge.quarter_x;
    model[placement::symmetry_y] = barge.quarter_y;
    put_record(Record::model_placements, {1, int(Model::panels)}, model);
    // Mass 1 is one whole displacement, as the test with a tank shows. The centre stays in metres,
    // unlike the panel corners.
    put_record(Record::body_mass, {1}, {1, 0, 0, barge.centre});
    std::vector<real> water(hydrostatics::words), restoring(36);
    // The volume over the cube of the length: 100 x 20 x 8 / 100^3 = 0.016, written with one
    // length cancelled.
    water[hydrostatics::volume] = beam * draught / (length * length);
    put_record(Record::panel_hydrostatics, {1}, water);
    // Index 21 is the roll term on the diagonal of the 6 x 6 matrix.
    restoring[3 + 6 * 3] = 0.02f;
    put_record(Record::restoring, {1, 1}, restoring);

    // The counts of amplitudes and curve points stand in the head, ahead of the values themselves,
    // so they must agree with what the two inserts add.
    std::vector<real> general{0, 2, 1.2e-6f, 1, real(amplitudes.size()), real(curve.size() / 2)};
    general.insert(general.end(), amplitudes.begin(), amplitudes.end());
    general.insert(general.end(), curve.begin(), curve.end());
    put_record(Record::roll_damping_input, {roll_curve::key}, general);

    std::vector<real> strips{0, 1, real(barge.strips), 0}, keel{0, -25, 0, 50, 0.4f};
    append(strips, barge.strips, real(barge.type));
    // Ten strips are 10 m long with centres from -45 to 45, and a single strip is 100 m long with
    // its centre at 0. After the head come blocks of one value for each strip, in the order type,
    // centre, length and bilge radius, so the order of the pushes matters.
    const real step = length / real(barge.strips);
    for (int k = 0; k < barge.strips; ++k) strips.push_back(-50 + step * (real(k) + 0.5f));
    append(strips, barge.strips, step);
    append(strips, barge.strips, barge.bilge_radius);
    append(keel, barge.strips, barge.keel_y);
    append(keel, barge.strips, barge.keel_z);
    append(keel, barge.strips, 45);
    put_record(Record::roll_damping_input, {roll_strips::key}, strips);
    put_record(Record::roll_damping_input, {roll_keel::key}, keel);
}

TEST(RollDamping, OfABargeIsTheSameHoweverItIsTold) {
    struct Values {
        double total, friction, eddies, keel;
    };
    const Values known{287.41, 2.278, 123.43, 161.70};
    // The amplitudes are 0.2 and 0.1 rad in degrees. Ten midship strips make eddies of 123.43 and
    // ten stern strips 164.18, so seven of the first kind and one of the second make 86.40 + 16.42
    // = 102.82, the value of the wide barge with unknown types.
    const struct {
        const char* name;
        real amplitude;
        Description barge;
        Values expected;
        bool warned = false;
    } cases[] = {{"quarter", 11.45916f, {}, known},
                 {"small roll", 5.72958f, {.bilge_radius = 2}, {54.167, 1.605, 10.936, 41.626}},
                 {"stern sections", 11.45916f, {.type = 3}, {328.16, 2.278, 164.18, 161.70}},
                 {"bow sections", 11.45916f, {.type = 1, .centre = 22}, {4206.98, 16.480, 84.855, 4105.64}},
                 // Of ten strips two are bow, seven midship, one stern. Wide bows and deep sterns make no eddies.
                 {"wide, types unknown", 11.45916f, {.type = 0}, {266.80, 2.278, 102.82, 161.70}},
                 {"deep, types unknown", 11.45916f, {.type = 0, .centre = 22}, {6072.76, 16.480, 1950.64, 4105.64}},
                 {"one strip", 11.45916f, {.strips = 1}, known},
                 {"half", 11.45916f, {.quarter_x = false}, known},
                 {"full", 11.45916f, {.quarter_x = false, .quarter_y = false}, known},
                 {"triangles", 11.45916f, {.quarter_x = false, .triangles = true}, known},
                 {"two barges", 11.45916f, {.second_barge = true}, known},
                 {"keel on the side", 11.45916f, {.keel_y = 10, .keel_z = 7.5f}, {273.14, 2.278, 123.43, 147.43}},
                 {"a bit outside", 11.45916f, {.keel_y = 10.01f, .keel_z = 7.5f}, {273.19, 2.278, 123.43, 147.48}},
                 {"to starboard", 11.45916f, {.keel_y = -10, .keel_z = -7.5f}, {273.14, 2.278, 123.43, 147.43}},
                 {"high up", 11.45916f, {.keel_y = 10, .keel_z = 4}, {241.80, 2.278, 123.43, 116.09}, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        RunStore run;
        put_barge(c.barge, {c.amplitude});
        ViscousRoll roll;
        ASSERT_TRUE(ROLL(roll).done()) << run.printed();
        // The record holds the total, then friction, eddies and bilge keel, the order of Values.
        // The expected numbers are 1e5 times the stored ones.
        const auto record = stored<Fixed<real, 4, 1>>(Record::roll_damping, {1, 1});
        const double expected[] = {c.expected.total, c.expected.friction, c.expected.eddies, c.expected.keel};
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(record[i] * 1e5, expected[i], 2e-4 * expected[i] + 1e-3) << i;
        EXPECT_EQ(roll.damping(0, 0), record[0]);
        EXPECT_EQ(run.printed().find("KEEL STANDS OFF THE BILGE") != std::string::npos, c.warned);
        EXPECT_EQ(run.printed().find("WARNING"), std::string::npos) << "of a shape beyond the tables";
    }
}

// The first heading has no roll at all and the second 10 degrees, so the columns of the damping
// show what remains at zero amplitude and that each heading takes its own.
TEST(RollDamping, GrowsFromFrictionAloneAndTakesOneAmplitudeForEachHeading) {
    RunStore run;
    set(Option::print_distributions);
    put_barge({}, {0, 10});
    ViscousRoll roll;
    ASSERT_TRUE(ROLL(roll).done());
    EXPECT_GT(roll.damping(0, 0), 0);
    EXPECT_LT(roll.damping(0, 0), 0.1f * roll.damping(0, 1));
    EXPECT_NE(run.printed().find("BILGE KEEL PARAMETERS:"), std::string::npos);
    ASSERT_TRUE(ROLL(roll).done()) << "a second solution";

    // Three headings now face the two amplitudes already stored, which ROLL has to refuse.
    ASSERT_TRUE(ININTC(Integer::headings, 3).done());
    EXPECT_TRUE(ROLL(roll).failed());
    EXPECT_NE(run.printed().find("ROLL AMPLITUDES ARE GIVEN FOR"), std::string::npos);
}

TEST(RollDamping, TakesTheRestoringOfLargeAnglesFromTheCurve) {
    RunStore run;
    std::vector<real> curve;
    for (int angle = 0; angle <= 60; angle += 5) curve.push_back(real(angle));
    for (int angle = 0; angle <= 60; angle += 5) curve.push_back(real(2 * std::sin(angle * std::numbers::pi / 180)));
    put_barge({}, {12, 30, 61, 4}, curve);
    ViscousRoll roll;
    ASSERT_TRUE(ROLL(roll).done());
    // 61 degrees lies past the end of the curve and 4 degrees within its first interval. Both keep
    // the factor 1, so the restoring stays as it was.
    const double expected[] = {0.99572, 0.97674, 1, 1};
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(roll.GZCORR[i], expected[i], 1e-4) << i;
    EXPECT_FLOAT_EQ(roll.C44, 0.02f);

    // The steps of this curve differ, and the amplitudes fall in three of them and on the last
    // angle. On a straight line all must give the same slope: 3 / 100 m for a degree, or 0.03 x
    // 180 / pi = 1.719 for a radian.
    const RestoringCurve uneven{{0, 5, 10, 20, 45}, {0, 15, 30, 60, 135}};  // 3 a degree
    for (real amplitude : {7, 12, 33, 45})
        EXPECT_NEAR(ROLGZC(uneven, 100, amplitude, 1), 0.03 * 180 / std::numbers::pi, 1e-5) << amplitude;
}

/// As much liquid as structure, 4 m below it: the ship rolls as one whose structure weighs twice as much, 2 m lower.
/// The curve is straight, with the metacentric height of the ship and its liquid.
TEST(RollDamping, CountsTheLiquidOfATankWithTheShip) {
    constexpr real metacentric_height = 1.5f;
    // Three angles and the first arm, which is 0. The loop adds the arms at 10 and 20 degrees.
    std::vector<real> curve{0, 10, 20, 0};
    for (real angle : {10, 20}) curve.push_back(real(metacentric_height * angle * std::numbers::pi / 180));
    std::array<real, 2> damping;
    for (bool liquid : {false, true}) {
        RunStore run;
        put_barge({}, {15}, curve);
        if (liquid) {
            Tank& tank = tanks.emplace_back();
            tank.density = 1;
            tank.mass = displacement;
            tank.centre = {{0, 0, -3}};
            // The ship has 0.02 from put_barge and the liquid adds 0.015 - 0.02 = -0.005, so
            // together they match the slope of the curve, 1.5 / 100 = 0.015.
            tank.restoring(3, 3) = metacentric_height / length - 0.02f;
        } else {
            // Replaces the mass from put_barge. Structure at 1 m and liquid at -3 m, equally
            // heavy, have their common centre at -1 m.
            put_record(Record::body_mass, {1}, {2, 0, 0, -1});
        }
        ViscousRoll roll;
        ASSERT_TRUE(ROLL(roll).done());
        damping[liquid] = roll.damping(0, 0);
        // Without the tank the restoring is still 0.02 against 0.015 of the curve, hence 0.75. The
        // factors differ, yet the corrected restoring and so the damping are the same.
        EXPECT_NEAR(roll.GZCORR[0], liquid ? 1 : 0.75f, 1e-5);
    }
    EXPECT_FLOAT_EQ(damping[0], damping[1]);
}

// Without mass and restoring the motion is 1/(iB), so it shows the damping that the equations of motion take.
TEST(RollDamping, IsInTheMotionsWithAndWithoutAnIteration) {
    for (int mode : {0, 1, 2, 3}) {
        SCOPED_TRACE(mode);
        RunStore run;
        float_bodies(1);
        put_barge({}, {11.45916f});
        // This has to follow put_barge, which stores a roll restoring of 0.02 that would otherwise
        // enter the motion.
        put_record(Record::restoring, {1, 1}, std::vector<real>(36));
        put_record(Record::damping, {1, 1, 1}, diagonal(0.001f));  // every mode needs some
        // The unit equals the wave frequency of 0.6 from put_barge, so the frequency becomes 1 and
        // drops out of 1/(iB).
        ASSERT_TRUE(INREAC(Real::frequency_unit, 0.6f).done());
        ASSERT_TRUE(ININTC(Integer::drag_linearisation, mode).done());
        set(Option::roll_damping);
        set(Option::linearise_drag, mode == 1 || mode == 2);
        ROLHIS = {.THMD = {}, .ICNT = mode == 1 || mode == 2 ? 1 : 0, .main_heading = 0};
        RDQCOM.BNDRD = {0.128f};
        const cplx roll = motion_of(1)[3];
        EXPECT_EQ(ROLHIS.has_amplitudes(), ROLHIS.ICNT == 1);  // it compares with them
        const auto viscous = stored<Fixed<real, 4, 1>>(Record::roll_damping, {1, 1});
        // The drag damping of 0.128 counts in mode 3 alone, while the viscous roll damping counts
        // in each of the four modes.
        const real expected = 0.001f + viscous[0] + (mode == 3 ? 0.128f : 0);
        // The motion is 1/(iB) = -i/B, so -i divided by it gives back B as a real number.
        EXPECT_NEAR((cplx(0, -1) / roll).real(), expected, 1e-4f * expected);
    }
}

}  // namespace
}  // namespace korva
