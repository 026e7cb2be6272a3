// Runs of korva in a directory of their own, with gadro and vizuv where the case needs them.
#pragma once

#include <cmath>
#include <cstdlib>

#include "support/example.h"

/// The first number behind a label of the report.
inline double labelled(const std::string& report, const std::string& label) {
    const std::size_t at = report.find(label);
    return at == report.npos ? NAN : std::strtod(report.c_str() + report.find('=', at) + 1, nullptr);
}

/// A natural period that the report has for a wave; the longest is the first.
inline double natural_period(const std::string& report, int wave, int number) {
    std::size_t at = 0;
    for (int i = 0; i < wave; ++i) at = report.find("   NO    PERIOD [T]", at + 1);
    const std::string row = "\n     " + std::to_string(number) + " ";
    at = report.find(row, at);
    return at == report.npos ? NAN : std::strtod(report.c_str() + at + row.size(), nullptr);
}

class WholeAnalysis : public testing::Test {
protected:
    /// Runs the KORVA1.FEM of the working directory, and gives what it prints.
    static std::string report() {
        EXPECT_EQ(std::system((programs + "/korva </dev/null >terminal 2>&1").c_str()), 0);
        std::string text = file_text("KORVA1.LIS");
        EXPECT_NE(text.find("P R O G R A M   N O R M A L  E N D"), text.npos) << text;
        return text;
    }

private:
    ScratchDirectory directory_;
};
