// The data check of the floating box, run as a user runs it.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <vector>

#include "support/box_models.h"

namespace {

class DataCheck : public testing::Test {
protected:
    void SetUp() override { take_box(); }

    /// Runs korva and gives its report.
    static std::string report() {
        EXPECT_EQ(std::system((programs + "/korva </dev/null >terminal 2>&1").c_str()), 0);
        return file_text("KORVA1.LIS");
    }

private:
    ScratchDirectory directory_;
};

/// The value behind a symbol, "GM4       = 5.33333E+00"; NaN when the report doesn't have it.
double value(const std::string& report, std::string symbol) {
    symbol.resize(10, ' ');
    const std::size_t at = report.find(symbol + "=");
    return at == report.npos ? NAN : std::atof(report.c_str() + at + 11);
}

void expect_the_box(const std::string& report) {
    const std::pair<const char*, double> values[] = {
        {"VOL 1", 4000},  {"VOL 2", 4000},  {"VOL 3", 4000},    {"WPLA", 400},      {"ZCB", -5},
        {"GM4", 5.33333}, {"GM5", 5.33333}, {"C33", 4.02073e6}, {"C44", 2.14439e8}, {"C55", 2.14439e8},
        {"C34", 0},       {"C35", 0},       {"C45", 0},         {"C46", 0},         {"C56", 0}};
    for (const auto& [symbol, expected] : values)
        EXPECT_NEAR(value(report, symbol), expected, 1e-5 * std::abs(expected) + 1e-3) << symbol;
    EXPECT_LT(std::abs(value(report, "DZ")), 1e-4);
    for (const char* end : {"DATACHECK SUCCESFULLY COMPLETED.", "D A T A C H E C K   F I N I S H E D",
                            "P R O G R A M   N O R M A L  E N D"})
        EXPECT_NE(report.find(end), report.npos) << end;
}

TEST_F(DataCheck, FindsTheSameBoxInEachDescription) {
    for (const BoxModel& model :
         {BoxModel{}, BoxModel{false, true}, BoxModel{true, false}, BoxModel{false, false, "20."}}) {
        SCOPED_TRACE(testing::Message() << model.symmetric_x << model.symmetric_y);
        take_box(model);
        expect_the_box(report());
    }
}

TEST_F(DataCheck, SaysWhatDoesNotFit) {
    constexpr const char* program_error = "P R O G R A M    E R R O R    D E T E C T E D";
    constexpr const char* input_errors = "I N P U T    E R R O R S    D E T E C T E D";
    const struct {
        const char *file, *from, *to;
        std::vector<const char*> seen;
    } cases[] = {
        {"KORVA1.FEM", "1000.", "0.", {"THE DEPTH MUST ALWAYS BE GIVEN IN THIS VERSION.", input_errors}},
        {"KORVA1.FEM", " 4.1E6", "4.15E6", {"-1.2195", "TOLWL IS EXCEEDED.", "A TOTAL OF   1 ERRORS", input_errors}},
        {"KORVA1.FEM", "-7. ", "-9. ", {"A RADIUS OF GYRATION IS TOO SMALL FOR THIS CENTRE OF GRAVITY."}},
        {"BOX.GDF", "10. 9.8", "9. 9.8", {"Characteristic length from GDF is", "9.000", program_error}},
        {"BOX.GDF", "1 1", "0 1", {"The symmetry options on the GDF file", program_error}},
        {"BOX.GDF",
         "\n0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "",
         {"ERROR READING GDF FILE, PANEL", " 3\n", program_error}},
        {"BOX.GDF",
         "10. 10. 0.  10. 0. 0.",
         "10. 10. 1.  10. 0. 0.",
         {"PANEL NO.     1 OF THE PANEL FILE RISES", input_errors}},
        {"BOX.GDF", "\n3\n", "\n0\n", {"NO PANEL ELEMENT IS FOUND FOR BODY NO.   1", input_errors}},
        {"BOX.GDF",
         "0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "10. 0. -10.  10. 10. -10.  0. 10. -10.  0. 0. -10.",
         {"THE THREE VOLUMES DIFFER. THE HULL HAS A HOLE"}},
        {"BOX.GDF", "\n3\n", "\n15001\n", {"MAXIMUM NUMBER OF BASIC PANELS EXCEEDED. MAXIMUM IS 15000", input_errors}},
        {"BOX.GDF",
         "0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "0. 0. -10.  0. 0. -10.  0. 0. -10.  0. 0. -10.",
         {"GERATED PANEL HAS ZERO AREA.", "geometric quantities for body N=1", input_errors}},
    };
    for (const auto& c : cases) {
        for (const char* file : {"KORVA1.FEM", "BOX.GDF"}) std::filesystem::remove(file);
        take_box();
        change(c.file, c.from, c.to);
        const std::string printed = report();
        for (const char* text : c.seen) EXPECT_NE(printed.find(text), printed.npos) << text;
    }
}

}  // namespace
