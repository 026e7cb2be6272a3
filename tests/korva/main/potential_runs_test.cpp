// The runs of gadro and vizuv in an analysis: what they are asked, and that their answers come back.
#include "korva/subprograms/potential_runs.h"

#include <numbers>

#include "datamanager/results/results.h"
#include "korva/input/steps.h"
#include "korva/subprograms/save_potentials.h"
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

/// Added mass, damping and force at the waves of a run of the box. `save`: IRES; `file`: the save file, which stays
/// from run to run; `lid`: with removal of irregular frequencies.
std::vector<real> analyse(int save, int waves, bool lid, std::string& file, std::string& asked) {
    RunStore run;
    take_box();
    if (!file.empty()) write_file("KORVA.RSQ", file);
    EXPECT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
    EXPECT_TRUE(DATGEN().done()) << run.printed();
    EXPECT_TRUE(records::unit(RUNCOM.input).close());
    EXPECT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    EXPECT_TRUE(ININTC(Integer::save, save).done());
    EXPECT_TRUE(ININTC(Integer::irregular_frequencies, lid).done());
    set(Option::save_potentials, save != 0);
    for (RealRow row : {RealRow::solved_periods, RealRow::frequencies, RealRow::periods})
        option_store.real_rows[int(row)].resize(waves);
    option_store.integer_rows[int(IntegerRow::solved_place)].resize(waves);

    EXPECT_TRUE(POTNSL(1).done()) << run.printed();
    asked = file_text("HOLTA_5S.POT");
    if (save != 0) {
        EXPECT_TRUE(SAVPOT().done()) << run.printed();
    }
    EXPECT_TRUE(POTNSL(2).done()) << run.printed();
    if (save != 0) file = file_text("KORVA.RSQ");
    std::vector<real> results;
    for (int wave = 1; wave <= waves; ++wave)
        for (Record type : {Record::added_mass, Record::damping, Record::haskind_forces}) {
            std::vector<real> values;
            EXPECT_TRUE(read_all(type, {wave, 1, 1}, values).done());
            results.insert(results.end(), values.begin(), values.end());
        }
    return results;
}

TEST(SavedPotentials, AreTheSameAsSolvedOnesAndAreNotSolvedAgain) {
    for (bool lid : {false, true}) {
        SCOPED_TRACE(lid);
        std::string file, none, asked;
        const std::vector<real> expected = analyse(0, 2, lid, none, asked);
        const auto expect_the_same = [&](const std::vector<real>& found) {
            for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-5) << i;
        };
        expect_the_same(analyse(300, 1, lid, file, asked));
        EXPECT_NE(asked.find("\n 1\n 6.3"), asked.npos) << asked;
        expect_the_same(analyse(300, 2, lid, file, asked));
        EXPECT_NE(asked.find("\n 1\n 12.6"), asked.npos) << asked;
        expect_the_same(analyse(300, 2, lid, file, asked));
        EXPECT_NE(asked.find("\n 0\n"), asked.npos) << asked;
    }
}

}  // namespace
}  // namespace korva
