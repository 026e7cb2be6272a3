/*
 * Checks the store of options at its bounds: what lies within them is accepted, and what lies
 * beyond is refused with a code and a message in the printed list. The last test goes one step
 * further and reads several rows together through MDGLOE.
 */
#include "korva/store/options.h"

#include "support/run_store.h"

namespace korva {
namespace {

TEST(Options, KeepRowsOfUpTo99Values) {
    RunStore run;
    std::vector<int> values(99, 7);
    ASSERT_TRUE(INIARC(IntegerRow(20), values).done());
    values.push_back(8);
    EXPECT_EQ(INIARC(IntegerRow(20), values).code, -2);
    // The refused row of 100 has not replaced the one before it.
    EXPECT_EQ(IARCOM(IntegerRow(20)).size(), 99u);
    EXPECT_TRUE(ARRCOM(RealRow::periods).empty());
    EXPECT_NE(run.printed().find("ARRAY TOO LONG, NR= 100"), std::string::npos);
}

TEST(Options, RefuseWhatIsBeyondTheStore) {
    RunStore run;
    EXPECT_TRUE(INREAC(Real(30), 1.5f).done());
    EXPECT_EQ(INREAC(Real(31), 1.5f).code, -1);
    EXPECT_EQ(ININTC(Integer(81), 1).code, -1);
    // Places count from 1, so 0 is refused like one that is too high.
    EXPECT_EQ(INMATC(Matrix66(0), {}).code, -1);
    EXPECT_TRUE(IARCOM(IntegerRow(21)).empty());
    const std::string printed = run.printed();
    for (const char* pool : {"REALCM", "INTGCM", "MATRCM", "IARRCM"})
        EXPECT_NE(printed.find("POINTER TO " + std::string(pool) + " TOO HIGH, IPOINT="), printed.npos) << pool;
}

TEST(Options, TellWhichWavesThePanelModelHasSolved) {
    RunStore run;
    const std::vector<real> two{1, 2};
    ASSERT_TRUE(INARRC(RealRow::wave_numbers, two).done() && INARRC(RealRow::frequencies, two).done());
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1, -1}).done());
    Environment environment;
    ASSERT_TRUE(MDGLOE(environment).done());
    // The place 1 means solved and -1 not solved.
    EXPECT_EQ(environment.solved, (std::vector<bool>{true, false}));
}

}  // namespace
}  // namespace korva
