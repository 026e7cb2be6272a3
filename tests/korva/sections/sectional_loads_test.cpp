/*
 * Checks the forces and moments that SLX9K4 sums up on one side of a section, mostly against
 * values that can be worked out by hand for a simple barge. A test fills the store with pressures,
 * motions and sections, lists the sections it wants, runs SLX9K4 and reads the results back by
 * their place in that list. SectionCut is also used directly, where the tank has to stand alone or
 * the force on the whole hull is needed.
 */
#include "korva/sections/sectional_loads.h"

#include "core/hull/hydrostatics.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/complex_vectors.h"
#include "korva/subprograms/tank_results.h"
#include "numerics/dense.h"
#include "support/floating_barge.h"

namespace korva {
namespace {

/// Stores a section through `point`, with its mass in store form.
void put_section(int number, const Vec3& normal, const Vec3& point, const Mat6& mass = {}, const Vec3& gravity = {}) {
    // Words that are not set stay zero. A normal of zero makes no cut, so the whole body counts;
    // otherwise the normal points to the side that is kept.
    std::vector<real> record(section::words);
    std::ranges::copy(normal.a, record.begin() + section::normal);
    std::ranges::copy(point.a, record.begin() + section::point);
    std::ranges::copy(gravity.a, record.begin() + section::gravity);
    std::ranges::copy(mass.a, record.begin() + section::mass);
    put_record(Record::sections, {number}, record);
}

void list_sections(const std::vector<int>& numbers) { ASSERT_TRUE(INIARC(IntegerRow::panel_sections, numbers).done()); }

/// A record of static loads in units of density times gravity, metres.
Vec6 still(int place, int part) {
    // Stored forces are divided by volume over length and stored moments by volume, so the first
    // three components need another factor than the last three.
    Vec6 load = stored<Vec6>(Record::static_panel_sections, {place, part});
    for (int i = 0; i < 6; ++i) load[i] *= i < 3 ? barge_volume / barge_length : barge_volume;
    return load;
}

// Part 1 comes from the pressure and part 2 from the inertia.
Vec6c in_wave(int place, int part) { return stored<Vec6c>(Record::panel_section_loads, {1, 1, place, part}); }

template <class T>
void expect_near(const Fixed<T, 6, 1>& load, const Fixed<T, 6, 1>& expected, real tolerance) {
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(std::abs(load[i] - expected[i]), 0, tolerance) << "component " << i;
}

TEST(SectionalLoads, StillWaterPressesOnHalfABarge) {
    // Half and quarter models must give the same loads as the full hull, so the panels that
    // symmetry leaves out have to be counted.
    const struct { bool half_x, half_y; } models[] = {{false, false}, {true, false}, {false, true}, {true, true}};
    for (const auto& model : models) {
        SCOPED_TRACE(model.half_x + 2 * model.half_y);
        RunStore run;
        const Barge barge(model.half_x, model.half_y);
        barge.put_pressures();
        std::vector<real> origins(60);
        origins[2] = -1;  // the water stands 1 m above the walls
        put_record(Record::body_origins, {1}, origins);
        // Results go by the place in the list and not by the number: place 1 is section 2, which
        // keeps the side of positive x.
        put_section(2, {{1, 0, 0}}, {});
        put_section(1, {{-1, 0, 0}}, {});
        put_section(3, {}, {});
        list_sections({2, 1, 3});
        ASSERT_TRUE(SLX9K4().done()) << run.printed();
        // The numbers fit a half 10 m long, 10 m wide and 5 m deep with its bottom 6 m down. The
        // bottom carries 10 * 10 * 6 = 600, the end 10 * (36 - 1) / 2 = 175 towards negative x,
        // and the moment is 541.667 from the end less 5 * 600 from the bottom.
        expect_near(still(1, 1), {{-175, 0, 600, 0, -2458.333f, 0}}, 0.01f);
        expect_near(still(1, 1) + still(2, 1), still(3, 1), 0.05f);
        // Without this the next check would also pass for zeros.
        EXPECT_GT(std::abs(in_wave(1, 1)[2]), 0);
        expect_near(in_wave(1, 1) + in_wave(2, 1), in_wave(3, 1), 1e-5f);
    }
}

// Members carry what presses on this hull. It heaves, but the change of pressure by that is left out.
TEST(SectionalLoads, LiquidWeighsOnItsTank) {
    RunStore run;
    const Barge barge;
    barge.put_pressures(Record::diffraction_pressures);
    for (int mode = 1; mode <= 6; ++mode)  // as if each caused these pressures
        put_record(Record::radiation_pressures, {1, mode, 1, 1}, stored(Record::diffraction_pressures, {1, 1, 1, 1}));
    tanks.push_back(box_tank({{2, -2, -4}}, {{6, 2, -1}}, 512.5f));
    for (Option option : {Option::morison_sections, Option::dual_model, Option::mass_from_elements,
                          Option::section_matrices, Option::motions_wanted})
        set(option);
    put_record(Record::motions, {1, 1, 1}, Vec6c{{0, 0, 1, 0, 0, 0}});
    put_section(1, {{1, 0, 0}}, {});
    ASSERT_TRUE(INIARC(IntegerRow::morison_sections, std::vector<int>{1}).done());
    ASSERT_TRUE(SLX9K4().done()) << run.printed();
    // The tank lies wholly on the kept side. Its 4 * 4 * 3 = 48 m3 at half the density of water
    // weigh 24, and with their middle at x = 4 the moment about y is 4 * 24 = 96.
    expect_near(still(1, 1), {{0, 0, -24, 0, 96, 0}}, 1e-3f);
    expect_near(in_wave(1, 1), {}, 0);
    const Vec6c exciting = stored<Vec6c>(Record::section_forces, {1, 1, 1});
    EXPECT_GT(std::abs(exciting[2]), 0);
    const Mat6 added_mass = stored<Mat6>(Record::section_added_mass, {1, 1, 1, 1}),
               damping = stored<Mat6>(Record::section_damping, {1, 1, 1, 1});
    // Each mode was given the diffraction pressures, so its added mass must be the real part of
    // the exciting force and its damping -omega times the imaginary part.
    const real omega = 0.8f / REACOM(Real::frequency_unit);
    for (int mode = 0; mode < 6; ++mode)
        for (int i = 0; i < 6; ++i) {
            EXPECT_FLOAT_EQ(added_mass(i, mode), exciting[i].real());
            EXPECT_FLOAT_EQ(damping(i, mode), -omega * exciting[i].imag());
        }
}

// For a unit of heave, roll and pitch. The liquid on the side that is kept, 24 m3 of half the density of water, pulls
// aside by 12 in a body that turns, (1, 1, -2.5) from the point of the section. In roll the liquid behind the cut takes
// 8 of its yaw moment.
TEST(SectionalLoads, AFullTankIsCountedFromItsMiddle) {
    RunStore run;
    const Barge barge;
    Tank& tank = tanks.emplace_back(box_tank({{2, -1, -4}}, {{6, 3, -1}}, 512.5f));
    tank.full = true;
    for (const core::PanelVertices& panel : open_box({{2, -1, -1}}, {{6, 3, -1}}, barge_length, true)) {  // the roof
        core::PANGEO(panel, core::PanelSize::area, tank.panels.emplace_back());
        // Panels are counted from 1, so the size after adding is the number of the new panel.
        tank.reference_panels.push_back(int(tank.panels.size()));
    }
    std::vector<WettedSurface> surfaces;
    ASSERT_TRUE(read_surfaces(surfaces).done());
    surfaces.erase(surfaces.begin());  // the hull
    Section section;
    // Lengths are in lengths of the hull, so the cut at x = 4 m is divided by it. It halves the
    // tank, which reaches from 2 to 6.
    section.planes[0] = {.point = {{4 / barge_length, 0, 0}}, .normal = {{1, 0, 0}}};
    const SectionCut cut(section, surfaces);
    // By cross product, (1, 1, -2.5) x (0, -12, 0) = (-30, 0, -12), and 8 taken off the yaw leaves
    // -4; (1, 1, -2.5) x (12, 0, 0) = (0, -30, -12). Heave does not turn the body and gives
    // nothing.
    const Vec6 expected[] = {{}, {{0, -12, 0, -30, 0, -4}}, {{12, 0, 0, 0, -30, -12}}};
    for (int mode = 0; mode < 3; ++mode)
        for (int i = 0; i < 6; ++i) {
            const real unit = std::pow(barge_length, i < 3 ? 3.0f : 4.0f);
            EXPECT_NEAR(cut.moved_load(i, mode) * unit, expected[mode][i], 1e-3f) << mode << i;
        }
}

// Whatever the sea does to a free body, pressure and inertia balance on the whole of it, also when a stiffness is given
// for the whole body. The hull bears that: a section above the water, with all of the mass, knows nothing of it.
TEST(SectionalLoads, AFreeBodyIsInBalance) {
    for (const auto& [height, given] : {std::pair{-4.0f, 0.0f}, {1.5f, 0.0f}, {1.5f, 0.03f}}) {
        RunStore run;
        const Barge barge(false, true);
        barge.put_pressures();
        set(Option::motions_wanted);
        set(Option::hydrostatic_pressure_change);

        const real zg = height / barge_length;
        Mat6 mass = Mat6::identity();
        mass(3, 3) = 0.03f, mass(4, 4) = 0.09f, mass(5, 5) = 0.1f;
        // A unit mass at height zg couples surge with pitch and sway with roll, with opposite
        // signs.
        mass(0, 4) = mass(4, 0) = zg;
        mass(1, 3) = mass(3, 1) = -zg;
        // Section 1 is the whole body with moments about another point, section 2 the same about
        // the origin. Section 3 keeps what is above the water, yet is given the whole mass.
        put_section(1, {}, {{3, 1, -2}}, mass, {{0, 0, height}});
        put_section(2, {}, {}, mass, {{0, 0, height}});
        put_section(3, {{0, 0, 1}}, {}, mass, {{0, 0, height}});
        list_sections({1, 2, 3});

        std::vector<WettedSurface> surfaces;
        ASSERT_TRUE(read_surfaces(surfaces).done());
        const core::Hydrostatics at_rest = core::integrate_hydrostatics(surfaces[0].panels, {.isx = 0, .isy = 1});
        const real scale = barge_length * barge_length * barge_length / barge_volume;
        const real nu = 0.8f * 0.8f * barge_length / 9.80665f;
        Mat6 system = scale * at_rest.restoring - nu * mass;
        // The restoring above is the water's share alone. The weight adds -zg in roll and pitch,
        // so a centre of gravity below the origin stiffens the body.
        system(3, 3) -= zg, system(4, 4) -= zg;
        Mat6 held;
        held(1, 1) = held(3, 3) = given;
        held(4, 0) = 2 * given;
        system += held;
        SurfacePressures pressures;
        ASSERT_TRUE(read_hull_pressures(surfaces[0], Record::panel_pressures, 1, 1, pressures).done());
        const Vec6c force = SECPOT(SectionCut({}, surfaces), pressures);
        Mat6 inverse;
        ASSERT_TRUE(numerics::MATINV({system.a.data(), 6, 6}, {inverse.a.data(), 6, 6}).done());
        // Solves system * motion = force. With another motion, pressure and inertia would leave a
        // remainder.
        Vec6c motion;
        for (int i = 0; i < 6; ++i)
            for (int j = 0; j < 6; ++j) motion[i] += inverse(i, j) * force[j];
        put_record(Record::motions, {1, 1, 1}, motion);
        // The given stiffness belongs to the body as a whole, so its force has no place on the
        // hull and goes to a record of its own.
        const Vec6c unplaced = -times(held, motion);
        if (given > 0) put_record(Record::unplaced_force, {1, 1}, unplaced);

        ASSERT_TRUE(SLX9K4().done()) << run.printed();
        for (int place : {1, 2}) {
            const Vec6c pressure = in_wave(place, 1), inertia = in_wave(place, 2);
            for (int i = 0; i < 6; ++i)
                EXPECT_LT(std::abs(pressure[i] + inertia[i]), 1e-4f * std::abs(pressure[i])) << place << " " << i;
        }
        expect_near(in_wave(3, 1), {}, 0);
        // Mass and motion are the same in both, so the difference is the force of the given
        // stiffness, which is zero in the first two cases.
        expect_near(in_wave(2, 2) - in_wave(3, 2), unplaced, 1e-6f);
    }
}

TEST(SectionalLoads, AWaveThatThePanelsHaveNotSolvedHasInertiaAlone) {
    RunStore run;
    const Barge barge;
    // A negative place marks a wave without a panel solution, and no pressures are stored for it.
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{-1}).done());
    set(Option::motions_wanted);
    set(Option::hydrostatic_pressure_change);
    set(Option::section_matrices);
    put_record(Record::motions, {1, 1, 1}, Vec6c{{0, 0, 1, 0, 0, 0}});
    put_section(1, {{1, 0, 0}}, {}, 0.5f * Mat6::identity());
    list_sections({1});
    ASSERT_TRUE(SLX9K4().done()) << run.printed();
    expect_near(in_wave(1, 1), {}, 0);
    // Half the mass times a heave of 1 times the frequency squared, 0.8 * 0.8 = 0.64, made
    // dimensionless by length over gravity.
    EXPECT_NEAR(in_wave(1, 2)[2].real(), 0.5f * 0.64f * barge_length / 9.80665f, 1e-5f);
}

TEST(SectionalLoads, AreGivenForAtMostTwentyFiveSections) {
    RunStore run;
    // An empty list is no error, while 26 numbers, even of one and the same section, are one too
    // many.
    list_sections({});
    EXPECT_TRUE(SLX9K4().done());
    list_sections(std::vector<int>(26, 1));
    EXPECT_EQ(SLX9K4().code, -1);
    const std::string printed = run.printed();
    EXPECT_NE(printed.find("26 SECTIONS ARE SPECIFIED, MAXIMUM IS    25"), printed.npos) << printed;
}

}  // namespace
}  // namespace korva
