/*
 * Checks what the roll damping tables print, by filling the records by hand, calling PROLVS and
 * searching the list of the run. The calls add to one list, so their order decides what a search
 * finds first. Options and records change between the calls to bring one more line or message into
 * view.
 */
#include "korva/results/roll_damping_tables.h"

#include "korva/motions/roll_history.h"
#include "result_run.h"

namespace korva {
namespace {

TEST(RollDampingTables, ShowFactorsAndPartsOfTheDamping) {
    ResultRun run({1, 2}, {30, -135});
    EXPECT_TRUE(PROLVS(RollTable::restoring).done());
    const std::string before = run.printed();
    EXPECT_EQ(before.find("BETA"), before.npos) << "the run has no roll damping";

    set(Option::roll_damping);
    // The pair 5, 7.5 comes back in the list as THMD. The 0 before it becomes 2 further down,
    // which brings the message on the righting-arm curve.
    put_record(Record::roll_damping_input, {1}, {0, 0, 0, 0, 2, 0, 5, 7.5f, 0, 6, 0, 1});
    put_record(Record::roll_corrections, {1}, {1.25f, 0.5f});
    // Total, skin friction, eddy-making and bilge keel, in this order, for wave 2 and heading 2:
    // 12.65 s and -135 degrees.
    put_record(Record::roll_damping, {2, 2}, {0.04f, 0.01f, 0.02f, 0.03f});
    EXPECT_TRUE(PROLVS(RollTable::restoring).done());
    EXPECT_TRUE(PROLVS(RollTable::damping, 2, 2).done());
    set(Option::bilge_keel);
    EXPECT_TRUE(PROLVS(RollTable::damping, 2, 2).done());
    EXPECT_EQ(PROLVS(RollTable::damping, 1, 2), Status{-1}) << "there is no such record";
    // With ICNT at 2, the second heading takes the amplitude 11.5 from here in place of the stored
    // 7.5.
    ROLHIS = {.THMD = {{5, 7.5f}, {6, 11.5f}}, .ICNT = 2, .main_heading = 0};
    EXPECT_TRUE(PROLVS(RollTable::damping, 2, 2).done());
    ROLHIS = {};
    EXPECT_EQ(run.printed().find("RIGHTING-ARM"), std::string::npos);
    put_record(Record::roll_damping_input, {1}, {0, 0, 0, 0, 2, 2, 5, 7.5f, 0, 6, 0, 1});
    EXPECT_TRUE(PROLVS(RollTable::restoring).done());
    EXPECT_NE(run.printed().find("** THE RIGHTING-ARM CURVE (HYDCROLL) IS NOT USED"), std::string::npos);

    const std::string text = run.printed(), damping = from(text, " |  WAVE PERIOD");
    EXPECT_NE(text.find("   THMD   =     5.0000    7.5000\n   GZCORR =     1.2500    0.5000\n"), text.npos) << text;
    // The search from 1 passes over the heading that `damping` begins with, so just the first
    // table is compared.
    EXPECT_EQ(damping.substr(0, damping.find(" |  WAVE PERIOD", 1)),
              R"( |  WAVE PERIOD                           =  12.65       |
 |  WAVE HEADING                          =-135.0 [deg.] |
 |  ESTIMATED MAX ROLL AMPLITUDE          =   7.5 [deg.] |
 ---------------------------------------------------------
 | TOTAL VISCOUS ROLL DAMPING COEFFICIENT =  0.4000E-01  |
 | SKIN FRICTION ROLL DAMPING COEFFICIENT =  0.1000E-01  |
 | EDDY-MAKING   ROLL DAMPING COEFFICIENT =  0.2000E-01  |
 ---------------------------------------------------------

 ---------------------------------------------------------
)");
    EXPECT_NE(damping.find("AMPLITUDE          =  11.5 [deg.]"), damping.npos) << "what an iteration has found";
    EXPECT_NE(damping.find(" | BILGE KEEL    ROLL DAMPING COEFFICIENT =  0.3000E-01  |"), damping.npos);
}

}  // namespace
}  // namespace korva
