/*
 * Checks the loads that FORMOR stores for given phases of a wave of given amplitude, in place of
 * complex amplitudes. Most tests fill a fresh RunStore with waves, tubes and options and then call
 * forces_in_steps(), which adds the phases and the amplitude, runs FORMOR and returns six values
 * for each phase. The results are held against complex amplitudes, the drag of a steady current
 * and the buoyancy of a leaning leg. The table of inertia coefficients and the current between two
 * levels are also checked on their own.
 */
#include "korva/morison/time_steps.h"

#include "korva/morison/current.h"
#include "korva/morison/global_loads.h"
#include "korva/morison/part_loads.h"
#include "support/morison_model.h"

namespace korva {
namespace {

// In radians. Values of phase k start at 6 * k, so index 12 is surge at phase 2.5 and index 14 is
// heave there.
const std::vector<real> phases{0, 0.7f, 2.5f};
constexpr real amplitude = 2.5f;

// Waves, members and options have to be in the store before this call. It can run once for a
// store, since FORMOR refuses to write its loads again. The checks are EXPECT because ASSERT needs
// a function that returns void.
std::vector<real> forces_in_steps() {
    set(Option::time_steps);
    EXPECT_TRUE(INARRC(RealRow::phase_angles, phases).done());
    EXPECT_TRUE(INARRC(RealRow::amplitudes, std::vector<real>{amplitude}).done());
    EXPECT_TRUE(FORMOR().done());
    return stored(Record::morison_forces, {1, 1});
}

// A leg through the surface in 3 parts and a deep brace in 4. A negative added_mass is no
// coefficient but the number of a coefficient table, so -1 asks for table 1.
void put_tubes(real added_mass = 0.8f) {
    MorisonModel m;
    m.tube({.from = {{10, -5, -12}}, .to = {{10, 5, 2}}, .diameter = 1.5f, .parts = 3, .added_mass = added_mass});
    m.tube({.from = {{-10, 6, -12}}, .to = {{10, 6, -12}}, .diameter = 2, .parts = 4, .added_mass = added_mass});
}

/// With linear drag the steps are the complex amplitudes at each phase; also for tubes with a coefficient table, and
/// wherever the centre of gravity is.
TEST(TimeSteps, AgreeWithAmplitudes) {
    for (real added_mass : {0.8f, -1.0f}) {
        Vec6c force;
        {
            // The block ends this store before the second one begins; the force is declared
            // outside to outlive it.
            RunStore run;
            set_waves({.amplitude = 1.2f});
            put_tubes(added_mass);
            ASSERT_TRUE(FORMOR().done());
            force = stored<Vec6c>(Record::morison_forces, {1, 1});
        }
        RunStore run;
        set_waves({.amplitude = 1.2f});
        put_tubes(added_mass);
        set(Option::linear_drag_in_steps);
        // The centre of gravity is moved in this run alone. Moments taken about it would no longer
        // agree with those of the first run.
        ASSERT_TRUE(INAR3C(Vector::gravity, {{6, 0, -5}}).done());
        const std::vector<real> steps = forces_in_steps();
        ASSERT_EQ(steps.size(), 18u);
        // The complex force is for unit amplitude over length 10, so an amplitude of 2.5 scales it
        // by 0.25. At k = 1, steps 6 to 11 are 0.25 times the real part of force times exp(0.7i).
        for (std::size_t k = 0; k < phases.size(); ++k)
            for (int i = 0; i < 6; ++i)
                EXPECT_NEAR(steps[6 * k + i], amplitude / 10 * (force[i] * std::polar(1.0f, phases[k])).real(),
                            1.0e-5f);
    }
}

TEST(TimeSteps, TakeInertiaOfLargeTubesFromDiffraction) {
    TubeInertia tube;
    const struct {
        real x, coefficient, degrees;
    } exact[] = {{0, 2, 0},
                 {0.1f, 2.0192f, 0.453f},
                 {1, 1.3716f, 20.504f},
                 {1.5f, 0.84204f, 12.013f},
                 {2.5f, 0.40385f, -29.347f},
                 {9, 0.05914f, -26.26f}};
    // The values are those of a circular cylinder in linear diffraction, with x as wave number
    // times radius: 4 / (pi x^2 |H1'(x)|). At x = 1, H1' has the parts 0.3251 and 0.8695, which
    // gives 4 / (pi * 0.9283) = 1.3716 and a phase of atan(0.3251 / 0.8695) = 20.504 degrees. At x
    // = 0 the coefficient is the 2 of a slender tube.
    for (const auto& [x, coefficient, degrees] : exact) {
        ASSERT_TRUE(CFRDEP(1, x, 2, tube).done());
        EXPECT_NEAR(tube.coefficient, coefficient, 1e-4f) << x;
        EXPECT_NEAR(std::arg(tube.phase) * 180 / pi, degrees, 2e-3f) << x;
        // Table 2 does not shift the phase, at whatever x.
        ASSERT_TRUE(CFRDEP(2, x, 2, tube).done());
        EXPECT_EQ(tube.phase, cplx(1));
    }

    MemberPart round;
    round.type = MemberType::tube;
    // The table number may stand in the first or the last component; the negative one is taken,
    // without its sign.
    for (const Vec3& given : {Vec3{{-2, 0, 1}}, Vec3{{1, 0, -2}}}) {
        round.added_mass = given;
        EXPECT_EQ(round.coefficient_table(), 2);
    }

    // Being negative, -0.1 is read as a table number too. It becomes 0, which is no table, and the
    // run has to fail.
    for (const auto& [given, number] : {std::pair{-3.0f, "3"}, {-0.1f, "0"}}) {
        RunStore run;
        set_waves({});
        put_tubes(given);
        EXPECT_TRUE(FORMOR().failed());
        EXPECT_NE(run.printed().find(std::string("COEFFICIENT TABLE NUMBER    ") + number + " IS NOT DEFINED"),
                  std::string::npos);
    }
}

// Puts the same speed and direction at both levels, so the current is uniform over the depth. The
// direction is in radians.
void put_current(real mode, real speed, real direction) {
    set(Option::current);
    ASSERT_TRUE(ININTC(Integer::current_levels, 2).done());
    for (int i = 1; i <= 2; ++i) put_record(Record::current, {1, i}, {mode, i == 1 ? -40.0f : 0.0f, speed, direction});
}

/// 1/2 CD D l u^2 on each part of a tube that the current crosses.
TEST(TimeSteps, FeelACurrentWithoutWaves) {
    for (bool linear : {false, true}) {
        RunStore run;
        set_waves({});
        MorisonModel m;
        m.tube({.from = {{-10, -6, -12}}, .to = {{10, -6, -12}}, .diameter = 2, .parts = 4, .drag = 0.8f});
        put_current(0, 1.5f, pi / 2);
        set(Option::time_steps);
        set(Option::linear_drag_in_steps, linear);
        set(Option::member_loads_wanted);
        ASSERT_TRUE(INARRC(RealRow::phase_angles, phases).done());
        // An amplitude this small leaves the current as the one load that counts.
        ASSERT_TRUE(INARRC(RealRow::amplitudes, std::vector<real>{1.0e-6f}).done());
        ASSERT_TRUE(FORMOR().done());
        const std::vector<real> parts = stored(Record::member_loads, {1, 1});
        ASSERT_EQ(parts.size(), 4u * 3 * 6);
        // Each part is 20 / 4 = 5 long, so the drag is 0.5 * 0.8 * 2 * 5 * 2.25 = 9, or 0.00552 in
        // store form. Linear drag must not change it.
        const real expected = 0.5f * 0.8f * 2 * 5 * 1.5f * 1.5f / (9.81f * 166.272f);
        for (std::size_t i = 0; i < parts.size(); i += 6) EXPECT_NEAR(parts[i + 1], expected, 1.0e-4f * expected);
    }
}

TEST(Current, TurnsTheShorterWayBetweenTwoLevels) {
    const auto halfway = [](real lower, real upper) {
        // Depth -20 is midway between the levels. The direction is interpolated and the speed
        // stays 1; averaging the two vectors at 10 and 350 degrees would give a length of 0.985
        // and miss the tolerance.
        return GCURNT({.levels = {{-40, 1, lower * pi / 180}, {0, 1, upper * pi / 180}}}, 0, -20);
    };
    for (const auto& [lower, upper] : {std::pair{10.0f, 350.0f}, {10, -10}, {-350, 350}, {350, 10}})
        EXPECT_LT(norm(halfway(lower, upper) - Vec3{{1, 0, 0}}), 1.0e-5f) << lower << " to " << upper;
    EXPECT_LT(norm(halfway(0, 180) - Vec3{{0, 1, 0}}), 1.0e-5f) << "opposite currents turn as they are told";
}

/// Out of the water a tube has no load; with loads up to the wave's surface the crest reaches it.
TEST(TimeSteps, LoadATubeInTheCrestAlone) {
    for (bool to_surface : {false, true}) {
        RunStore run;
        set_waves({.headings = {0}});
        set(Option::loads_to_wave_surface, to_surface);
        set(Option::linear_drag_in_steps, !to_surface);
        MorisonModel m;
        m.tube({.from = {{20, -1, 1}}, .to = {{20, 1, 1}}});
        // The tube lies 1 m above still water at x = 20. With a period of 7 s the wave number is
        // about 0.082, so the surface there is at 2.5 cos(1.65) = -0.2 at phase 0 and at 2.5
        // cos(2.5 - 1.65) = 1.6 at phase 2.5.
        const std::vector<real> steps = forces_in_steps();
        EXPECT_EQ(steps[0], 0);  // the crest is at x = 0
        EXPECT_EQ(steps[12] != 0, to_surface) << "phase 2.5: behind the crest";
    }
}

/// In the trough a leg across the surface is dry: its middle is above the water, or was so at rest. Water has left it.
TEST(TimeSteps, TakeBuoyancyFromADryLeaningLeg) {
    // With top 0 the middle is at z = -0.5, wet at rest but above the trough. With top 3 it is at
    // z = 1, dry already at rest.
    for (real top : {0.0f, 3.0f}) {
        RunStore run;
        set_waves({.headings = {0}});
        set(Option::loads_to_wave_surface, top == 0);
        MorisonModel m;
        m.tube({.from = {{-1, 0, -1}}, .to = {{top, 0, top}}});
        // The leg leans by 45 degrees, so its horizontal section is pi/4 times sqrt(2) = 1.111.
        // The surface is at 2.5 cos(2.5) = -2.003, which makes the expected heave -0.00669.
        const real waterplane = pi / 4 * std::sqrt(2.0f), elevation = amplitude * std::cos(phases[2]);
        EXPECT_NEAR(forces_in_steps()[14], 0.5f * waterplane * elevation / 166.272f, 1.0e-6f);
    }
}

TEST(TimeSteps, TellWhereTheStoreFails) {
    RunStore run;
    set_waves({});
    put_tubes();
    (void)forces_in_steps();
    EXPECT_TRUE(FORMOR().failed());  // the loads are there already
    const std::string text = run.printed();
    for (std::string_view line :
         {"CALLED FROM SUBROUTINE FORDET", "WITH ERROR FLAG =  -5\n", "\n              1    1    2    4\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line << text;
}

TEST(TimeSteps, ArePrintedOnRequest) {
    RunStore run;
    set_waves({});
    for (Option o : {Option::trace, Option::trace_all, Option::loads_to_wave_surface}) set(o);
    // Mode 1 counts the direction from the wave heading: direction 0 is printed as (0.866, 0.5),
    // the heading of 30 degrees. Mode 0, used above, counts it from the x axis.
    put_current(1, 1, 0);
    put_tubes();
    (void)forces_in_steps();
    const std::string text = run.printed();
    for (std::string_view line :
         {"    :  W A V E  P E R I O D        =   7.0000E+00  :\n",
          "    2-D MORISON ELEMENT NO.    2  SUBELEMENT NO.  4\n",
          "        COMPONENTS OF CURRENT VELOCITY:               8.6603E-01  5.0000E-01  0.0000E+00\n",
          "         RIZEV DUE TO FLUID  VEL. (PHAS=-PI/2):", "\n              270.0", "\n          270.0",
          "\n           2   40.1", "\n *** LEAVING SUBROUTINE FORDET.\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
}

}  // namespace
}  // namespace korva
