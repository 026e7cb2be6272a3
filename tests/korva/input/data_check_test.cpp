// The data check of the floating box, run as a user runs it.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstdlib>
#include <sstream>
#include <vector>

#include "support/example.h"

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

using Panel = std::array<std::array<double, 3>, 4>;

/// The panels of BOX.GDF with their mirror images in the planes x = 0 (axis 0) and y = 0 (axis 1).
std::vector<Panel> mirrored(std::initializer_list<int> axes) {
    std::istringstream file(file_text("BOX.GDF"));
    std::string line;
    for (int i = 0; i < 4; ++i) std::getline(file, line);
    std::vector<Panel> panels;
    for (Panel p; [&] {
             for (auto& v : p)
                 for (double& x : v) file >> x;
             return bool(file);
         }();)
        panels.push_back(p);
    for (int axis : axes)
        for (std::size_t i = 0, n = panels.size(); i < n; ++i) {
            Panel image{panels[i][3], panels[i][2], panels[i][1], panels[i][0]};
            for (auto& vertex : image) vertex[axis] = -vertex[axis];
            panels.push_back(image);
        }
    return panels;
}

void write_panels(const char* length, const char* symmetry, const std::vector<Panel>& panels) {
    std::ostringstream file;
    file << "Box\n" << length << " 9.80665\n" << symmetry << "\n" << panels.size() << "\n";
    for (const Panel& panel : panels) {
        for (const auto& vertex : panel) file << vertex[0] << ' ' << vertex[1] << ' ' << vertex[2] << "  ";
        file << "\n";
    }
    write_file("BOX.GDF", file.str());
}

constexpr const char* both_flags =
    "HYDMODID             24.              1.             11.              0.\n"
    "                      1.              1.";

void set_symmetry(const std::string& IS, const std::string& x, const std::string& y) {
    change("KORVA1.FEM", "                      3.              0.",
           "                      " + IS + ".              0.");
    change("KORVA1.FEM", both_flags,
           "HYDMODID             24.              1.             11.              0.\n"
           "                      " +
               x + ".              " + y + ".");
}

TEST_F(DataCheck, FindsTheSameBoxInEachDescription) {
    expect_the_box(report());

    const std::vector<Panel> half = mirrored({0}), whole = mirrored({0, 1});
    set_symmetry("2", "0", "1");
    write_panels("10.", "0 1", half);
    expect_the_box(report());

    std::filesystem::remove("KORVA1.FEM");
    std::filesystem::remove("BOX.GDF");
    take_box();
    set_symmetry("1", "0", "0");
    change("KORVA1.FEM", "korvaA2              10.", "korvaA2              20.");
    write_panels("20.", "0 0", whole);
    expect_the_box(report());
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
        {"BOX.GDF", "10. 9.8", "9. 9.8", {"Characteristic length from GDF is", "9.000", program_error}},
        {"BOX.GDF", "1 1", "0 1", {"The symmetry options on the GDF file", program_error}},
        {"BOX.GDF",
         "\n0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "",
         {"ERROR READING GDF FILE, PANEL", " 3\n", program_error}},
        {"BOX.GDF", "\n3\n", "\n15001\n", {"MAXIMUM NUMBER OF BASIC PANELS EXCEEDED. MAXIMUM IS 15000", input_errors}},
        {"BOX.GDF",
         "0. 0. -10.  0. 10. -10.  10. 10. -10.  10. 0. -10.",
         "0. 0. -10.  0. 0. -10.  0. 0. -10.  0. 0. -10.",
         {"GERATED PANEL HAS ZERO AREA.", input_errors}},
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
