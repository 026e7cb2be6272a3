// The runs of gadro and vizuv in an analysis: what they are asked, and that their answers come back.
#include "korva/subprograms/potential_runs.h"

#include <numbers>

#include "datamanager/results/results.h"
#include "korva/input/steps.h"
#include "support/example.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// The box of 20 x 20 x 10 m after the input step.
class PotentialRuns : public testing::Test {
protected:
    RunStore run;

    PotentialRuns() { take_box(); }

    void read_input() {
        ASSERT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
        ASSERT_TRUE(DATGEN().done()) << run.printed();
        ASSERT_TRUE(records::unit(RUNCOM.input).close());
        ASSERT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    }
    void make_first_runs() {
        ASSERT_TRUE(POTNSL(1).done()) << run.printed();
        ASSERT_TRUE(POTNSL(2).done()) << run.printed();
    }
    static Mat6 matrix(Record type, int wave) {
        Mat6 a;
        EXPECT_TRUE(PGHYD(Get::record, type, {wave, 1, 1}, a.values()).done());
        return a;
    }
};

/// A result at both waves.
struct Expected {
    int i, j;
    std::array<double, 2> value;
};

TEST_F(PotentialRuns, BringAddedMassDampingAndForcesOfTheBox) {
    read_input();
    make_first_runs();
    const Expected added_mass[] = {{3, 3, {0.7054, 0.8204}},
                                   {1, 1, {0.6310, 0.9320}},
                                   {1, 5, {-0.3063, -0.4142}},
                                   {5, 1, {-0.3103, -0.4258}},
                                   {5, 5, {0.2569, 0.2970}}},
                   damping[] = {{3, 3, {0.0406, 0.0893}}, {1, 1, {0.7089, 0.0238}}};
    const struct {
        int mode;
        std::array<double, 2> modulus, phase;
    } forces[] = {{1, {0.6880, 0.3630}, {72.1, 88.6}},
                  {3, {0.1458, 0.6030}, {34.3, 4.6}},
                  {5, {0.2958, 0.1343}, {-107.9, -91.4}}};
    for (int wave = 1; wave <= 2; ++wave) {
        const Mat6 a = matrix(Record::added_mass, wave), b = matrix(Record::damping, wave);
        for (const Expected& e : added_mass)
            EXPECT_NEAR(a(e.i - 1, e.j - 1), e.value[wave - 1], 0.002 * 0.932) << e.i << e.j;
        for (const Expected& e : damping)
            EXPECT_NEAR(b(e.i - 1, e.j - 1), e.value[wave - 1], 0.002 * 0.7089) << e.i << e.j;
        Vec6c force;
        ASSERT_TRUE(PGHYD(Get::record, Record::haskind_forces, {wave, 1, 1}, reals(force)).done());
        for (const auto& e : forces) {
            EXPECT_NEAR(std::abs(force[e.mode - 1]), e.modulus[wave - 1], 0.002 * 0.688) << e.mode;
            EXPECT_NEAR(std::arg(force[e.mode - 1]) * 180 / std::numbers::pi, e.phase[wave - 1], 0.2) << e.mode;
        }
    }
}

}  // namespace
}  // namespace korva
