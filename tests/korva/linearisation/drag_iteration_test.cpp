/*
 * Checks the linearising of drag against values worked out by hand: the factors in regular waves
 * and seas, then the loop in which factors and motions feed each other, and last the quadratic
 * roll damping. A typical test creates a RunStore, fills the global store with waves, a model and
 * a sea per heading, and calls FORMOR once. MSLADM then leaves its factors in linearised_drag. The
 * loop repeats MSLADM, COMBIN, MOTION and AMPCHK until the last one reports that it is finished.
 */
#include "korva/linearisation/drag_iteration.h"

#include "korva/linearisation/drag_report.h"
#include "korva/linearisation/roll_drag.h"
#include "korva/morison/global_loads.h"
#include "korva/motions/combination.h"
#include "korva/motions/equations_of_motion.h"
#include "korva/motions/floating_members.h"

namespace korva {
namespace {

constexpr int first_tube = 1, sloping_tube = 13, volume = 18;  // running numbers of parts in the raft

// A sea's words are its weight, its kind and what the kind needs: kind 0 takes the number of
// pairs, then the period and height of each, here of one.
void put_regular_wave(real period, real height) { put_sea(1, {1, 0, 1, period, height}); }
void put_jonswap(int heading, real weight, real hs) { put_sea(heading, {weight, 3, hs, 7, 3.3f, 0.07f, 0.09f}); }

// From 0.30 to 2.00 rad/s in steps of 0.05. The range cuts off a little of the spectrum, so a sea
// given with Hs 4 is told as 3.98.
std::vector<real> thirty_five_waves() {
    std::vector<real> w;
    for (int i = 0; i < 35; ++i) w.push_back(0.30f + 0.05f * i);
    return w;
}

// Parts count from 1 here but waves and headings from 0, whereas put_sea and the records count
// headings from 1.
real c(int part, int wave = 0, int heading = 0) { return linearised_drag.factor(part, wave, heading); }

// The raft's factors by hand: 8/(3 pi) H/2 u in regular waves, sqrt(8/pi) s in a sea, whose Tz is 7 s. u is the
// velocity of the water across a part for a metre of amplitude, s its standard deviation; of a tube the means of both
// ends.

TEST(DragFactor, FollowsTheHeightOfRegularWaves) {
    RunStore run;
    set_waves({.headings = {pi / 6, 1.5f}});
    put_raft();
    put_regular_wave(7, 4);
    // The second heading gets half the height, and the factor is in proportion to it: for the
    // volume 8/(3 pi) times an amplitude of 2 m times 0.606 is 1.028, and with 1 m it is 0.514.
    put_sea(2, {1, 0, 1, 7, 2});
    ASSERT_TRUE(FORMOR().done());
    ASSERT_TRUE(MSLADM().done());
    EXPECT_NEAR(c(first_tube), 0.6313f, 0.003f);
    EXPECT_NEAR(c(sloping_tube), 0.7712f, 0.004f);
    EXPECT_NEAR(c(sloping_tube + 1), 0.9091f, 0.004f);
    EXPECT_NEAR(c(sloping_tube + 2), 1.0718f, 0.005f);
    EXPECT_NEAR(c(volume), 1.0284f, 0.005f);
    EXPECT_NEAR(c(volume, 0, 1), 1.0284f / 2, 0.003f) << "half as high, and round";
}

TEST(DragFactor, FollowsTheSpectrumOfASea) {
    RunStore run;
    set_waves({.frequencies = thirty_five_waves()});
    put_raft();
    put_jonswap(1, 1, 4);
    ASSERT_TRUE(FORMOR().done());
    ASSERT_TRUE(MSLADM().done());
    EXPECT_NEAR(c(first_tube), 0.604f, 0.003f);
    EXPECT_NEAR(c(sloping_tube), 0.742f, 0.004f);
    EXPECT_NEAR(c(sloping_tube + 1), 0.840f, 0.004f);
    EXPECT_NEAR(c(sloping_tube + 2), 0.957f, 0.005f);
    EXPECT_NEAR(c(volume), 0.949f, 0.005f);
    EXPECT_NE(run.printed().find("Computed Hs for direction  1 =    3.98"), std::string::npos);
}

/// By hand as before, from Torsethaugen's formulas: swell with a wind sea, then a wind sea with swell.
TEST(DragFactor, FollowsBothPeaksOfATorsethaugenSea) {
    for (const auto& [hs, tp, expected] : {std::tuple(1.0f, 12.0f, 0.2194f), {2.0f, 5.0f, 0.3784f}}) {
        RunStore run;
        set_waves({.frequencies = thirty_five_waves()});
        put_raft();
        put_sea(1, {1, 1, hs, tp});
        ASSERT_TRUE(FORMOR().done() && MSLADM().done());
        EXPECT_NEAR(c(volume), expected, 0.005f * expected) << hs;
    }
}

// Torsethaugen's formulas hold for metres and seconds, so the unit of length has to be found from
// gravity. A density goes with the height squared: in millimetres it is 10^6 times that in metres,
// which the factor 1e-6 takes back.
TEST(DragFactor, TakesTheSameTorsethaugenSeaInMillimetres) {
    std::array<std::vector<real>, 2> density;
    for (const bool millimetres : {false, true}) {
        const real metre = millimetres ? 1000 : 1;
        RunStore run;
        ASSERT_TRUE(INREAC(Real::gravity, 9.80665f * metre).done());
        put_sea(1, {1, 1, 4 * metre, 8});
        HeadingSea sea;
        ASSERT_TRUE(read_sea(0, sea).done());
        const std::vector<real> waves = thirty_five_waves();
        density[millimetres].resize(waves.size());
        EXPECT_TRUE(numerics::WAVESP(sea.spectrum, waves, density[millimetres]).status.done());
    }
    for (std::size_t i = 0; i < density[0].size(); ++i) EXPECT_NEAR(density[1][i] * 1e-6f, density[0][i], 1e-4f) << i;
}

/// Frequencies may be given in any order. In a short-crested sea the variances add up, also at both ends of a tube.
TEST(DragFactor, AddsUpVariancesOfAShortCrestedSea) {
    std::vector<real> descending = thirty_five_waves();
    std::ranges::reverse(descending);
    // Makes a whole run with two headings and gives the factor of one part. Weights of 1 keep the
    // headings apart as seas of their own; smaller ones share one sea out among them.
    // linearised_drag outlives the run, so its damping can be read afterwards.
    const auto factor = [&](int part, real weight_1, real hs_1, real weight_2, real hs_2, int heading) {
        RunStore run;
        set_waves({.frequencies = descending, .headings = {pi / 6, 1.5f}});
        put_raft();
        put_jonswap(1, weight_1, hs_1);
        put_jonswap(2, weight_2, hs_2);
        EXPECT_TRUE(FORMOR().done());
        EXPECT_TRUE(MSLADM().done());
        const std::string hs = "direction  1 =" + records::format("(F8.2)", 3.98f * std::sqrt(weight_1));
        EXPECT_NE(run.printed().find(hs), std::string::npos) << hs;
        return c(part, 0, heading);
    };
    for (const auto& [part, expected] : {std::pair{volume, 0.949f}, {first_tube, 0.604f}}) {
        const real c1 = factor(part, 1, 4, 1, 2, 0), c2 = factor(part, 1, 4, 1, 2, 1),
                   both = factor(part, 0.3f, 4, 0.7f, 2, 0);
        EXPECT_NEAR(c1, expected, 0.005f);
        // For the volume c1 is about 0.949 and c2, at half the height, 0.475, so the squares add
        // up to 0.270 + 0.158 and both is about 0.654.
        EXPECT_NEAR(both * both, 0.3f * c1 * c1 + 0.7f * c2 * c2, 1.0e-4f);
    }
    factor(volume, 1, 4, 1, 2, 0);
    // Copied, as the next call of factor fills linearised_drag anew. BDRAGH has the damping of a
    // heading's own sea, BDRAGS that of the short-crested one.
    const real damping = linearised_drag.BDRAGH[0](0, 0);
    factor(volume, 0.25f, 4, 0, 2, 0);  // a quarter of the energy has half the damping
    EXPECT_NEAR(linearised_drag.BDRAGS[0](0, 0), damping / 2, 1.0e-4f * damping);
}

// The tube lies along the first axis, from -1 to 1, and half of density times drag times diameter
// is 1/2 per unit of length. Moving across it gives 1/2 x 2 = 1, turning about a cross axis the
// integral of x^2 / 2, which is 1/3. Along the tube and about its own axis nothing resists.
TEST(DragFactor, DampsATurningTubeAsItIsLoaded) {
    MemberPart p;
    p.type = MemberType::tube;
    p.axes = {{0, 1, 0, -1, 0, 0, 0, 0, 1}};
    p.length = 2;
    p.diameter = 1;
    p.drag_area = 2;
    p.drag = {{1, 0, 1}};
    const DragPart d = drag_part(p, {.density = 1, .gravity = 1, .length = 1, .volume = 1});
    const Vec6 expected{{0, 1, 1, 0, 1 / 3.0f, 1 / 3.0f}};
    for (int i = 0; i < 6; ++i)
        for (int j = 0; j < 6; ++j) EXPECT_NEAR(d.damping(i, j), i == j ? expected[i] : 0, 1.0e-6f);
    // Water that turns as a rigid body loads the tube as the turning body is damped.
    EXPECT_LT(norm(Vec6(d.load * (d.motion * Vec6{{0, 0, 0, 0, 1, 0}})) - Vec6{{0, 0, 0, 0, 1 / 3.0f, 0}}), 1.0e-6f);
}

// Between two waves 5 s gives 2 + (5 - 4)(6 - 2)/(8 - 4) = 3 m. Below the first one the height
// falls in proportion to the period, so 2 s gives 2 x 2/4 = 1 m. Past the last there is none, but
// 8.00005 s still counts as 8 s, so that rounding loses no wave.
TEST(LinearisingHeight, IsLinearBetweenTheGivenWavesAndEndsBehindThem) {
    const RegularWave given[] = {{4, 2}, {8, 6}};
    const std::pair<real, real> cases[] = {{2, 1}, {4, 2}, {5, 3}, {8, 6}, {8.00005f, 6}, {8.1f, 0}};
    for (const auto& [period, height] : cases)
        EXPECT_NEAR(linearising_height(given, period), height, 1.0e-4f) << period;
}

// The iteration -------------------------------------------------------------------------------------------------------

int iterate() {
    bool finished = false;
    int passes = 0;
    while (!finished && passes < 100) {
        EXPECT_TRUE(MSLADM().done() && COMBIN().done() && MOTION().done() && AMPCHK(finished).done());
        ++passes;
    }
    return passes;
}

// The raft's motions by hand: Morison's equation with factors as above and pressure on the ends, then the equations of
// motion, again and again until both agree.

TEST(DragIteration, SettlesInRegularWaves) {
    RunStore run;
    set_waves({});
    put_floating_raft();
    put_regular_wave(7, 4);
    ASSERT_TRUE(INAR3C(Vector::drag_limits, {{0.1f, 0.1f, 20}}).done());
    ASSERT_TRUE(FORMOR().done());
    EXPECT_EQ(iterate(), 11);
    const Vec6c motion = stored<Vec6c>(Record::motions, {1, 1, 1});
    const Vec6 expected{{0.1376f, 0.0221f, 0.3410f, 0.1427f, 0.3345f, 0.0908f}};  // rotations times L
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(std::abs(motion[i]), expected[i], 0.003f * expected[i]) << i;
}

TEST(DragIteration, SettlesInASea) {
    RunStore run;
    set_waves({.frequencies = thirty_five_waves(), .headings = {0, pi / 6}});
    put_floating_raft();
    put_jonswap(1, 1, 5);
    put_jonswap(2, 1, 4);
    ASSERT_TRUE(INAR3C(Vector::drag_limits, {{1, 1, 20}}).done());
    ASSERT_TRUE(FORMOR().done());
    EXPECT_EQ(iterate(), 4);
    const std::string text = run.printed();
    for (std::string_view line :
         {"STOCHASTIC LINEARISATION CONVERGED AFTER  4 ITERATIONS", "Surge:   0.252   Sway :   0.198    Heave:   0.448",
          "Roll :   0.835   Pitch:   1.645    Yaw  :   0.476", "AMPCHK: Module STOCLIN_ARRAY deallocated"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
}

// Gravity of 9806.65 tells that lengths are in millimetres. A sea's motions are told as such, 500
// mm as 0.500 m and 0.1 rad as 5.730 degrees. In regular waves they are per length of amplitude:
// 500 mm/mm stays 500, while 1e-5 rad/mm becomes 0.01 rad/m or 0.573 degrees.
TEST(DragIteration, TellsMotionsOfAModelInMillimetres) {
    RunStore run;
    ASSERT_TRUE(INREAC(Real::gravity, 9806.65f).done());
    DragIteration i;
    const real one[] = {1};
    i.environment.frequencies = i.environment.headings = one;
    i.order = {0};
    i.agreements = {{.motion = {{500, 0, 0, 0, 1e-5f, 0.1f}}}};
    for (const bool regular : {false, true}) {
        i.sea.regular = regular;
        report_agreement(i, Outcome::testing, {});
    }
    for (std::string_view line :
         {"Surge:   0.500   Sway :   0.000    Heave:   0.000   (in metres)", "Yaw  :   5.730   (in degrees)",
          "Surge: 500.000   Sway :   0.000    Heave:   0.000   (in m/m)", "Pitch:   0.573"})
        EXPECT_NE(run.printed().find(line), std::string::npos) << line;
}

/// A limit that can't be means the default; the run goes on with what there is.
TEST(DragIteration, EndsWithoutAgreement) {
    for (const bool sea : {false, true}) {
        SCOPED_TRACE(sea);
        RunStore run;
        if (sea) {
            set_waves({.frequencies = thirty_five_waves()});
            put_jonswap(1, 1, 4);
        } else {
            set_waves({});
            put_regular_wave(7, 4);
        }
        put_floating_raft();
        // The default for the passes is 10. AMPCHK then reports that it is finished although
        // nothing agrees, so iterate stops there and not at its cap.
        ASSERT_TRUE(INAR3C(Vector::drag_limits, {{-1, -1, -3}}).done());
        ASSERT_TRUE(FORMOR().done());
        EXPECT_EQ(iterate(), 10);
        const char* warning = sea ? "** STOCHASTIC LINEARISATION HAS NOT CONVERGED AFTER 10 ITERATIONS"
                                  : "** REGULAR WAVE LINEARISATIONS HAS NOT CONVERGED AFTER 10 ITERATIONS";
        EXPECT_NE(run.printed().find(warning), std::string::npos) << run.printed();
    }
}

// CVEL has 12 numbers of 8 bytes. Besides the two lines checked, the total counts 4 more words of
// 4 bytes: 12 + 178 + 4 = 194 and 96 + 808 + 16 = 920. A change to the arrays changes these
// figures.
TEST(DragIteration, TellsTheMemoryThatItNeeds) {
    RunStore run;
    set_waves({.frequencies = {1, 2}});
    MorisonModel m;
    m.tube({.from = {{0, 0, -5}}, .to = {{1, 0, -5}}});
    put_jonswap(1, 1, 4);
    ASSERT_TRUE(FORMOR().done());
    ASSERT_TRUE(MSLADM().done());
    const std::string text = run.printed();
    for (std::string_view line : {"CVEL                 12           96", "Other               178          808",
                                  "TOTAL:              194          920 (   0.001 Mb)"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
}

TEST(DragIteration, ReportsEachPass) {
    // 0 is a regular wave, 1 a long-crested sea and 2 a short-crested one. The frequencies stand
    // for 7.85 and 6.98 s: the given wave of 7 s reaches only the shorter, and two waves catch
    // just a small part of a sea's energy, hence the two warnings.
    for (int kind : {0, 1, 2}) {
        RunStore run;
        set_waves({.frequencies = {0.8f, 0.9f}});
        put_floating_raft();
        if (kind == 0) put_regular_wave(7, 4);
        if (kind > 0) put_jonswap(1, kind == 1 ? 1 : 0.5f, 4);
        set(Option::dump);
        ASSERT_TRUE(INAR3C(Vector::drag_limits, {{5, 5, 20}}).done());
        ASSERT_TRUE(FORMOR().done());
        EXPECT_LT(iterate(), 20);
        const std::string text = run.printed();
        for (std::string_view line :
             {"NORMALISED DRAG DAMPING MATRICES:", "NORMALISED DRAG EXCITATION VECTOR:",
              "Test on convergence for iteration no.  1", "Translation: 100.00%    Rotation: 100.00%",
              "CONVERGED VISCOUS DAMPING MATRIX:",
              kind == 0 ? "** NO DRAG IN WAVES OF   7.85 TO   7.85 S: HYDDIR GIVES THEM NO HEIGHT."
                        : "** THE RUN'S WAVES OF   6.98 TO   7.85 S HAVE ONLY  11 PERCENT"})
            EXPECT_NE(text.find(line), std::string::npos) << line;
        for (std::string_view fault : {"ILLEGAL USE", "$$"}) EXPECT_EQ(text.find(fault), std::string::npos) << fault;
    }
}

/// Also where a wave converged before the other.
TEST(DragIteration, ReportsTheMotionsOfTheLastPass) {
    RunStore run;
    set_waves({.frequencies = {0.6f, 0.7f}});
    put_floating_raft();
    put_regular_wave(12, 14);
    ASSERT_TRUE(INAR3C(Vector::drag_limits, {{17, 17, 20}}).done());
    ASSERT_TRUE(FORMOR().done());
    EXPECT_EQ(iterate(), 5);
    for (const int wave : {1, 2}) {
        const real surge = std::abs(stored<Vec6c>(Record::motions, {wave, 1, 1})[0]);
        EXPECT_NE(run.printed().find("Surge: " + records::format("(F7.3)", surge)), std::string::npos) << wave;
    }
}

TEST(DragIteration, RefusesSeasThatItCannotUse) {
    struct Case {
        std::vector<real> frequencies;
        std::vector<real> sea;  ///< from the weight on
        std::string_view message;
    };
    // FORMOR takes all of these, and MSLADM has to refuse them. A count of 0.4 comes to no pair at
    // all, and a single frequency leaves no interval over which to integrate a spectrum.
    const Case cases[] = {
        {{1}, {1, 0, 0.4f}, "MSLAD2: No wave heights found"},
        {{1}, {1, 0, 21}, "MSLAD2: Too many wave heights, NPAIR =   21"},
        {{1, 2}, {1, 5, 4, 7}, "MSLAD2: Error from WAVESP, IERR =   -1"},        // no kind of sea
        {{1, 2}, {1, 3, 4, 0, 3.3f}, "MSLAD2: Error from WAVESP, IERR =   -1"},  // no period
        {{1}, {1, 3, 4, 7, 3.3f}, "MSLAD2: Stochastic linearisation needs two wave frequencies"},
    };
    for (const Case& c : cases) {
        RunStore run;
        set_waves({.frequencies = c.frequencies});
        put_raft();
        put_sea(1, c.sea);
        ASSERT_TRUE(FORMOR().done());
        EXPECT_TRUE(MSLADM().failed());
        EXPECT_NE(run.printed().find(c.message), std::string::npos) << c.message << run.printed();
    }
}

// Quadratic roll damping ----------------------------------------------------------------------------------------------

void put_roll(const std::vector<real>& frequencies, const Vec3& limits) {
    set_waves({.frequencies = frequencies, .headings = {pi / 6, 1.5f}});
    Mat6 mass;
    mass(3, 3) = 0.25f;
    ASSERT_TRUE(INMATC(Matrix66::mass, mass).done());
    ASSERT_TRUE(INAR3C(Vector::drag_limits, limits).done());
    for (int heading : {1, 2}) {
        put_jonswap(heading, 1, 4);
        for (int wave = 1; wave <= int(frequencies.size()); ++wave) {
            Vec6c motion;
            motion[3] = 0.02f * 10 / real(heading);  // rotations are times L
            put_record(Record::motions, {wave, heading, 1}, motion);
        }
    }
}

TEST(RollDrag, SettlesForASteadyRoll) {
    RunStore run;
    // For roll damping the limits mean something else: the coefficient, the tolerance in percent
    // and the most passes, where 0 or less stands for 50.
    put_roll(thirty_five_waves(), {{0.05f, 1, 0}});
    // Starts as true, so that the first call has to clear it.
    bool converged = true;
    for (int call = 1; call <= 3; ++call) {
        ASSERT_TRUE(AMPCH3(converged).done());
        EXPECT_EQ(converged, call == 3);
    }
    // By hand: 2 0.05 0.25 sqrt(8/pi) s sqrt(L/g) (180/pi)^2. The coefficient 0.05 is for degrees; s is the standard
    // deviation of the roll velocity, 0.01686 rad/s.
    EXPECT_NEAR(RDQCOM.BNDRD[0], 2.229f, 0.005f * 2.229f);
    EXPECT_NEAR(RDQCOM.BNDRD[1], RDQCOM.BNDRD[0] / 2, 1e-4f) << "half the roll";
    EXPECT_EQ(RDQCOM.limit, 50);
}

TEST(RollDrag, EndsAtTheLimit) {
    RunStore run;
    put_roll(thirty_five_waves(), {{0.05f, 0, -3}});
    bool converged = false;
    int calls = 0;
    do {
        ASSERT_TRUE(AMPCH3(converged).done());
        ++calls;
    } while (!converged && RDQCOM.NITRD < RDQCOM.limit);
    // Unlike AMPCHK, AMPCH3 leaves converged false at the limit, so its caller has to compare
    // NITRD with the limit itself.
    EXPECT_EQ(calls, 50);
    EXPECT_FALSE(converged);
}

TEST(RollDrag, NeedsMoreThanOneWave) {
    RunStore run;
    put_roll({1}, {{0.05f, 1, 0}});
    bool converged = false;
    EXPECT_TRUE(AMPCH3(converged).failed());
    EXPECT_NE(run.printed().find("AMPCH3: Stochastic linearisation needs two wave frequencies"), std::string::npos);
}

}  // namespace
}  // namespace korva
