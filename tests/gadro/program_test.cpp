// gadro as a user starts it: on the box example, on the same box in other words, and on what may go wrong.
#include <gtest/gtest.h>

#include <algorithm>
#include <complex>
#include <cstdlib>
#include <filesystem>
#include <numbers>

#include "core/potential_file.h"
#include "support/scratch_directory.h"

namespace {

namespace fs = std::filesystem;
using namespace core;

/// Forces from a potential file, by sums over the panels. Modes and periods count from 0.
struct Forces {
    PotentialRun run;
    std::vector<PeriodSolutions> periods;

    explicit Forces(const std::string& name) {
        records::File file;
        EXPECT_TRUE(file.open(name, records::Open::read, records::Form::records)) << name;
        PotentialReader in(file);
        std::vector<std::string> echo;
        EXPECT_TRUE(in.GETIF(run).done() && in.RETIP2(run).done() && in.read_echo(echo).done());
        periods.resize(run.waves.size());
        for (PeriodSolutions& period : periods) EXPECT_TRUE(allocate(period, run) && in.RDPOT1(run, period).done());
    }
    cplx integral(int mode, std::span<const cplx> phi) const {
        std::complex<double> sum;
        for (std::size_t i = 0; i < phi.size(); ++i)
            sum += double(run.normals(mode, std::int64_t(i)) * run.panels[i].area()) * std::complex<double>(phi[i]);
        return cplx(sum * double(run.plan.images.size()));
    }
    /// Added mass less i times damping.
    cplx radiation(int i, int j, std::size_t period = 0) const {
        return integral(i, periods[period].radiation.potential.col(run.plan.solution[std::size_t(j)]));
    }
    cplx excitation(int mode, std::size_t period = 0) const {
        cplx sum;
        for (std::size_t p = 0; p < run.plan.parts.size(); ++p)
            if (std::ranges::count(run.plan.parts[p].modes, mode))
                sum +=
                    integral(mode, periods[period].diffraction.potential.col(std::int64_t(p) * run.heading_columns()));
        return sum;
    }
    /// All forces of all periods.
    std::vector<cplx> all() const {
        std::vector<cplx> values;
        for (std::size_t period = 0; period < periods.size(); ++period)
            for (int i = 0; i < 6; ++i) {
                for (int j = 0; j < 6; ++j) values.push_back(radiation(i, j, period));
                values.push_back(excitation(i, period));
            }
        return values;
    }
};

class Gadro : public testing::Test {
protected:
    ScratchDirectory directory;

    Gadro() { restore(); }

    static void restore() {
        for (const auto& entry : fs::directory_iterator(".")) fs::remove_all(entry.path());
        fs::copy(EXAMPLES "/box", ".", fs::copy_options::recursive);
    }
    /// Replaces the first `old_text`.
    static void change(const std::string& file, const std::string& old_text, const std::string& new_text) {
        std::string text = file_text(file);
        const std::size_t at = text.find(old_text);
        ASSERT_NE(at, text.npos) << old_text;
        write_file(file, text.replace(at, old_text.size(), new_text));
    }
    static void add(const std::string& file, const std::string& text) { write_file(file, file_text(file) + text); }

    /// Runs the program, which must end with exit code 0 and without a word on the terminal.
    static void run(const std::string& before = "") {
        fs::remove("terminal");
        EXPECT_EQ(std::system((before + PROGRAMS "/gadro </dev/null >terminal 2>&1").c_str()), 0);
    }
    static bool told(const std::string& message) { return file_text("gadro.log").find(message) != std::string::npos; }
    static bool completed() { return file_text("gadro.log").ends_with("\n  GADRO module run completed\n"); }
    static Forces solve() {
        run();
        EXPECT_TRUE(completed()) << file_text("gadro.log");
        return Forces("BOX.p2f");
    }
};

void expect_phase(cplx value, double modulus, double degrees) {
    EXPECT_NEAR(std::abs(value), modulus, 0.002);
    EXPECT_NEAR(std::arg(value) * 180 / std::numbers::pi, degrees, 0.2);
}

struct BoxForces {
    double A33, B33, A11, B11, A55, B55;
    double excitation[5][2];  ///< modulus and phase of modes 1 to 5
};

void expect_forces(const Forces& forces, std::size_t period, const BoxForces& expected) {
    const struct {
        int mode;
        double a, b;
    } radiation[] = {{2, expected.A33, expected.B33}, {0, expected.A11, expected.B11}, {4, expected.A55, expected.B55}};
    for (const auto& r : radiation) {
        SCOPED_TRACE(r.mode);
        EXPECT_NEAR(forces.radiation(r.mode, r.mode, period).real(), r.a, 0.002);
        EXPECT_NEAR(forces.radiation(r.mode, r.mode, period).imag(), -r.b, 0.002);
    }
    for (int mode = 0; mode < 5; ++mode) {
        SCOPED_TRACE(mode);
        expect_phase(forces.excitation(mode, period), expected.excitation[mode][0], expected.excitation[mode][1]);
    }
}

}  // namespace

