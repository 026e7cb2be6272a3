// The figures that the guide to the examples promises. Most can be checked by hand.
#include <cmath>
#include <numbers>

#include "interfacefile/records_of.h"
#include "support/whole_analysis.h"

namespace korva {
namespace {

/// A heading in degrees with the period of a wave, or with those of a pair of waves.
struct Case {
    // A second period of 0 stands for a single wave. {180, 7, 7} is a pair made of a wave with
    // itself, which is looked up in other fields of the reference than {180, 7}.
    double heading, period, second_period = 0;
    int body = 1;
};

class Examples : public WholeAnalysis {
protected:
    /// Nothing in an example gives cause for a warning.
    static std::string report() {
        // This hides the function of the base class, so the tests below get the check with the
        // text. A mark adds a failure without ending the test, and shows up to 300 characters from
        // there on.
        const std::string text = WholeAnalysis::report();
        for (const char* mark : {"WARNING", "\n    ** "})
            if (const std::size_t at = text.find(mark); at != text.npos) ADD_FAILURE() << text.substr(at, 300);
        return text;
    }
    /// Fields of the result file count from 1, as in the guide.
    static double field(const std::string& record, const Case& wanted, int number) {
        const bool of_body = record != "WFLUIDKN";
        // The number of the case has its own place in each layout. WFLUIDKN has it in field 2,
        // where the other records have the body, so the body isn't compared there.
        const std::size_t case_field = !of_body ? 2 : record == "W1SFORCE" ? 4 : 3;
        // Two files of records are joined here: WDRESREF turns heading and period into the number
        // of a case in its field 2, and the record wanted is then searched for that number.
        for (const std::vector<real>& reference : records_of("WDRESREF", "G1.KIF")) {
            if (!is(wanted, reference)) continue;
            for (const std::vector<real>& values : records_of(record, "G1.KIF"))
                if (values[0] > 0 && values[case_field - 1] == reference[1] && (!of_body || values[1] == wanted.body))
                    return values[number - 1];
        }
        // The failure doesn't end the test. It has to be added here, since the 0 returned would
        // pass a check such as the one that torsion is below 100.
        ADD_FAILURE() << "no " << record << " for " << wanted.heading << " degrees and " << wanted.period << " s";
        return 0;
    }
    static double modulus(const std::string& record, const Case& wanted, int real_part) {
        return std::hypot(field(record, wanted, real_part), field(record, wanted, real_part + 1));
    }
    // The margin is 2 % of the promise, 0.063 for 3.17. Without the absolute value, a negative
    // promise such as -101e3 would give a negative margin, which nothing can meet.
    static void expect(double value, double promised) { EXPECT_NEAR(value, promised, 0.02 * std::abs(promised)); }

private:
    static bool is(const Case& wanted, const std::vector<real>& reference) {
        constexpr double degree = std::numbers::pi / 180;
        const auto has = [&](int number, double period) {
            // The reference holds angular frequencies: a period of 30 s is looked for as 0.2094
            // rad/s.
            return std::abs(reference[number - 1] - 2 * std::numbers::pi / period) < 1e-4;
        };
        if (std::abs(reference[7 - 1] - wanted.heading * degree) > 1e-3) return false;
        // A single wave has its frequency in field 10, a pair in fields 12 and 14, in the order in
        // which the case names them.
        if (wanted.second_period == 0) return has(10, wanted.period);
        return has(12, wanted.period) && has(14, wanted.second_period);
    }
};

constexpr int surge = 5, sway = 7, heave = 9, roll = 11, yaw = 15;  // real parts in records of a case

TEST_F(Examples, BargeKeepsItsFigures) {
    take_example("barge");
    const std::string text = report();
    expect(labelled(text, "GM4"), 3.17);
    constexpr int seven_seconds = 4;
    for (const auto& [number, period] : {std::pair(4, 9.6), {5, 7.0}, {6, 6.9}})  // roll, heave, pitch
        expect(natural_period(text, seven_seconds, number), period);
    expect(modulus("W1MOTION", {180, 30}, heave), 0.99);
    expect(modulus("W1MOTION", {90, 30}, heave), 1);
    expect(field("W2HDRIFT", {180, 4}, 4), -101e3);
    constexpr int torsion = 12, bending = 14;
    expect(modulus("W1SFORCE", {180, 8}, bending), 3.7e7);
    EXPECT_LT(modulus("W1SFORCE", {90, 10}, torsion), 100) << "the hull is the same fore and aft";
}

TEST_F(Examples, SemisubmersibleKeepsItsFigures) {
    take_example("semisubmersible");
    const std::string text = report();
    expect(labelled(text, "GM4"), 4.62);
    expect(labelled(text, "MOORING ELEMENTS NOT INCLUDED"), 3.86);
    constexpr int nineteen_and_a_half_seconds = 11;
    expect(natural_period(text, nineteen_and_a_half_seconds, 2), 165);   // surge
    expect(natural_period(text, nineteen_and_a_half_seconds, 6), 19.5);  // heave
    expect(modulus("W1MOTION", {0, 30}, heave), 1.02);
    expect(modulus("W1MOTION", {0, 19.5}, heave), 1.94);
}

TEST_F(Examples, RaftKeepsItsFigures) {
    take_example("raft");
    report();
    expect(modulus("W1MOTION", {30, 10}, heave), 1.67);
}

TEST_F(Examples, SlowDriftKeepsItsFigures) {
    take_example("slow-drift");
    report();
    expect(modulus("W2EXFDIF", {180, 7, 7.53}, surge), 6.4e4);
    expect(modulus("W2MOTDIF", {180, 7, 7.53}, surge), 7.14);
    expect(field("W2EXFDIF", {180, 7, 7}, surge), -63e3);
    expect(field("W2HDRIFT", {180, 7}, 4), -61e3);
}

TEST_F(Examples, DriftDampingKeepsItsFigures) {
    take_example("drift-damping");
    report();
    constexpr int sway_sway = 8;
    // This is the angular frequency over gravity, 0.8976 / 9.80665 = 0.0915, so the promised 363e3
    // stands in the record as about 3.97e6.
    constexpr double per_speed = 2 * std::numbers::pi / 7 / 9.80665;  // from velocities as the record counts them
    expect(std::abs(field("W2WDDMAT", {90, 7}, sway_sway)) * per_speed, 363e3);
}

TEST_F(Examples, TwoBargesKeepTheirFigures) {
    take_example("two-barges");
    report();
    // The fender is pressed by what its end on the first barge moves further along y than that on the second.
    const auto force = [](double heading, double period) {
        // A point at (x, 2) in x and z moves along y by sway - 2 roll + x yaw. `part` is 0 for the
        // real parts and 1 for the imaginary ones, which follow them directly.
        const auto along_y = [&](int body, double x, int part) {
            const auto motion = [&](int real_part) {
                return field("W1MOTION", {heading, period, 0, body}, real_part + part);
            };
            return motion(sway) - 2 * motion(roll) + x * motion(yaw);
        };
        // Real and imaginary parts are subtracted before the modulus is taken, because the two
        // ends move with different phases. The factor 1e6 makes a force of the difference in
        // metres.
        return 1e6 * std::hypot(along_y(1, 30, 0) - along_y(2, 10, 0), along_y(1, 30, 1) - along_y(2, 10, 1));
    };
    expect(force(90, 9), 1.3e6);
    expect(force(180, 9), 46e3);
    constexpr int pressure = 5;
    // Dividing by density and gravity makes metres of water of the pressure: 6.3 m are about 63
    // kPa.
    expect(modulus("WFLUIDKN", {90, 5.3}, pressure) / (1025 * 9.80665), 6.3);
}

}  // namespace
}  // namespace korva
