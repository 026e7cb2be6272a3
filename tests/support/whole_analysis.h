// Runs of korva in a directory of their own, with gadro and vizuv where the case needs them.
#pragma once

#include <cstdlib>

#include "support/example.h"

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
