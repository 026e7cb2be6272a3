#include "korva/input/control/control_records.h"
#include "korva/input/steps.h"
#include "support/example.h"
#include "support/run_store.h"

namespace korva {
namespace {

Status read(const std::string& cards, Findings& found) {
    write_file("input", cards);
    EXPECT_TRUE(records::unit(RUNCOM.input).open("input", records::Open::read));
    const Status status = CTRDAT(found);
    EXPECT_TRUE(records::unit(RUNCOM.input).close());
    return status;
}

TEST(ControlFile, KeepsTheRecordsItKnows) {
    RunStore run;
    Findings found;
    ASSERT_TRUE(read("Ikorva                1.              2.              0.              0.\n"
                     "TEXT                  1.              0.              1.             72.\n"
                     "Barge on the way out\n"
                     "OTHER                 1.\n"
                     "OTHER                 2.\n"
                     "HYDMOTI               0.              1.              5.              6.\n"
                     "HYDDIR                3.              1.             0.5              7.\n",
                     found)
                    .done());
    EXPECT_EQ(found.warnings, 2);
    EXPECT_EQ(RUNCOM.title[0], "Barge on the way out");
    EXPECT_EQ(control(Card::IKORVA).fields, (std::vector<real>{1, 2, 0, 0}));
    EXPECT_EQ(control(Card::HYDMOTI, 1, 1).fields, (std::vector<real>{1, 1, 5, 6}));
    EXPECT_EQ(control(Card::HYDDIR, 1).fields, (std::vector<real>{3, 1, 0.5}));  // ends where it says
    const std::string printed = run.printed();
    EXPECT_NE(printed.find("\n Barge on the way out\n"), printed.npos);
    EXPECT_NE(printed.find("Records of type OTHER are not known here"), printed.npos);
    EXPECT_NE(printed.find("THE INPUT FILE HAS NO IEND: IT MAY HAVE BEEN CUT."), printed.npos);
}

TEST(ControlFile, SaysWhatItCantTake) {
    const std::string tied = "korvaC2               7.              2.              0.              0.\n              ";
    const struct {
        std::string cards;
        int code;
        const char* text;
    } cases[] = {
        {tied + " 99.", 0, ""},
        {tied + "100.", -5, "For Morison element number      7, the number"},
        {"IEND\nkorvaA1              NaN", -3, "in line      2:"},
        {"HYDDIR                8.              1.\n", -3, "Record HYDDIR has not the length that it tells:        8"},
        {"HYDDIR              1E30              1.\n", -3, "Record HYDDIR has not the length"},
    };
    for (const auto& c : cases) {
        RunStore run;
        Findings found;
        EXPECT_EQ(read(c.cards, found).code, c.code) << c.text;
        const std::string printed = run.printed();
        EXPECT_NE(printed.find(c.text), printed.npos) << printed;
    }
}

}  // namespace
}  // namespace korva