TEST_F(Gadro, SolvesTheBox) {
    const Forces deep = solve();
    EXPECT_EQ(file_text("terminal"), "");
    expect_forces(deep, 0,
                  {2.8216,
                   0.1618,
                   2.5239,
                   2.8267,
                   1.0274,
                   0.5565,
                   {{3.0602, 72.1}, {1.9239, 71.4}, {0.5516, 34.3}, {0.8868, 71.5}, {1.4005, -107.9}}});
    expect_forces(deep, 1,
                  {3.2818,
                   0.7121,
                   3.7280,
                   0.1897,
                   1.1879,
                   0.0274,
                   {{1.5579, 88.6}, {0.9034, 88.6}, {2.3465, 4.6}, {0.3527, 88.6}, {0.6074, -91.4}}});
    change("BOX.POT", "-1. 0.", "2. 0.");
    const Forces shallow = solve();
    EXPECT_NEAR(shallow.run.waves[1].k0, 0.3873148, 1e-6);
    expect_forces(shallow, 1,
                  {3.6155,
                   1.3119,
                   3.9304,
                   0.6517,
                   1.1995,
                   0.0865,
                   {{2.4393, 85.5}, {1.4234, 85.5}, {2.7060, 7.3}, {0.5350, 85.5}, {0.9130, -94.5}}});
}

TEST_F(Gadro, SolvesTheScatteredWaveOnWish) {
    add("config.zeb", "ISCATT=1\n");
    const Forces forces = solve();
    EXPECT_NEAR(std::abs(forces.excitation(0)), 2.7358, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(1)), 1.7553, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(2)), 0.5211, 0.002);
    EXPECT_NEAR(std::abs(forces.excitation(4)), 1.1877, 0.002);
}

TEST_F(Gadro, SolvesTheLimitsOfFrequency) {
    change("BOX.POT", "1 1\n", "1 -1\n");
    change("BOX.POT", "2. 4.", "0. -1.");
    const Forces forces = solve();
    EXPECT_NEAR(forces.radiation(2, 2, 0).real(), 3.1137, 0.002);
    EXPECT_NEAR(forces.radiation(2, 2, 1).real(), 3.7268, 0.002);
    EXPECT_NEAR(forces.radiation(0, 0, 0).real(), 1.7269, 0.002);
    EXPECT_NEAR(forces.radiation(0, 0, 1).real(), 3.1137, 0.002);
}

TEST_F(Gadro, HeadsThePotentialFile) {
    solve();
    // 24 to 26 belong to IQUAD = 1 and are not in this file.
    const auto record = [](int number, auto& values) {
        records::File file;
        ASSERT_TRUE(file.open("BOX.p2f", records::Open::read, records::Form::records));
        for (int i = number > 26 ? 4 : 1; i < number; ++i) ASSERT_TRUE(file.skip());
        ASSERT_TRUE(file.read(values)) << number;
    };
    const struct {
        int number;
        std::vector<int> values;
    } counts[] = {{2, {3, 1, 6, 6}},
                  {4, {1, 1, 1, 1, 2, 1}},
                  {5, {4, 1, 2, 3, 4, 1, 2, 3, 4, 4, 4, 1, 2, 3, 4}},
                  {6, {1, 1, 2, 3, 4, 1, 2, 1, 2}},
                  {7, {1, 0, 0, 0}},
                  {15, {3, 1, 5, 6, 2, 4}},
                  {17, {2, 5, 1, 6, 3, 4}},
                  {30, {2}},
                  {31, {2}},
                  {32, {1, 2}},
                  {33, {3, 3}}};
    for (const auto& expected : counts) {
        std::vector<int> values(expected.values.size());
        record(expected.number, values);
        EXPECT_EQ(values, expected.values) << "record " << expected.number;
    }
    std::vector<real> still(6 + 36);
    still[0] = still[1] = still[2] = 4;
    still[5] = -0.5f;
    still[6 + 14] = 4;                         // C33
    still[6 + 21] = still[6 + 28] = -2.f / 3;  // C44, C55
    const struct {
        int number;
        std::vector<real> values;
    } reals[] = {{13, {2, 4, 1.0064196f, 0.2516049f}}, {14, {30, 0.5f, 0.8660254f}}, {28, still}};
    for (const auto& expected : reals) {
        std::vector<real> values(expected.values.size());
        record(expected.number, values);
        for (std::size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(values[i], expected.values[i], 1e-5) << "record " << expected.number << ", " << i;
    }
}
