#include "korva/linearisation/roll_iteration.h"

#include <numbers>

#include "korva/linearisation/drag_iteration.h"
#include "korva/motions/roll_history.h"
#include "support/run_store.h"

namespace korva {
namespace {

constexpr int waves = 27;  // periods 30 to 4 s

struct Storm {
    int headings = 1;
    real weight = 1;  ///< of the last heading; below 1 the sea is short-crested
    real hours = 3;
    real tolerance = 1;  ///< percent
    real passes = 20;    ///< the most
};

/// A storm on a ship that rolls 0.03 w rad per metre in a wave of w rad/s, in shorter ones than 9 s as in that of 9 s,
/// and only in waves of the last heading. Its axes are far away, so that the phase turns from wave to wave.
///
/// The roll has a standard deviation of 1.2413 degrees and a period of 8.76 s, so its largest amplitude in 3 hours is
/// 1.2413 sqrt(2 ln(10800 / 8.76)) = 4.683 degrees. Each pass goes half the way there from 10; what the 8th one takes
/// is the first within 1 percent.
void put_storm(const Storm& given) {
    const auto [headings, weight, hours, tolerance, passes] = given;
    std::vector<real> frequencies;
    for (int k = 0; k < waves; ++k) frequencies.push_back(real(2 * std::numbers::pi / (30 - k)));
    ASSERT_TRUE(INREAC(Real::length, 100).done());
    ASSERT_TRUE(INREAC(Real::gravity, 9.81f).done());
    ASSERT_TRUE(INARRC(RealRow::frequencies, frequencies).done());
    ASSERT_TRUE(INARRC(RealRow::wave_numbers, frequencies).done());
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>(waves, 1)).done());
    std::vector<real> angles(headings);
    angles.back() = real(std::numbers::pi / 6);
    ASSERT_TRUE(INARRC(RealRow::headings, angles).done());
    ASSERT_TRUE(INAR3C(Vector::drag_limits, {{hours, tolerance, passes}}).done());
    for (int heading = 1; heading <= headings; ++heading) {
        std::vector<real> storm(sea::words);
        storm[sea::weight] = heading == headings ? weight : 1 - weight;
        if (weight == 1) storm[sea::weight] = 1;
        storm[sea::kind] = real(Sea::pierson_moskowitz);
        storm[sea::height] = 5;
        storm[sea::period] = 9;
        put_record(Record::seas, {heading}, storm);
        for (int wave = 1; wave <= waves; ++wave) {
            Vec6c motion;
            const real omega = std::min(frequencies[wave - 1], real(2 * std::numbers::pi / 9));
            if (heading == headings) motion[3] = std::polar(0.03f * omega * 100, real(wave));
            put_record(Record::motions, {wave, heading, 1}, motion);
        }
    }
    set(Option::linearise_drag);
    set(Option::roll_damping);
    ROLHIS = {.THMD = {std::vector<real>(headings, 10)}, .ICNT = 1, .main_heading = 0};
}

int calls_until_finished() {
    for (int call = 1; call <= 30; ++call) {
        bool finished = false;
        EXPECT_TRUE(MSLADM().done() && THMCHK(finished).done());
        if (finished) return call;
    }
    return 0;
}

TEST(RollIteration, EndsWhenTheAmplitudeSettlesOrTheLimitIsReached) {
    const struct {
        Storm storm;
        int calls;
        const char* message;
    } cases[] = {{{}, 8, "ROLL ANGLE ITERATIONS CONVERGED AFTER  8 ITERATIONS"},
                 {{.headings = 2}, 8, "CONVERGED AFTER  8 ITERATIONS"},
                 {{.passes = 5}, 5, "** ROLL ANGLE ITERATIONS HAS NOT CONVERGED AFTER  5 ITERATIONS"},
                 {{.tolerance = 0, .passes = 0}, 20, "HAS NOT CONVERGED AFTER 20"},
                 {{.tolerance = 0, .passes = -1}, 20, "HAS NOT CONVERGED AFTER 20"},
                 {{.tolerance = 0, .passes = 25}, 20, "HAS NOT CONVERGED AFTER 20"}};
    for (const auto& c : cases) {
        RunStore run;
        put_storm(c.storm);
        EXPECT_EQ(calls_until_finished(), c.calls);
        EXPECT_NE(run.printed().find(c.message), std::string::npos) << run.printed();
    }
}

/// Of a storm that has 0.64 of its energy in the heading that rolls the ship, so 0.8 of the roll above.
TEST(RollIteration, FindsTheMostProbableLargestRoll) {
    RunStore run;
    put_storm({.headings = 2, .weight = 0.64f});
    EXPECT_EQ(calls_until_finished(), 9);
    const std::string text = run.printed();
    EXPECT_NE(text.find("Main wave direction no.  2 =   30.0"), std::string::npos) << text;
    EXPECT_NE(text.find("STDV roll =    1.0"), std::string::npos) << text;
    EXPECT_NE(text.find("MAX. roll =    3.7"), std::string::npos) << text;
    EXPECT_EQ(ROLHIS.THMD[1][1], ROLHIS.THMD[1][0]);
    EXPECT_NEAR(ROLHIS.THMD[1][0], (10 + 0.8 * 4.683) / 2, 1e-3);
}

TEST(RollIteration, RefusesAStormShorterThanARoll) {
    RunStore run;
    put_storm({.hours = 0.001f});
    bool finished = false;
    EXPECT_TRUE(THMCHK(finished).failed());
    EXPECT_NE(run.printed().find("Storm duration below one roll period"), std::string::npos);
}

}  // namespace
}  // namespace korva
