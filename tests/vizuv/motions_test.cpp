// Motions: solved from the forces, or read from the motion file.
#include "vizuv/firstorder/motions.h"

#include <gtest/gtest.h>

#include <numbers>

#include "core/hull/symmetry.h"
#include "support/scratch_directory.h"

namespace {

using namespace vizuv;

// Puts the solution of MOTSOL back into the equations of motion and looks at what remains. The
// matrices of the body are ordered by mode, but added mass, forces and motions by solution, so a
// mix-up of the two orders leaves a remainder.
TEST(Motions, SatisfyTheirEquations) {
    // With both planes of symmetry the solutions stand in another order than the modes: 3 1 5 6 2 4.
    const std::array<int, 6> modes{1, 2, 3, 4, 5, 6};
    const core::SymmetryPlan plan = core::SYMSET(1, 1, modes, true);
    const core::Wave wave{.period = 4, .K = 0.25f};
    MotionMatrices body;
    for (Matrix<real>* m : {&body.restoring, &body.external.mass, &body.external.damping, &body.external.stiffness}) {
        m->resize(6, 6);
        // The large diagonal keeps the equations solvable. The rest is not symmetric, for example
        // 0.5 at (0, 1) and 0.3 at (1, 0), so exchanged rows and columns would show too.
        for (int i = 0; i < 6; ++i)
            for (int j = 0; j < 6; ++j) (*m)(i, j) = real(i == j ? 3 + i : 0) + 0.1f * real((3 * i + 5 * j) % 7);
    }
    AddedMass added{Matrix<real>(6, 6), Matrix<real>(6, 6)};
    for (int i = 0; i < 6; ++i) added.mass(i, i) = 1 + real(i), added.damping(i, (i + 1) % 6) = 0.3f;
    Matrix<cplx> forces(6, 2);
    for (int i = 0; i < 6; ++i) forces(i, 0) = {real(i), 1}, forces(i, 1) = {1, real(-i)};

    Matrix<cplx> x;
    ASSERT_TRUE(MOTSOL(equations_at(body, 4, 0, 0), plan, wave, added, forces, x).done());
    for (int h = 0; h < 2; ++h)
        for (int i = 0; i < 6; ++i) {
            cplx sum = 0;
            for (int j = 0; j < 6; ++j) {
                // `plan.mode` leads from the place of a solution to its mode, which the matrices
                // of the body need.
                const int v = plan.mode[i], w = plan.mode[j];
                const real inertia = body.external.mass(v, w) + added.mass(i, j);
                // External damping is divided by the frequency 2 pi / 4 before it joins the
                // damping of the water, for the whole sum is multiplied by K = 0.25 below.
                const real damping =
                    body.external.damping(v, w) * 4 / (2 * std::numbers::pi_v<real>)+added.damping(i, j);
                sum += x(j, h) *
                       cplx(body.restoring(v, w) + body.external.stiffness(v, w) - 0.25f * inertia, 0.25f * damping);
            }
            EXPECT_NEAR(std::abs(sum - forces(i, h)), 0, 1e-5) << i;
        }

    // With all matrices back at zero the equations have no single solution, and MOTSOL must say so
    // instead of returning numbers.
    for (Matrix<real>* m : {&body.restoring, &body.external.mass, &body.external.damping, &body.external.stiffness,
                            &added.mass, &added.damping})
        m->resize(6, 6);
    EXPECT_TRUE(MOTSOL(equations_at(body, 4, 0, 0), plan, wave, added, forces, x).failed());
}

// Two bodies in heave, held together by a spring that is far stiffer than the water: they move as one.
TEST(Motions, OfBodiesWithAStiffSpringBetweenThem) {
    const std::array<int, 2> modes{3, 3};
    const core::SymmetryPlan plan = core::SYMSET(0, 0, modes, true);
    MotionMatrices body;
    for (Matrix<real>* m : {&body.restoring, &body.external.mass, &body.external.damping, &body.external.stiffness})
        m->resize(2, 2);
    // Without the spring each body has 0.7 - 1 * 0.4 = 0.3 on its diagonal. Joined, they share the
    // unit force on the first: 1 / (0.3 + 0.3) = 1 / 0.6 for both. In single precision 1e5 + 0.3
    // is rounded to steps of 1/128, which would spoil the result by far more than 1e-4.
    for (int i = 0; i < 2; ++i) {
        body.restoring(i, i) = 0.7f;
        body.external.mass(i, i) = 0.4f;
        for (int j = 0; j < 2; ++j) body.external.stiffness(i, j) = i == j ? 1e5f : -1e5f;
    }
    const AddedMass added{Matrix<real>(2, 2), Matrix<real>(2, 2)};
    Matrix<cplx> forces(2, 1), x;
    forces(0, 0) = 1;
    ASSERT_TRUE(MOTSOL(equations_at(body, 4, 0, 0), plan, {.period = 4, .K = 1}, added, forces, x).done());
    for (int i = 0; i < 2; ++i) EXPECT_NEAR(std::abs(x(i, 0) - cplx(1 / 0.6f)), 0, 1e-4);
}

/// Linear in the frequency between the waves of the file, the nearest wave beyond them, the mean of both headings.
TEST(Motions, ObeyWhatKorvaHasSolvedAtTheirOwnFrequency) {
    const ScratchDirectory directory;
    // Only one entry differs from zero, so the stiffness read back tells which cases of the file
    // went into it.
    const auto stiff = [](double value) {
        core::EquationMatrices all;
        for (Matrix<double>* m : {&all.mass, &all.damping, &all.stiffness}) m->resize(6, 6);
        all.stiffness(0, 0) = value;
        return all;
    };
    // Neither periods nor headings are in order, and 420 degrees is 60 after a full turn, so a
    // case must be found by its values and not by its place.
    const core::EquationsOfMotion solved{.modes = 6,
                                         .by_heading = true,
                                         .panel_damping = 0.25f,
                                         .cases = {{5, 420, stiff(9)},
                                                   {5, 30, stiff(1)},
                                                   {5, 60, stiff(3)},
                                                   {20, 30, stiff(7)},
                                                   {20, 60, stiff(7)},
                                                   {10, 30, stiff(2)},
                                                   {10, 60, stiff(4)}}};
    records::File file;
    ASSERT_TRUE(file.open(core::equations_file_name, records::Open::fresh));
    core::write_equations(file, solved);
    ASSERT_TRUE(file.close());
    vizuv::Run run;
    run.model.bodies.resize(1);
    // -300 degrees is the same direction as 60.
    run.headings = {core::Heading(30), core::Heading(-300)};
    ASSERT_TRUE(read_solved_equations(run).done());
    // Frequencies go with 1 / period: 20/3 s lies halfway between 5 and 10 s, so heading 30 gives
    // (1 + 2) / 2 = 1.5. For 40/3 s, halfway between 10 and 20 s, the means over both headings are
    // 3 and 7, which gives 5. Period 2 takes the case of 5 s, (1 + 3) / 2 = 2, and 99 takes that
    // of 20 s.
    const struct {
        real period, heading, other;
        double stiffness;
    } cases[] = {{5, 30, 30, 1},        {10, 60, 60, 4}, {10, 30, 60, 3}, {20 / 3.f, 30, 30, 1.5},
                 {40 / 3.f, 60, 30, 5}, {2, 30, 60, 2},  {99, 30, 60, 7}};
    for (const auto& c : cases) {
        const HullEquations hull = equations_at(run.motion, c.period, c.heading, c.other);
        EXPECT_NEAR(hull.matrices.stiffness(0, 0), c.stiffness, 1e-5) << c.period;
        EXPECT_EQ(hull.panel_damping, 0.25);
    }
    run.headings.push_back(core::Heading(90));
    EXPECT_TRUE(read_solved_equations(run).failed()) << "a heading that the file doesn't have";
}

TEST(Motions, ComeFromTheFileByPeriodHeadingAndSolution) {
    // A line holds period, heading, place of the solution, two numbers that the checks below don't
    // look at, and real and imaginary part. The real parts are all different, so each tells its
    // line.
    const std::string head = "2 2 2\n", lines =
                                            "9.0 30.0  1 0 0 91. 0.\n 9.0 30.0 2 0 0 92. 0.\n"
                                            "9.0 -90.0 1 0 0 93. 0.\n 9.0 -90. 2 0 0 94. 0.\n"
                                            "5.0 -90.0 1 0 0 51. 1.\n 5.0 -90. 2 0 0 52. 2.\n"
                                            "5.0 30.0  1 0 0 53. 3.\n 5.0 30.0 2 0 0 54. 4.\n"
                                            "5.0 -330. 1 0 0 55. 5.\n 5.0 -330. 2 0 0 56. 6.\n";
    struct Case {
        const char* what;
        std::string text;
        real period;
        bool found;
    };
    // The counts in the first line need not fit the lines below them, and 5.0001 s still finds 5
    // s. A line that can't be read, or whose place is beyond the six modes, spoils the file even
    // after all that is wanted has been found.
    const Case cases[] = {
        {"all there", head + lines, 5.0001f, true},
        {"other counts", "7 1 2\n" + lines, 5, true},
        {"no such period", head + lines, 6, false},
        {"no such heading", head + lines.substr(0, lines.find("5.0 30.0")), 5, false},
        {"a place beyond the modes", head + lines + "5.0 30.0 7 0 0 1. 1.\n", 5, false},
        {"no number", head + lines + "5.0 30.0 x 0 0 1. 1.\n", 5, false},
        {"a cut line", head + lines + "5.0 30.0 2 0", 5, false},
        {"empty", "", 5, false},
    };
    const ScratchDirectory directory;
    // 270 stands in the file as -90, and 390 is 30 once more.
    const std::vector<core::Heading> headings{core::Heading(30), core::Heading(270), core::Heading(390)};
    for (const Case& c : cases) {
        write_file("HOLTA_5S.RAO", c.text);
        MotionFile file;
        Matrix<cplx> x;
        ASSERT_EQ(file.RAOKVD({.period = c.period}, headings, 2, 6, x).done(), c.found) << c.what;
        if (!c.found) continue;
        // The lines for -330 degrees mean heading 30 as well, but they come later and are not
        // taken: 54 and not 56.
        EXPECT_EQ(x(1, 0), cplx(54, 4)) << c.what;
        EXPECT_EQ(x(0, 1), cplx(51, 1)) << c.what;
        EXPECT_EQ(x(0, 2), cplx(53, 3)) << c.what;
    }
}

}  // namespace
